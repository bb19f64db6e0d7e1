/*
 * Finds cart lines priced above their notified price, words them as a message, and later turns the
 * overrides kept on sales into report rows. The two halves meet in the sale's `notifiedOverride`,
 * whose lines carry a name, a price and the notified price. Nothing is stored here: each function
 * works from its arguments alone.
 */
import { grouped } from "../../shared/money/grouped";
import { money, wholePaisa } from "../../shared/money/money";
import type { CartLine, SaleOrder } from "../../shared/records/sale";

type PricedLine = Pick<CartLine, "cartId" | "name" | "price" | "agri">;

/** A line that is sold above the highest price that the government allows. */
export interface AboveNotifiedLine {
  cartId: string;
  name: string;
  price: number;
  notified: number;
}

export function aboveNotifiedPrice(lines: readonly PricedLine[]): AboveNotifiedLine[] {
  return lines.flatMap(({ cartId, name, price, agri }) => {
    const notified = agri?.notifiedPrice;
    // A missing or zero notified price means no limit. Both sides are compared in whole paisa, so
    // a stray fraction from floating point does not count as above, and an equal price passes.
    return notified && wholePaisa(price) > wholePaisa(notified) ? [{ cartId, name, price, notified }] : [];
  });
}

export function notifiedMessage(lines: readonly AboveNotifiedLine[]): string {
  return lines
    .map(({ name, price, notified }) => `${name}: Rs.${grouped(price)} (notified Rs.${grouped(notified)})`)
    .join(", ");
}

/** One line that was sold above its notified price. */
export interface NotifiedSaleRow {
  invoiceId: string;
  time: SaleOrder["time"] | Date;
  by: string;
  customer?: string;
  name: string;
  price: number;
  notified: number;
  quantity: number;
  /** Rupees charged above the notified price. */
  excess: number;
}

type NotifiedSale = Pick<SaleOrder, "id" | "customerName" | "notifiedOverride" | "items"> & {
  time: SaleOrder["time"] | Date;
};

export function notifiedSaleRows(orders: readonly NotifiedSale[]): NotifiedSaleRow[] {
  // An order without an override gives no rows; one with several lines gives a row for each.
  return orders.flatMap(({ id, time, customerName, notifiedOverride, items }) =>
    (notifiedOverride?.lines ?? []).map(({ name, price, notified, quantity: recorded }) => {
      // A recorded quantity wins. Without one, the first item with the same name and price
      // supplies it, and failing that the row counts as 1.
      const quantity = recorded ?? items.find((item) => item.name === name && item.price === price)?.quantity ?? 1;
      // Sold at 4,500 against 4,300 notified, 3 pieces give (4,500 − 4,300) × 3 = 600.
      const excess = money((price - notified) * quantity);
      const by = notifiedOverride?.by ?? "";
      return { invoiceId: id, time, by, customer: customerName, name, price, notified, quantity, excess };
    }),
  );
}
