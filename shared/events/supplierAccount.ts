/*
 * Books one hand-made entry on a supplier's account, either as rows to store or as a command to
 * the shop server. `plan` reads the supplier and the account, settles an id that is already
 * booked, refuses what can't be booked, and then writes a ledger row, with a cash row for a
 * payment. `inShop` sends the entry through `supplierAction` instead and words its answer from the
 * balance that comes back.
 */
import { BUSINESS_DAY, businessDays } from "../day/businessDays";
import { cashDate } from "../day/cashDate";
import { rupees } from "../money/rupees";
import { SUPPLIER_PAYMENT } from "../records/cash";
import type { LedgerEntry } from "../records/ledger";
import { Refusal } from "../refusal";
import type { ShopSupplierAction } from "../shopServer/commandSchema";
import { cents, owed } from "./customerAccount";
import { shopEvent } from "./event";
import type { AccountEntry } from "./ledgerEntry";

interface SupplierEntryRequest extends AccountEntry {
  supplierId: string;
}

/**
 * Adds a row to a supplier's account by hand. Money that the shop has paid goes into the cash book as well. Answers a
 * warning when more was paid than owed.
 */
export const recordSupplierEntry = shopEvent({
  asks: ({ supplierId }: SupplierEntryRequest) => ({
    supplier: ["pos_suppliers", supplierId],
    account: { of: "pos_ledger_txns", account: { party: "supplier", id: supplierId } },
    ...BUSINESS_DAY,
  }),

  plan({ id, supplierId, type, side, amount, date, refNo, description }, { supplier, account = [], ...day }, now) {
    const isPayment = type === "payment";
    // Below zero, more was paid than owed: 700 paid on 500 owed leaves -200 and warns.
    const warningFor = (rows: readonly LedgerEntry[]) =>
      isPayment && owed("supplier", rows) < 0 ? "Payment exceeds the outstanding supplier balance." : undefined;
    // Looked up before the supplier is checked, so an entry that is sent again gets its answer
    // even when the supplier is gone.
    const booked = account.find((row) => row.id === id);
    if (booked) {
      // Compares the requested side only: 500 saved as debit and sent again as credit meets 0
      // there, and is refused.
      if (cents(booked[side]) === cents(amount)) return { answer: warningFor(account) };
      throw new Refusal(`This entry was already saved as ${rupees(booked.debit + booked.credit)}.`);
    }
    if (!supplier) throw new Refusal("Supplier not found.");
    if (isPayment && (side !== "debit" || cents(amount) <= 0)) {
      throw new Refusal("Supplier payment must be a positive debit.");
    }

    const stamp = now.toISOString();
    const record = { id, documentId: refNo || id, date, refNo, description, createdAt: stamp, updatedAt: stamp };
    const row: LedgerEntry = {
      ...record,
      party: "supplier",
      partyId: supplierId,
      type,
      debit: side === "debit" ? amount : 0,
      credit: side === "credit" ? amount : 0,
    };
    // Shares its id with the ledger row; only the cash book's date goes through `cashDate`.
    const payment = {
      ...record,
      date: cashDate(date, businessDays(day, now.getTime())),
      amount,
      head: SUPPLIER_PAYMENT,
      party: supplier.name,
      direction: "out" as const,
      method: "cash" as const,
    };
    // `account` was read before this write, so the new row is added for the warning.
    return {
      changes: {
        pos_ledger_txns: { upsert: [row] },
        ...(isPayment && { pos_cash_txns: { upsert: [payment] } }),
      },
      answer: warningFor([...account, row]),
    };
  },

  inShop: {
    command: (entry) => ({ to: "purchase", request: { op: "supplier", action: supplierAction(entry) } }),
    answer({ balancePaisa = 0 }, { type }) {
      // Paisa to rupees, sign turned: -25000 reads as a credit of 250.
      const credit = rupees(-balancePaisa / 100);
      return type === "payment" && balancePaisa < 0 ? `Payment recorded. Supplier credit is ${credit}.` : undefined;
    },
  },
});

/** The shop server books money that goes to a supplier, or comes back, as such. */
function supplierAction(request: SupplierEntryRequest): ShopSupplierAction {
  const { supplierId, type, side, amount, date, refNo, description } = request;
  const entry = { localId: Number(supplierId), amount, date, refNo, description };
  // `side` is left out here, since `direction` tells which way the money goes.
  if (type === "payment") return { kind: "payment", direction: "pay", ...entry };
  if (type === "receipt") return { kind: "payment", direction: "refund", ...entry };
  return { kind: "entry", type, side, ...entry };
}
