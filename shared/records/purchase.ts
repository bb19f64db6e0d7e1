import type { Identified } from "./common";

export interface PurchaseLine {
  productId: number | null;
  name: string;
  sku: string;
  qty: number;
  cost: number;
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
