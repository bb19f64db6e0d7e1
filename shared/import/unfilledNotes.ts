/*
 * Turns the mapping of an import into warnings about what new records will lack, one for each
 * noted field that columnFor finds no column for.
 */
import { WHERE_STOCK_IS_ENTERED } from "../catalogue/stockStatus";
import { type ColumnMapping, columnFor } from "./matchColumns";
import type { ImportModule } from "./modules";

/** What it means that no column fills a field which most lists have. */
const UNFILLED: Partial<Record<ImportModule, Readonly<Record<string, string>>>> = {
  Products: {
    price: "No column fills Sale Price: new products come in without one, and can't be sold yet.",
    cost: "No column fills Cost Price: new products come in with a cost of Rs. 0.",
    stock: `No column fills Stock Qty: new products come in without stock, and can't be sold yet. ${WHERE_STOCK_IS_ENTERED}`,
  },
  Customers: { balance: "No column fills Balance: new customers come in owing nothing." },
  Suppliers: { balance: "No column fills Balance: new suppliers come in with nothing owed to them." },
};

/**
 * A module without an entry above gives an empty list, and so does a mapping that fills all its
 * noted fields. Otherwise the notes keep the order in which they are written there.
 */
export const unfilledNotes = (module: ImportModule, mapping: ColumnMapping): string[] =>
  Object.entries(UNFILLED[module] ?? {}).flatMap(([field, note]) =>
    columnFor(mapping, field) === undefined ? [note] : [],
  );
