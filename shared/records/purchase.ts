import type { Identified } from "./common";

export interface PurchaseLine {
  productId: number | null;
  name: string;
  sku: string;
  qty: number;
  /** Of one unit, in whole paisa. */
  cost: number;
  /** The same with more decimals, where paisa lose something. */
  exactCost?: number;
  /** So many of them came free: the cost is the share of each in what was paid. */
  given?: number;
  /**
   * The phone or the like had come in under another model: from now on it is one like this row. Said on the way alone, and
   * not stored.
   */
  likeId?: number;
}

/** Goods bought from a supplier (`pos_purchases`), newest first. */
export interface Purchase extends Identified {
  supplierId: number;
  supplier: string;
  invoice: string;
  supplierInvoice: string;
  date: string;
  paymentMode: "Cash" | "Credit";
  status: "Pending" | "Received" | "Cancelled";
  location?: "godown";
  items: PurchaseLine[];
  totalCost: number;
  needsReview?: string[];
  serverRevision?: number;
}

interface StockEntryLine {
  externalId?: string;
  variantId: string;
  productId: string;
  sku: string;
  qty: number;
  purchasePrice: number;
}

/** A purchase that the data import brought from another shop program (`pos_stock_entries`). */
export interface StockEntry extends Identified {
  productId: number;
  productName: string;
  sku: string;
  qty: number;
  purchasePrice: number;
  total?: number;
  date: string;
  invoice: string;
  supplierId?: string | number | null;
  supplier: string;
  barcodes: string[];
  batchId: string;
  addedAt: string;
  batchNo?: string;
  items?: StockEntryLine[];
  externalId?: string;
}
