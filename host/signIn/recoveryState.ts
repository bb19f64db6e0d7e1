import type { HostContext } from "../context";
import type { SupportAnswer, SupportRequest } from "./supportService";

/** What this PC knows of lost administrator passwords. None of it helps anybody who reads it. */
export interface RecoveryState {
  code?: { hash: string; createdAt: string };
  request?: SupportRequest & {
    /** The support service has it. */
    sent: boolean;
    /** ISO time. Requests of older versions lack it. */
    sentAt?: string;
    answer: SupportAnswer;
    /** The password has been reset since: there is nothing left to show, but the month's request is used. */
    closed?: boolean;
  };
  /** Ids of the support team's reset codes that have been used here. */
  usedResetCodes: string[];
}

/**
 * Kept in the database, so that a password and the code that reset it change together, but in a table that no screen
 * and no backup of the shop's data reads. A copy of the database on another PC starts anew.
 */
export function readRecoveryState({ database }: HostContext, machineId: string): RecoveryState {
  const state = database.queries.recoveryStates.find(machineId);
  return state ? JSON.parse(state) : { usedResetCodes: [] };
}

export function writeRecoveryState({ database }: HostContext, machineId: string, state: RecoveryState): void {
  database.queries.recoveryStates.keep(machineId, JSON.stringify(state));
}
