/*
 * Gathers what the mappings look up while a source's rows are imported, in two steps.
 * readFoxproShop gives the source's tables their roles and reads the short code lists into maps,
 * but leaves purchaseHeads empty. prepareFoxpro then fills that same map in place and returns the
 * item codes, so it has to be given the very shop that the mappings hold, before they look up a
 * purchase.
 */
import type { ImportSource, SourceTable } from "../../sources/importSource";
import type { ImportOptions } from "../importOptions";
import type { Fields, Preparation, ReadColumn } from "../importProfile";
import { columnReader, keptColumns, readTable } from "../sourceColumns";
import { type FoxproAccounts, foxproAccounts } from "./foxproAccounts";
import { type FoxproTables, foxproTables } from "./foxproTables";

/** The head of a purchase, whose goods lie in another table. */
export interface PurchaseHead {
  read: ReadColumn;
  columns: Fields;
}

/** What the mappings lean on. */
export interface FoxproShop {
  tables: FoxproTables;
  accounts: FoxproAccounts;
  /** Names by their codes. */
  salesmen: ReadonlyMap<string, string>;
  bookers: ReadonlyMap<string, string>;
  areas: ReadonlyMap<string, string>;
  today: string;
  /** By their number; there before the first row is imported. */
  purchaseHeads: Map<string, PurchaseHead>;
}

export type ReadingOptions = Pick<ImportOptions, "clock" | "checkCancelled">;

export async function readFoxproShop(
  source: ImportSource,
  { clock, checkCancelled }: ReadingOptions,
): Promise<FoxproShop> {
  const tables = foxproTables(source);
  async function names(table: SourceTable | undefined, code: string, name: string) {
    const found = new Map<string, string>();
    // A role without a table passes an undefined name, for which readTable yields nothing, so the
    // map stays empty. Of two rows with one code the later wins.
    for await (const read of readTable(source, table?.name, checkCancelled)) {
      found.set(String(read(code)), String(read(name) ?? ""));
    }
    return found;
  }
  return {
    tables,
    accounts: await foxproAccounts(source, tables, checkCancelled),
    salesmen: await names(tables.salesmen, "SMAN", "SNAME"),
    bookers: await names(tables.bookers, "BMAN", "BNAME"),
    areas: await names(tables.areas, "AREA", "ANAME"),
    today: new Date(clock()).toISOString().slice(0, 10),
    purchaseHeads: new Map(),
  };
}

/**
 * INVNO wins unless it is missing or null. As text, the number 17 and the string "17" meet under
 * one key.
 */
export const purchaseNumber = (read: ReadColumn): string => String(read("INVNO") ?? read("INV_NO"));

/** The heads of the purchases, and the codes of all goods: a sale of others is known by them. */
export async function prepareFoxpro(
  source: ImportSource,
  { tables, purchaseHeads }: FoxproShop,
  { checkCancelled }: ImportOptions,
): Promise<Preparation> {
  const heads = source.tables.find(({ name }) => name === "NPUR");
  if (heads) {
    const reader = columnReader(heads);
    // Goes over the rows itself instead of through readTable, since keptColumns needs the raw row
    // besides its reader.
    for await (const row of heads.rows()) {
      checkCancelled();
      const read = reader(row);
      purchaseHeads.set(purchaseNumber(read), { read, columns: keptColumns(row, Object.keys(row)) });
    }
  }
  const itemCodes = new Set<string>();
  for await (const read of readTable(source, tables.products?.name, checkCancelled)) {
    itemCodes.add(String(read("FCODE")));
  }
  return { itemCodes };
}
