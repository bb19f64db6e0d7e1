/*
 * Builds the tables of purchases and of payments to suppliers. The purchase tables share one
 * selection by period and supplier, and the one by supplier narrows it further to what was
 * received. Payments come from two sources, the cash book and the supplier accounts, which are
 * brought into one shape and joined so that a payment entered in both appears once. The period is
 * applied last, to the joined list.
 */
import { isSchemeClaim } from "../../events/supplierScheme";
import { sameId } from "../../ids";
import { money } from "../../money/money";
import { roundQty } from "../../money/quantities";
import { type CashEntry, SUPPLIER_PAYMENT } from "../../records/cash";
import type { LedgerEntry } from "../../records/ledger";
import type { Purchase } from "../../records/purchase";
import { reportDay, reportInRange, reportNumber, sumOf } from "../figures/reportRecords";
import type { ReportData } from "../reportData";
import type { ReportFilters, ReportPeriod, Table } from "../reportFile";
import { tableOf } from "./table";

/** The day of a purchase; older ones have a time behind it. */
export const purchaseDay = ({ date }: Pick<Purchase, "date">): string => String(date ?? "").slice(0, 10);

/**
 * A purchase without a date has an empty day and is dropped by the check of the length, even from
 * a period with open ends.
 */
export const purchasesOf = (purchases: readonly Purchase[], period: ReportPeriod): Purchase[] =>
  purchases.filter((purchase) => purchaseDay(purchase).length === 10 && reportInRange(purchaseDay(purchase), period));

export const purchasedQuantity = ({ items }: Purchase): number => roundQty(sumOf(items ?? [], ({ qty }) => qty));

const wantedPurchases = (data: ReportData, { supplierId }: ReportFilters): Purchase[] =>
  purchasesOf(data.purchases, data).filter((purchase) => !supplierId || sameId(purchase.supplierId, supplierId));

export const purchaseSummary = (data: ReportData, filters: ReportFilters): Table =>
  tableOf(
    [
      ["Date", purchaseDay],
      ["Purchase ID", ({ id }) => id],
      ["Invoice", ({ invoice }) => invoice ?? ""],
      ["Supplier", ({ supplier }) => supplier ?? ""],
      ["Status", ({ status }) => status ?? ""],
      ["Payment mode", ({ paymentMode }) => paymentMode ?? ""],
      ["Quantity", purchasedQuantity],
      ["Total cost", ({ totalCost }) => reportNumber(totalCost)],
    ],
    wantedPurchases(data, filters),
  );

/**
 * Groups the wanted purchases by supplier, in the order in which each supplier first turns up; the
 * name shown is that of its first purchase.
 */
export function purchaseBySupplier(data: ReportData, filters: ReportFilters): Table {
  const suppliers = new Map<string, { id: string; name: string; purchases: Purchase[] }>();
  for (const purchase of wantedPurchases(data, filters)) {
    if (purchase.status !== "Received") continue;
    // A purchase without a supplier id is grouped by the supplier's name, so it stands apart from
    // purchases that carry the id.
    const id = String(purchase.supplierId || purchase.supplier);
    const supplier = suppliers.get(id) ?? { id, name: purchase.supplier ?? "", purchases: [] };
    supplier.purchases.push(purchase);
    suppliers.set(id, supplier);
  }
  return tableOf(
    [
      ["Supplier ID", ({ id }) => id],
      ["Supplier", ({ name }) => name],
      ["Received purchases", ({ purchases }) => purchases.length],
      ["Received cost", ({ purchases }) => money(sumOf(purchases, ({ totalCost }) => totalCost))],
    ],
    suppliers.values(),
  );
}

/**
 * A line from either source. A cash entry fills `paid` or `received` by its direction and leaves
 * the other 0; an account row brings its debit and its credit.
 */
interface Payment {
  day: string;
  reference: string;
  supplier: string;
  method: string;
  paid: number;
  received: number;
}

/** What a supplier was paid by bank is entered on the account as an adjustment. Nobody pays for what a scheme has earned. */
const isEnteredByHand = (row: LedgerEntry): boolean =>
  row.type === "adjustment" && reportNumber(row.debit) > 0 && !row.externalId && !isSchemeClaim(row);

/** What suppliers were paid: through the cash book, and on their accounts alone. */
export function supplierPayments(data: ReportData, { supplierId }: ReportFilters): Table {
  const entries = data.cash.filter(({ head }) => head === SUPPLIER_PAYMENT);
  // Taken from all supplier payments in the cash book, before any filter by supplier or day. An
  // account row with the same id is thus left out even if its cash entry falls outside the
  // selection, and cannot slip in as a second payment.
  const booked = new Set(entries.map(({ id }) => String(id)));
  const rows = data.ledger.filter(
    (row) => row.party === "supplier" && (row.type === "payment" || isEnteredByHand(row)),
  );
  const names = new Map(data.suppliers.map(({ id, name }) => [String(id), name]));
  // `paidTo` builds its lookups once here, and the function it returns is then asked about each
  // entry.
  const isSuppliers = supplierId ? paidTo(data, supplierId) : () => true;

  const payments: Payment[] = [
    ...entries.filter(isSuppliers).map((entry) => ({
      day: reportDay(entry),
      reference: entry.refNo || entry.documentId || "",
      supplier: entry.party ?? "",
      method: entry.method ?? "",
      paid: entry.direction === "out" ? reportNumber(entry.amount) : 0,
      received: entry.direction === "in" ? reportNumber(entry.amount) : 0,
    })),
    ...rows
      .filter(({ id, partyId }) => !booked.has(String(id)) && (!supplierId || sameId(partyId, supplierId)))
      .map((row) => ({
        day: reportDay(row),
        reference: row.refNo ?? "",
        supplier: names.get(String(row.partyId)) ?? String(row.partyId),
        method: row.type === "payment" ? "unspecified" : "entered by hand",
        paid: reportNumber(row.debit),
        received: reportNumber(row.credit),
      })),
  ];
  // Both sources are held to the period here by the day worked out for each line.
  return tableOf(
    [
      ["Date", ({ day }) => day],
      ["Reference", ({ reference }) => reference],
      ["Supplier", ({ supplier }) => supplier],
      ["Method", ({ method }) => method],
      ["Paid", ({ paid }) => paid],
      ["Refund received", ({ received }) => received],
    ],
    payments.filter(({ day }) => reportInRange(day, data)),
  );
}

/**
 * Whether a line of the cash book is a supplier's. It has only the name of that day: the supplier can have another one
 * now, and another supplier the same. So the account or the purchase that the line belongs to says whose it is.
 */
function paidTo({ ledger, purchases, suppliers }: ReportData, supplierId: string): (entry: CashEntry) => boolean {
  // Account rows are keyed by their own id, which a cash entry shares when it was booked on the
  // account too.
  const accounts = new Map(ledger.flatMap(({ id, party, partyId }) => (party === "supplier" ? [[id, partyId]] : [])));
  const documents = new Map(purchases.map((purchase) => [String(purchase.id), purchase.supplierId]));
  // The supplier's present name, needed for entries that lead to neither an account nor a
  // purchase.
  const named = suppliers.find(({ id }) => sameId(id, supplierId))?.name;
  return ({ id, documentId, party }) => {
    // The account is asked first, then the purchase that the entry names as its document.
    const known = accounts.get(id) ?? documents.get(String(documentId));
    // The name decides only when no supplier id was found. The test for `undefined` matters:
    // without it, an entry without a party would match a supplier who is not in the list.
    return known == null ? named !== undefined && party === named : sameId(known, supplierId);
  };
}
