/** The details that every batch of the same goods has of its own. */
const OF_A_BATCH = ["batch_no", "expiry_date", "mfg_date", "germination_pct"];

/** What is said of a pack, and can be said anew of the same one. */
const SAID_OF_IT = ["wholesale_price", "udhaar_price", "warranty_months", "carton_qty"];

const NOT_COMPARED: ReadonlySet<string> = new Set([...OF_A_BATCH, ...SAID_OF_IT]);

type Attributes = Readonly<Record<string, string>>;

/** Whether two variants of a product, by their attributes, differ by their batch at most: another pack size is other goods. */
export function isSamePack(a: Attributes = {}, b: Attributes = {}): boolean {
  const names = new Set([...Object.keys(a), ...Object.keys(b)]);
  return [...names].every((name) => NOT_COMPARED.has(name) || (a[name] || "") === (b[name] || ""));
}
