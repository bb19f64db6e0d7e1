/** What a supplier company promises a farm shop for one crop season (`pos_agri_schemes`). It is added or removed, never edited. */
export interface SupplierScheme {
  id: string;
  /** As text. */
  supplierId: string;
  /** "kharif-2025", or "rabi-2025" for the season that begins in October 2025. */
  season: string;
  name: string;
  type: "free" | "perBag" | "target" | "rebate";
  /** What is counted: purchases from the supplier, or the shop's sales of the supplier's products. */
  basis: "purchases" | "sales";
  /** Names with commas between them; empty for every category. */
  categories: string;
  /** Type "free": whole bags. */
  buy?: number;
  free?: number;
  /** Types "perBag" and "target": rupees a bag. */
  rate?: number;
  /** Type "target": whole bags. */
  target?: number;
  /** Type "rebate": of the counted value. */
  percent?: number;
  createdAt: string;
}
