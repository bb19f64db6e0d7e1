import { daysToExpiry } from "../../shared/day/expiry";

interface StockedGoods {
  agri?: { kind: string };
  expiry?: string;
  stock: number;
  deletedAt?: string | null;
}

/** How many batches of farm goods in stock expire within so many days, and have to go back to their company before. */
export function agriReturnWindow(goods: readonly StockedGoods[], days: number, today: string) {
  if (!(days > 0)) return { count: 0, days: 0 };
  const due = goods.filter(({ agri, expiry, stock, deletedAt }) => {
    const left = agri?.kind && stock > 0 && !deletedAt ? daysToExpiry(expiry, today) : null;
    return left !== null && left >= 0 && left <= days;
  });
  return { count: due.length, days };
}
