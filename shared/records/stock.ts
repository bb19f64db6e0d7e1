import type { Identified, Stamped } from "./common";

export type StockMoveType = "opening" | "adjustment" | "audit" | "purchase" | "purchase_return" | "sale" | "return";

/** One change of a variant's stock (`pos_stock_moves`), newest first. */
export interface StockMove extends Identified, Stamped {
  date: string;
  /** The variant whose stock moved. */
  productId: number;
  type: StockMoveType;
  /** Positive into stock, negative out of it. */
  qty: number;
  reason: string;
  note: string;
  user: string;
  externalId?: string;
  documentId?: string;
}

/** Goods carried between the shop and its godown (`pos_godown_moves`), newest first; never changed once stored. */
export interface GodownMove extends Identified {
  /** The local calendar day. */
  date: string;
  /** The variant whose goods were carried. */
  productId: number;
  /** Always above 0. */
  qty: number;
  to: "godown" | "dukaan";
  reason: string;
  note: string;
  user: string;
  createdAt: string;
  /** The stock command of the shop server that made it. */
  externalId?: string;
}

/** The count of one variant. The last five are kept where the shop and the godown are counted apart. */
export interface AuditEntry {
  productId: number;
  /** The recorded stock that the count is compared with. */
  systemStock: number;
  /** Null while it is not counted. */
  physicalCount: number | null;
  godownCount?: number | null;
  shopCount?: number | null;
  godownCounted?: number | null;
  baseShop?: number | null;
  baseGodown?: number | null;
  systemGodown?: number;
}

/**
 * A count of an audit that is under way (`pos_unsaved_counts`), stored as soon as it is typed: it outlives a power cut.
 * The audit takes it over when it is completed.
 */
export interface AuditCount extends Identified {
  auditId: string;
  entry: AuditEntry;
  /** Whether somebody has saved it. Where it has changed since, what was saved; missing where nothing was. */
  saved?: true | AuditEntry;
}

/** One count of the shop's goods (`pos_stock_audits`), newest first. */
export interface StockAuditSession extends Identified {
  /** "SA-2026-0001". */
  ref: string;
  name: string;
  store: string;
  auditType: "standard" | "blind";
  countMethod: "manual" | "scanner" | "scan_qty";
  /** Older audits have none: they count the total. */
  scope?: "shop" | "godown" | "both";
  status: "draft" | "in_progress" | "completed" | "cancelled";
  createdBy: string;
  createdAt: string;
  completedAt?: string;
  completedBy?: string;
  notes: string;
  /** By variant id. */
  entries: Record<string, AuditEntry>;
  log: { id: string; action: string; user: string; ts: string }[];
}

/** A fault of a sold unit, and what is done about it (`pos_warranty_claims`), newest first; never changed once stored. */
export interface WarrantyClaim extends Identified {
  /** The unit's serial number or IMEI. */
  serial: string;
  /** The local calendar day. */
  date: string;
  issue: string;
  action: "Repair" | "Replace" | "Sent to service centre";
  user: string;
  /** The bill that sold it. */
  invoice: string;
}
