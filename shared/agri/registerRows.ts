/** Which way the sales of farm goods are looked at. */
export type AnalysisDimension = "company" | "category" | "kind" | "season" | "crop";

/** A sold pesticide, as inspectors ask for it. Empty texts stand for what nobody knows. */
export interface PesticideSaleRow {
  date: string;
  invoice: string;
  buyer: string;
  cnic: string;
  village: string;
  product: string;
  registrationNo: string;
  batch: string;
  expiry: string;
  quantity: number;
}

/** Stock that was taken out, to be claimed from its company or as a sample. */
export interface ClaimRow {
  date: string;
  company: string;
  product: string;
  batch: string;
  expiry: string;
  quantity: number;
  /** Whole rupees, at today's cost. */
  value: number;
  reason: string;
  note: string;
}

export interface SalesAnalysisRow {
  key: string;
  quantity: number;
  /** Whole rupees. */
  value: number;
  /** In how many bills. */
  bills: number;
}

/** Goods of a batch on their way into the shop or out of it. */
export interface TraceRow {
  direction: "Received" | "Sold";
  date: string;
  /** The supplier or the buyer. */
  party: string;
  bill: string;
  cnic: string;
  village: string;
  phone: string;
  product: string;
  quantity: number;
}
