import type { SaleOrder } from "../records/sale";

/** Differ whenever the same sale is saved again, or are written by the host. So does what there is of the goods. */
const PASSING = /^(?:checkoutFingerprint|time|createdAt|updatedAt|fbr.*|stock|dukaanStock|godownStock)$/s;

/** A value without what differs from one try to the next, its fields in a fixed order. */
function stable(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(stable);
  if (typeof value !== "object" || value === null) return value;
  const kept = Object.entries(value).filter(([key, field]) => field !== undefined && !PASSING.test(key));
  return Object.fromEntries(kept.sort(([a], [b]) => (a < b ? -1 : 1)).map(([key, field]) => [key, stable(field)]));
}

/** By which a sale that is saved twice is recognised as the same one. */
export async function checkoutFingerprint(order: SaleOrder): Promise<string> {
  const text = JSON.stringify(stable({ version: 2, order }));
  const hash = await crypto.subtle.digest("SHA-256", new TextEncoder().encode(text));
  return Array.from(new Uint8Array(hash), (byte) => byte.toString(16).padStart(2, "0")).join("");
}
