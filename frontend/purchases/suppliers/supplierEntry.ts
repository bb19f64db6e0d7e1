import type { ShopSupplierAction } from "../../../shared/bridge/purchaseCommands";
import { money } from "../../../shared/money/money";
import { statusLabel } from "../../core/text/format";
import type { EntryFields, EntryType } from "../../customers";

/** The shop server books money that goes to a supplier, or comes back, as such: its side is known. */
const MONEY_SIDES: Partial<Record<EntryType, EntryFields["side"]>> = { payment: "debit", receipt: "credit" };

export const newSupplierEntry = (today: string): EntryFields => ({
  date: today,
  type: "payment",
  refNo: "",
  description: "",
  amount: "",
  side: "debit",
});

export const isMoney = (type: EntryType): boolean => type in MONEY_SIDES;

/** What choosing a type changes in the form. */
export const withType = (type: EntryType): Partial<EntryFields> => ({
  type,
  ...(MONEY_SIDES[type] && { side: MONEY_SIDES[type] }),
});

export const typeLabel = (type: EntryType, isShared: boolean): string =>
  isShared && type === "receipt" ? "Refund received" : statusLabel(type);

/** The entry for the shop server, which keeps the account of a shop with several counters. */
export function supplierAction(supplierId: string, fields: EntryFields): ShopSupplierAction {
  const { date, type, side } = fields;
  const entry = {
    localId: Number(supplierId),
    amount: money(Number(fields.amount)),
    date,
    refNo: fields.refNo.trim(),
    description: fields.description.trim(),
  };
  if (!isMoney(type)) return { kind: "entry", type, side, ...entry };
  return { kind: "payment", direction: type === "payment" ? "pay" : "refund", ...entry };
}
