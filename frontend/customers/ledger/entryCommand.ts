import type { ShopAction } from "../../core/shopServer/shopLink";
import type { EntryFields } from "../account/entryFields";

interface SharedEntry extends Omit<EntryFields, "amount"> {
  amount: number;
}

/** An entry for the shop server, which keeps the customers' accounts of a shop with several counters. */
export function entryCommand(customerId: string, entry: SharedEntry): ShopAction {
  const { date, type, side, amount } = entry;
  const texts = { refNo: entry.refNo.trim(), description: entry.description.trim() };
  return { kind: "entry", localId: Number(customerId), type, side, amount, date, ...texts };
}
