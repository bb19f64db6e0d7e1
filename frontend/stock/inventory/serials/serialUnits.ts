import type { CartLine } from "../../../../shared/records/sale";
import type { WarrantyClaim } from "../../../../shared/records/stock";
import type { CatalogueItem } from "../../../catalogue";
import type { TimedReturn, TimedSale } from "../../../core/providers/orders";

/** The bill that a unit was last sold with. */
export interface UnitSale {
  order: TimedSale;
  line: CartLine;
}

/** A single item that has a serial number or an IMEI, with what became of it. */
export interface SerialUnit {
  item: CatalogueItem;
  serial: string;
  /** "Out": gone without a bill. */
  status: "In stock" | "Returned" | "Sold" | "Out";
  sale: UnitSale | undefined;
  claims: readonly WarrantyClaim[];
}

/** The newest bill of each variant, from bills of which the newest come first. */
export function latestSales(orders: readonly TimedSale[]): ReadonlyMap<number, UnitSale> {
  const sales = new Map<number, UnitSale>();
  for (const order of orders.toReversed()) {
    for (const line of order.items) if (line.productId) sales.set(line.productId, { order, line });
  }
  return sales;
}

/** The lines of bills that came back; `lineKey` names them. */
export function returnedLines(returns: readonly TimedReturn[]): ReadonlySet<string> {
  return new Set(
    returns.flatMap(({ originalOrderId, items }) => items.map(({ cartId }) => lineKey(originalOrderId, cartId))),
  );
}

const lineKey = (orderId: string | null | undefined, cartId: string | null | undefined) => `${orderId}|${cartId}`;

interface History {
  sales: ReadonlyMap<number, UnitSale>;
  returned: ReadonlySet<string>;
  claims: readonly WarrantyClaim[];
}

export function serialUnits(items: readonly CatalogueItem[], { sales, returned, claims }: History): SerialUnit[] {
  const claimsOf = new Map<string, WarrantyClaim[]>();
  for (const claim of claims) claimsOf.set(claim.serial, [...(claimsOf.get(claim.serial) ?? []), claim]);
  return items.flatMap((item): SerialUnit[] => {
    const { serial, stock } = item;
    if (!serial) return [];
    const sale = sales.get(item.id);
    const isReturned = sale !== undefined && returned.has(lineKey(sale.order.id, sale.line.cartId));
    const inShop = isReturned ? "Returned" : "In stock";
    const gone = sale ? "Sold" : "Out";
    return [
      {
        item,
        serial,
        sale,
        status: stock > 0 ? inShop : gone,
        claims: claimsOf.get(serial) ?? [],
      },
    ];
  });
}
