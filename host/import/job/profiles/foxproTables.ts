/*
 * Recognises the tables of a dBase source by their columns. foxproTables gives each role its best
 * fitting table and leaves a role out when none fits; foxproScore uses the same column lists to
 * judge the source as a whole. Both compare names without regard to case.
 */
import type { ImportSource, SourceTable } from "../../sources/importSource";

/** A table is known by its columns, for shops have renamed many; among several, the usual name comes first. */
const ROLES = {
  products: { columns: ["FCODE", "FNAME", "RATE"], name: "PRODUCT" },
  ranges: { columns: ["RNCODE", "RNNAME"], name: "RANGE" },
  accounts: { columns: ["ACODE", "DESC", "MASTER"], name: "ACCO" },
  groups: { columns: ["MASTER", "DESC"], without: "ACODE", name: "MAST" },
  sales: { columns: ["INV_NO", "DATE", "N_AMT"], name: "NINV" },
  lines: { columns: ["INV_NO", "FCODE", "QTY", "RATE"], name: "INVOICE" },
  salesmen: { columns: ["SMAN", "SNAME"], name: "SMAN" },
  bookers: { columns: ["BMAN", "BNAME"], name: "BMAN" },
  areas: { columns: ["AREA", "ANAME"], name: "AREA" },
  movements: { columns: ["ACODE", "DEBIT", "CREDIT", "HEAD"], name: "CFLOW" },
} as const satisfies Record<string, { columns: readonly string[]; without?: string; name: string }>;

export type FoxproTables = Partial<Record<keyof typeof ROLES, SourceTable>>;

const columnNames = ({ columns }: SourceTable) => new Set(columns.map(({ name }) => name.toUpperCase()));

const hasColumns = (table: SourceTable, wanted: readonly string[]): boolean => {
  const names = columnNames(table);
  return wanted.every((name) => names.has(name));
};

export const hasColumn = (table: SourceTable, name: string): boolean => hasColumns(table, [name]);

/** Which table serves for what. */
export function foxproTables({ tables }: ImportSource): FoxproTables {
  const found: FoxproTables = {};
  for (const [role, { columns, name, ...rest }] of Object.entries(ROLES)) {
    // The columns are a minimum, and a table may fill several roles. An account list has MASTER
    // and DESC too; "without" keeps it from passing for the groups.
    const fitting = tables.filter(
      (table) => hasColumns(table, columns) && !("without" in rest && hasColumn(table, rest.without)),
    );
    const isNamed = (table: SourceTable) => Number(table.name.toUpperCase() === name);
    // NINV with 10 rows beats NINV_OLD with 900, as the usual name counts before size. Where no
    // table bears it, the one with the most rows wins.
    const [best] = fitting.sort((a, b) => isNamed(b) - isNamed(a) || b.rowCount - a.rowCount);
    if (best) found[role as keyof FoxproTables] = best;
  }
  return found;
}

/** How well a source fits the program, from 0 to 1. */
export function foxproScore({ format, tables }: ImportSource): number {
  if (format !== "dbf") return 0;
  const has = ({ columns }: { columns: readonly string[] }) => tables.some((table) => hasColumns(table, columns));
  const { products, sales, lines, accounts } = ROLES;
  // Products alone give 0.6 and pass the 0.5 that selectProfile asks for; the other three together
  // reach only 0.4.
  return (has(products) ? 0.6 : 0) + (has(sales) ? 0.15 : 0) + (has(lines) ? 0.15 : 0) + (has(accounts) ? 0.1 : 0);
}
