import type { Cancelled } from "./operations";

export const EMPTY_SHOP =
  "The shop on this server is still empty. Bring its backup in there first, then connect this counter again.";

/** The code of a refusal that asks whether the records of this PC are to stay behind. */
export const LEAVES_RECORDS = "LEAVES_RECORDS";
/** The same for one that says what of them comes into the shop, and what doesn't. */
export const BRINGS_RECORDS = "BRINGS_RECORDS";

/** The phase of a registration that was begun on this PC. */
export type PairingPhase =
  | "idle"
  | "submitting"
  | "awaiting_approval"
  | "local_outcome_unknown"
  | "saving"
  /** The shop can sell here; its history follows. */
  | "complete";

/** How far this PC is on its way to become a counter. */
export interface PairingView {
  trusted?: boolean;
  url?: string;
  /** Six digits, while the administrator has not decided yet. */
  approvalCode?: string;
  approvalCounterId?: string;
  /** This PC holds an approval, until `adminExpiresAt` by this PC's own clock. */
  adminSignedIn?: boolean;
  adminExpiresAt?: string;
  /** A registration was begun and is not complete. */
  pending?: boolean;
  phase?: PairingPhase;
  recoveryBlocked?: boolean;
  /** How far a counter, whose own server is lost, is on its way to another one. Until its end nothing else changes. */
  again?: PairingView;
}

/** A shop server on this network. The person compares its code with the one on the server PC. */
export interface DiscoveredServer {
  url: string;
  code: string;
}

export interface AvailableCounter {
  counterId: string;
  name: string;
}

/** What a server has for this PC. */
export interface PairingOffer {
  /** The one that this PC was already comes first. */
  availableCounters?: AvailableCounter[];
  /** This PC is the counter of a shop, and the server can't prove that it has the same one. */
  isOtherShop?: boolean;
  /** The counter of this shop that this PC was, where it isn't among them: it is missing there, or linked to a PC. */
  ownCounter?: string;
  /** Nothing was brought into its shop yet, so it takes no counter of another server. */
  isEmpty?: boolean;
}

/** Makes this PC the counter. `confirmed`: what it has of its own may stay behind. */
interface Joining {
  confirmed?: true;
}

interface PairingOutcome extends Cancelled {
  /** The server may have accepted this PC already. */
  reconciliationRequired?: boolean;
  phase?: PairingPhase;
}

/**
 * How a PC becomes a counter of a shop. On a counter whose own server doesn't answer, the same steps lead to another server,
 * and need no administrator here.
 */
export interface PairingOperations {
  status: { request: object; data: PairingView };
  /** A counter gets only the servers that prove to have its shop's id: whoever has a backup can do that. */
  discover: { request: object; data: { servers?: DiscoveredServer[] } };
  /**
   * First without a code: the answer has the one that the server shows, and nothing is trusted yet. Once the person has
   * found the same code on the server PC, it is sent back, and the server is trusted.
   */
  configure: { request: { url: string; code?: string }; data: PairingOutcome & { code?: string } };
  available: { request: object; data: PairingOffer };
  requestApproval: { request: { counterId: string }; data: PairingOutcome };
  checkApproval: {
    request: object;
    data: PairingOutcome & { status?: "pending" | "approved" | "rejected" | "expired" };
  };
  begin: { request: Joining & { counterId: string }; data: PairingOutcome };
  resume: { request: Joining; data: PairingOutcome };
  retry: { request: Joining; data: PairingOutcome };
  check: { request: Joining; data: PairingOutcome };
  finishTrust: { request: object; data: PairingOutcome };
  logout: { request: object; data: PairingOutcome };
  /** Discards the saved pairing at once: the screen asks first. */
  cancel: { request: object; data: PairingOutcome };
}
