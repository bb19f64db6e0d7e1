import type { FbrConfig } from "../sale/fbrSettings";

/** One fiscal document of the local queue (`pos_fbr_queue`, read only). */
export interface FbrQueueEntry {
  id: string;
  kind: "sale" | "credit_note";
  status: string;
  attempts: number;
  lastError: string;
  queuedAt: string;
  environment?: string;
  protocol?: string;
  sellerNTN?: string;
  posRegistrationNumber?: string;
  fbrInvoiceNumber?: string;
  verified: boolean;
}

export interface FbrStatus {
  settings: FbrConfig;
  queue: FbrQueueEntry[];
  paired: boolean;
  /** Posting to FBR is not part of the system. */
  ready: false;
  warning?: string;
}

export interface FbrChannel {
  request(
    input: { op: "status" } | { op: "save"; settings: FbrConfig },
  ): Promise<{ ok: true; value: FbrStatus } | { ok: false; error: string }>;
}
