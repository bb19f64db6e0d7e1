import type { Role } from "../records/account";

export type UpgradeStage =
  "idle" | "preparing" | "setup" | "transferring" | "verified" | "committing" | "pairing" | "cancelled" | "complete";

/** A member of staff of a single PC who can become a cashier of the shared shop. */
export interface UpgradeAccount {
  id: string;
  name: string;
  role: Role;
  username: string;
}

export interface AccountTransfer {
  id: string;
  username: string;
  password: string;
}

/** How far a single PC is on its way to become server and main counter. */
export interface UpgradeView {
  available: boolean;
  stage: UpgradeStage;
  backupPath?: string;
  /** By the settings keys `biz_…`. */
  profile?: Record<string, string>;
  ownerUsername?: string;
  /** Who signs in as the administrator once this PC is the server. */
  owner?: string;
  preview?: {
    imported: Record<string, number>;
    destinationEmpty: boolean;
    warnings: string[];
    skippedKeys: string[];
    archived: { entity: string; count: number }[];
  };
  accounts?: UpgradeAccount[];
  permissions?: Record<string, boolean>;
  settings?: { cashierSidebar: Record<string, boolean>; cashierFeatures: Record<string, boolean> };
  /** Whole numbers of any size. */
  verification?: {
    sums: Record<"stockMilli" | "godownMilli" | "salesPaisa" | "customersPaisa" | "suppliersPaisa", number | string>;
  };
}

interface Step<Request = object> {
  request: Request;
  data: UpgradeView;
}

/** The accounts of the single PC hold until its own counter is paired, whatever the shop server has by then. */
export const SIGN_IN_AS_BEFORE = "Until this PC is connected (step 5), sign in as before.";

export interface UpgradeOperations {
  status: Step;
  begin: Step;
  preview: Step;
  permissions: Step<{ accounts: AccountTransfer[] }>;
  transfer: Step<{ accounts: AccountTransfer[] }>;
  commit: Step;
  finish: Step;
  cancel: Step;
}
