/*
 * Lists the sold lines whose goods are of the kind "Spray", one row each, with the buyer's details
 * from soldTo repeated on every row of a bill.
 */
import type { CartLine } from "../records/sale";
import type { ReadSale } from "../reports/figures/reportRecords";
import { isFullyReturned } from "../sale/saleStatus";
import type { PesticideSaleRow } from "./registerRows";
import { type BUYER, soldTo } from "./soldTo";

export const PESTICIDE_LINE = ["agri", "name", "batch", "expiry", "quantity"] as const satisfies (keyof CartLine)[];

type Sale = ReadSale<(typeof BUYER)[number], (typeof PESTICIDE_LINE)[number]>;

/** Who has bought which pesticide, in the order of the days. */
export function pesticideRegister(orders: Iterable<Sale>): PesticideSaleRow[] {
  const rows: PesticideSaleRow[] = [];
  for (const sale of orders) {
    // A partly returned bill stays in, with its quantities as sold.
    if (isFullyReturned(sale)) continue;
    for (const { agri, name, batch, expiry, quantity } of sale.items ?? []) {
      if (agri?.kind !== "Spray") continue;
      // Takes the phone out; whatever else soldTo returns is spread into the row.
      const { phone: _, ...buyer } = soldTo(sale);
      rows.push({
        ...buyer,
        product: name,
        registrationNo: agri.registrationNo ?? "",
        batch: batch ?? "",
        expiry: expiry ?? "",
        quantity,
      });
    }
  }
  // Within a day the invoice decides, compared as text.
  return rows.sort((a, b) => a.date.localeCompare(b.date) || a.invoice.localeCompare(b.invoice));
}
