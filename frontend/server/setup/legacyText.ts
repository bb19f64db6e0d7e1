/*
 * Puts the result of an import into sentences. Codes become labels, labels with their counts
 * become a list, and that list opens the closing message; nothing is stored between calls.
 */
import type { ServerOperations } from "../../../shared/bridge/serverOperations";

const LABELS: Readonly<Record<string, string>> = {
  products: "products",
  variants: "variants",
  customers: "customers",
  suppliers: "suppliers",
  sales: "sales",
  purchases: "purchases",
  returns: "returns",
  ledger: "ledger entries",
  expenses: "expenses",
  dayCloses: "day closes",
  cashBook: "cash book entries",
  employees: "employees",
  salaries: "salary records",
  advances: "advances",
  attendance: "attendance entries",
  stockMoves: "stock movement history",
  godownMoves: "godown transfers",
  stockAudits: "stock audits",
  unsavedCounts: "unfinished stock counts",
  stockEntries: "stock receiving history",
  warrantyClaims: "warranty claims",
  activityLog: "activity log entries",
  employeeDocuments: "large employee documents",
};

/**
 * The own-key test matters for a code such as "toString": a plain lookup would find the function
 * that objects inherit. A code without a label is shown as it is.
 */
export const entityLabel = (entity: string): string =>
  Object.hasOwn(LABELS, entity) ? (LABELS[entity] as string) : entity;

/** "5 products, 2 ledger entries" */
export function countsText(counts: Readonly<Record<string, number>> = {}): string {
  // Zero counts drop out and the order of the keys stays.
  const texts = Object.entries(counts)
    .filter(([, count]) => count > 0)
    .map(([entity, count]) => `${count} ${entityLabel(entity)}`);
  // If nothing is left, the join gives an empty text, which is falsy and becomes "nothing".
  return texts.join(", ") || "nothing";
}

export function importedText({
  imported,
  archived = [],
  recoveryFilePath,
  isPutAside,
}: ServerOperations["legacyImport"]["data"]): string {
  const old = archived.reduce((sum, { count }) => sum + count, 0);
  // The sentence brings its own leading space, so leaving it out at zero rows leaves no gap.
  const kept = old > 0 ? ` ${old} old rows were kept in the import archive.` : "";
  const before = isPutAside
    ? "The database that was here before was put aside."
    : `Encrypted recovery copy: ${recoveryFilePath ?? "saved first"}`;
  return `Import completed: ${countsText(imported)}.${kept} ${before}`;
}
