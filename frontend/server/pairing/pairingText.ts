import type { PairingOperations, PairingPhase, PairingView } from "../../../shared/bridge/pairingOperations";

export const CONNECT_THIS_PC = "Connect this PC";
export const EXPIRED = "The approval expired. Ask the administrator for approval again.";

export const OTHER_SHOP =
  "This server has another shop, not the one of this counter. Nothing is handed over by itself: bills that were not sent yet wait in “Sales sync review”.";
export const NEW_ACCOUNTS =
  "Cashiers may need new accounts afterwards. The administrator makes them on the server PC, under “Shop users”.";

/** Under another name, the day that is open here and its bills belong to two counters. */
export const keepCounter = (counter: string) =>
  `This PC was “${counter}”, which is not free there. To keep it, the administrator opens “Counters” on the server PC and creates it, or frees it with “Replace PC” if no other PC works as it.`;

type Outcome = PairingOperations["begin"]["data"];

/** How a step of the pairing ended; nothing where the panel itself shows it. */
export function outcomeText({ reconciliationRequired, phase }: Outcome): string {
  if (reconciliationRequired) {
    return "Pending pairing was discarded on this PC. Ask the shop administrator to review any device already accepted.";
  }
  return phase === "complete" ? "Pairing and shop connection setup completed." : "";
}

const DECISIONS = {
  pending: "",
  approved: `Approved on the server PC. Press “${CONNECT_THIS_PC}” to continue.`,
  rejected: "The administrator declined this counter.",
  expired: "The request expired. Ask for approval again.",
};

export const decisionText = ({ status = "pending" }: PairingOperations["checkApproval"]["data"]) => DECISIONS[status];

/** What a view of the pairing means for the panel. */
export function stageOf(view: PairingView) {
  const { trusted, approvalCode, adminSignedIn, pending } = view;
  const isAsking = approvalCode !== undefined && !adminSignedIn;
  return {
    isAsking,
    isConnecting: !adminSignedIn && !pending && !isAsking,
    isChoosing: trusted === true && !adminSignedIn && !isAsking,
    /** Of the steps that a new counter goes through. */
    step: adminSignedIn || pending ? 2 : trusted || isAsking ? 1 : 0,
  };
}

/** How a saved pairing goes on, by its phase. */
export const NEXT_STEPS: Partial<Record<PairingPhase, { op: "resume" | "retry" | "check"; text: string }>> = {
  idle: { op: "resume", text: "Resume saved pairing" },
  submitting: { op: "retry", text: "Retry saved request" },
  awaiting_approval: { op: "check", text: "Check approval and finish" },
  local_outcome_unknown: { op: "check", text: "Check approval and finish" },
  saving: { op: "check", text: "Check approval and finish" },
};
