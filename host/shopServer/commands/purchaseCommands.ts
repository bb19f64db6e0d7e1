/*
 * Carries out the counters' commands on purchases and suppliers. saveShopPurchase hands its work
 * to the event savePurchase, except for a pending purchase that is cancelled, and sends a
 * correction to the drawer that drawerOf finds. changeSupplier looks up the supplier, checks the
 * right for the kind of action, and passes entries and payments to bookForSupplier. That one books
 * on the supplier's ledger, puts a refund into the cash drawer as well, and answers with the
 * balance worked out from the ledger rows.
 */
import type { PurchaseOperation } from "../../../shared/bridge/purchaseCommands";
import type { ShopAnswer } from "../../../shared/bridge/shopCommands";
import { BUSINESS_DAY, businessDays } from "../../../shared/day/businessDays";
import { cashDate, isCashCounted } from "../../../shared/day/cashDate";
import { owed } from "../../../shared/events/customerAccount";
import { shopEvent } from "../../../shared/events/event";
import { savePurchase } from "../../../shared/events/purchase";
import { archiveSupplier, saveSupplier } from "../../../shared/events/supplier";
import { recordSupplierEntry } from "../../../shared/events/supplierAccount";
import { wholePaisa } from "../../../shared/money/money";
import { type CashEntry, SUPPLIER_PAYMENT } from "../../../shared/records/cash";
import type { Supplier } from "../../../shared/records/party";
import type { Purchase } from "../../../shared/records/purchase";
import { Refusal } from "../../../shared/refusal";
import type { ShopSupplierAction } from "../../../shared/shopServer/commandSchema";
import { partyKey } from "../database/storedRow";
import type { ShopTurn } from "./shopTurn";

export async function saveShopPurchase(
  shop: ShopTurn,
  { purchase: sent, operation }: { purchase: Purchase; operation: PurchaseOperation },
): Promise<ShopAnswer> {
  // The revision serves only the check below; it is split off so that it doesn't reach the event
  // with the purchase.
  const { serverRevision, ...purchase } = sent;
  const stored = await shop.record("pos_purchases", purchase.id);
  // What is on record decides between edit and create, not what the counter says, so the purchase
  // has to be read before the right is asked for.
  shop.requireFeature("Purchases", operation === "cancel" ? "delete" : stored ? "edit" : "create");
  if (stored && serverRevision !== undefined) {
    await shop.expect("pos_purchases", purchase.id, serverRevision, "This purchase");
  }
  // Here only the status changes: the stored record is written back, so other fields that were
  // sent have no effect. savePurchase doesn't run, and the answer has no costs.
  if (operation === "cancel" && stored?.status === "Pending") {
    shop.write({ pos_purchases: { upsert: [{ ...stored, status: "Cancelled" }] } }, {}, { edits: ["pos_purchases"] });
    return {};
  }
  // For a new purchase or a return the counter stays undefined, and perform then falls back to the
  // caller's drawer.
  const isCorrection = stored !== undefined && operation !== "return";
  const counter = isCorrection ? await drawerOf(shop, purchase.id) : undefined;
  return { costs: await shop.perform(savePurchase, { purchase, operation }, { edits: ["pos_purchases"], counter }) };
}

/** The counter whose drawer a purchase has moved last, as long as that cash is still to be counted: there it is put right. */
async function drawerOf(shop: ShopTurn, document: string): Promise<string | undefined> {
  const last = (await shop.records("pos_cash_txns", { document })).at(-1);
  const counter = last && (await shop.counterOf("pos_cash_txns", last.id));
  if (!counter) return undefined;
  // Once that cash is counted, undefined sends the correction to the caller's drawer instead, and
  // the closed count stays as it was.
  return isCashCounted(last, await shop.records("pos_day_closes", { counter })) ? undefined : counter;
}

export async function changeSupplier(shop: ShopTurn, action: ShopSupplierAction): Promise<ShopAnswer> {
  // An unknown id throws in supplierOf, so undefined means that no id was sent. The casts below
  // count on this happening with a profile only.
  const supplier = action.localId === null ? undefined : await supplierOf(shop, action.localId);
  const edits = { edits: ["pos_suppliers"] as const };
  switch (action.kind) {
    case "profile": {
      shop.requireFeature("Suppliers", supplier ? "edit" : "create");
      if (!action.profile.name.trim()) throw new Refusal("Enter the supplier's name.");
      if (supplier) await shop.expect("pos_suppliers", supplier.id, action.expectedRevision, "This supplier");
      await shop.perform(saveSupplier, { supplier, formId: shop.caller.requestId, fields: action.profile }, edits);
      return {};
    }
    case "archive":
      shop.requireFeature("Suppliers", "delete");
      await shop.expect("pos_suppliers", action.localId, action.expectedRevision, "This supplier");
      // An administrator passes this whatever the balance is; for anybody else the ledger decides,
      // before anything is archived.
      await shop.refuseOpenAccount("supplier", supplier as Supplier);
      await shop.perform(archiveSupplier, supplier as Supplier, edits);
      return {};
    default:
      return bookForSupplier(shop, action, supplier as Supplier);
  }
}

async function supplierOf(shop: ShopTurn, id: number): Promise<Supplier> {
  const supplier = await shop.record("pos_suppliers", id);
  if (!supplier) throw new Refusal("Supplier not found.");
  return supplier;
}

async function bookForSupplier(
  shop: ShopTurn,
  action: Extract<ShopSupplierAction, { kind: "entry" | "payment" }>,
  supplier: Supplier,
): Promise<ShopAnswer> {
  shop.requireFeature("Suppliers", "account");
  const { amount, date, refNo, description } = action;
  // The request's id also becomes the id of the cash entry when a supplier pays back, so both
  // bookings lead to the same request.
  const entry = { id: shop.caller.requestId, supplierId: String(supplier.id), amount, date, refNo, description };
  // An entry brings its own type and side; for a payment both follow from the direction.
  if (action.kind === "entry") {
    await shop.perform(recordSupplierEntry, { ...entry, type: action.type, side: action.side });
  } else if (action.direction === "pay") {
    await shop.perform(recordSupplierEntry, { ...entry, type: "payment", side: "debit" });
  } else {
    await shop.perform(recordSupplierEntry, { ...entry, type: "receipt", side: "credit" });
    // A refund needs this second booking, as the ledger entry names no drawer. The cash entry
    // holds the supplier's name as its party, not the id.
    await shop.perform(putRefundInDrawer, { ...entry, supplier: supplier.name });
  }
  // Read after the booking, so that the balance counts the new entry too.
  const rows = await shop.records("pos_ledger_txns", { party: partyKey("supplier", supplier.id) });
  return { balancePaisa: wholePaisa(owed("supplier", rows)) };
}

type SupplierRefund = Pick<CashEntry, "id" | "amount" | "date" | "refNo" | "description"> & { supplier: string };

/** What a supplier pays back lies in the drawer of the counter that took it. */
const putRefundInDrawer = shopEvent({
  asks: (_refund: SupplierRefund) => BUSINESS_DAY,
  plan({ supplier: party, ...refund }, day, now) {
    // With refNo "R-7" the documentId is "R-7"; an empty one falls back to the request's id. The
    // date sent is fitted to the business days up to now by cashDate, while createdAt keeps the
    // actual time.
    const entry: CashEntry = {
      ...refund,
      documentId: refund.refNo || refund.id,
      date: cashDate(refund.date, businessDays(day, now.getTime())),
      head: SUPPLIER_PAYMENT,
      party,
      direction: "in",
      method: "cash",
      createdAt: now.toISOString(),
      updatedAt: now.toISOString(),
    };
    // The plan only describes the change; perform writes it, to the caller's counter, since
    // bookForSupplier names no other.
    return { changes: { pos_cash_txns: { upsert: [entry] } }, answer: undefined };
  },
});
