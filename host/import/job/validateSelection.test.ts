/*
 * Runs validateSelection on the Candela profile against a made-up source and a shop described by
 * two lists: the tables imported earlier and the keys that hold records. One set of cases pairs
 * each refusal with the selection that causes it, the other lists selections that must pass.
 */
import { expect, test } from "vitest";
import type { ImportKey } from "./entities";
import { candelaProfile } from "./profiles/candelaProfile";
import { madeUpSource, madeUpTable } from "./testSource";
import { type ImportMode, validateSelection } from "./validateSelection";

const TABLES = [
  "tblDefCategory",
  "tblDefSuppliers",
  "tblDefProducts",
  "tblProductItem",
  "tblSales",
  "tblSalesLineItems",
];
const CATALOGUE = TABLES.slice(0, 4);
/**
 * tblSupplierInvoice is in the source but not in TABLES, so only the case that names it selects
 * it.
 */
const source = madeUpSource([...TABLES, "tblSupplierInvoice"].map((name) => madeUpTable(name, "id", [[1]])));

const check = (selected: string[], mode: ImportMode, imported: string[] = [], held: ImportKey[] = []) =>
  validateSelection(
    candelaProfile,
    selected,
    mode,
    {
      // Matches the whole beginning, closing colon included; asked in any other form, the table
      // would count as never imported.
      hasImported: (beginning) => imported.some((table) => beginning === `candela:${table}:`),
      holdsRecords: (key) => held.includes(key),
    },
    source,
  );

// The message stands first because %s in the title takes the first argument; the rest goes to
// check.
test.each<[string, ...Parameters<typeof check>]>([
  [
    "Also select Sales receipts: Items in sales receipts cannot be imported without them.",
    [...CATALOGUE, "tblSalesLineItems"],
    "merge",
  ],
  [
    "Also select Product sizes / colours: Purchases cannot be imported without them.",
    ["tblDefSuppliers", "tblSupplierInvoice"],
    "merge",
  ],
  ["Select matching sale lines with tblSales", ["tblSales"], "merge", ["tblSalesLineItems"]],
  [
    "Replacing products also requires variants to preserve references. Select its mapping or use Merge.",
    TABLES.slice(0, 3),
    "replace",
    [],
    ["pos_variants"],
  ],
  [
    "Replacing saleLine requires its sale mapping. Select it or use Merge.",
    ["tblSalesLineItems"],
    "replace",
    ["tblProductItem", "tblSales"],
  ],
])("refused: %s", (message, ...selection) => expect(() => check(...selection)).toThrow(message));

// The last case differs from the refused replacement of products only in that the shop holds no
// variants.
test.each<Parameters<typeof check>>([
  [TABLES, "merge"],
  [["tblSalesLineItems"], "merge", ["tblProductItem", "tblSales"]],
  [TABLES.slice(0, 3), "replace"],
])("%j may be imported by %s", (...selection) => expect(() => check(...selection)).not.toThrow());
