import { EVERY_TENDER, TENDERS } from "./tenders";

/** Display names of payment methods, by their code in lower case. */
const PAYMENT_LABELS: ReadonlyMap<string, string> = new Map([
  ["jazzcash", "JazzCash"],
  ["credit", "Credit"],
  ["split", "Split"],
  ["credit account", "Credit account"],
  ["exchange-credit", "Exchange credit"],
  ["unallocated-refund", "Refund (method not recorded)"],
  ...EVERY_TENDER.map((tender) => [TENDERS[tender].name.toLowerCase(), TENDERS[tender].name] as const),
  ...EVERY_TENDER.map((tender) => [tender, TENDERS[tender].name] as const),
]);

/** The display name of a payment method; bills without one were paid in cash. */
export function paymentLabel(method: string | null | undefined): string {
  const code = method?.trim();
  if (!code) return "Cash";
  return PAYMENT_LABELS.get(code.toLowerCase()) ?? code.charAt(0).toUpperCase() + code.slice(1);
}
