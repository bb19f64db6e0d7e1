import type { ShopSupplierAction } from "../../../shared/bridge/purchaseCommands";
import { showToast } from "../../core/showToast";
import { rupees } from "../../core/text/rupees";
import { type EntryFields, entryAmount } from "../../customers";
import type { ShopPurchases } from "../rules/useShopPurchases";

/** The shop server books money that goes to a supplier, or comes back, as such. */
export const MONEY_TYPES = { payment: "Payment", receipt: "Refund received" } as const;

/** Adds an entry to a supplier's account on the shop server, which keeps it for all counters. */
export async function sendEntry(send: ShopPurchases["supplier"], supplierId: string, fields: EntryFields) {
  const { balancePaisa = 0 } = await send(supplierAction(supplierId, fields));
  if (fields.type === "payment" && balancePaisa < 0) {
    showToast.warning(`Payment recorded. Supplier credit is ${rupees(-balancePaisa / 100)}.`);
  }
}

function supplierAction(supplierId: string, fields: EntryFields): ShopSupplierAction {
  const { date, type, side } = fields;
  const entry = {
    localId: Number(supplierId),
    amount: entryAmount(fields),
    date,
    refNo: fields.refNo.trim(),
    description: fields.description.trim(),
  };
  if (type === "payment") return { kind: "payment", direction: "pay", ...entry };
  if (type === "receipt") return { kind: "payment", direction: "refund", ...entry };
  return { kind: "entry", type, side, ...entry };
}
