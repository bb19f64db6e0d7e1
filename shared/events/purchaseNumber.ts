import type { Purchase } from "../records/purchase";

const RUNNING = /^(?:PUR-)?(\d+)$/;

/** The number of a purchase as people read it: "PUR-0009" is 9. */
export function purchaseNumber(invoice: string): string {
  const digits = RUNNING.exec(invoice)?.[1];
  return digits ? digits.replace(/^0+(?=\d)/, "") : invoice;
}

export const isRunningNumber = (invoice: string): boolean => RUNNING.test(invoice);

/** The number after the highest that was ever given or stands on a purchase. */
export function nextPurchaseNumber(purchases: readonly Pick<Purchase, "invoice">[], counter: unknown): number {
  const given = typeof counter === "number" && Number.isSafeInteger(counter) && counter >= 0 ? counter : 0;
  const stored = purchases.map(({ invoice }) => Number(RUNNING.exec(invoice)?.[1] ?? 0));
  return stored.reduce((a, b) => Math.max(a, b), given) + 1;
}
