import type { Purchase } from "../records/purchase";

const RUNNING = /^(?:PUR-)?(\d+)$/;

/** The number of a purchase as people read it: "PUR-0009" is 9. */
export function purchaseNumber(invoice: string): string {
  const digits = RUNNING.exec(invoice)?.[1];
  return digits ? digits.replace(/^0+(?=\d)/, "") : invoice;
}

export const isRunningNumber = (invoice: string): boolean => RUNNING.test(invoice);

/** 0 for a number that another program has given. */
export const runningNumber = ({ invoice }: Pick<Purchase, "invoice">): number =>
  Number(RUNNING.exec(invoice)?.[1] ?? 0);

/** The highest running number among purchases; 0 without one. */
export const lastPurchaseNumber = (purchases: readonly Pick<Purchase, "invoice">[]): number =>
  purchases.reduce((highest, purchase) => Math.max(highest, runningNumber(purchase)), 0);

/** The number after the highest that was ever given or stands on a purchase. */
export function nextPurchaseNumber(last: number, counter: unknown): number {
  const given = typeof counter === "number" && Number.isSafeInteger(counter) && counter >= 0 ? counter : 0;
  return Math.max(last, given) + 1;
}
