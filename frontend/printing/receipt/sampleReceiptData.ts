/*
 * Makes up a complete sale receipt without touching any stored sale. The wanted number of lines is
 * brought into range, the lines are built from the trade's samples, and the sums are worked out
 * from those lines, so the receipt adds up at any length.
 */
import { generateProductBarcode, UsedCodes } from "../../../shared/catalogue/productCodes";
import type { ReceiptData, ReceiptLine, ReceiptShop } from "./receiptData";
import { SAMPLE_LINES, SAMPLE_PRODUCT_NAMES, type SampleBusiness } from "./sampleProducts";

const USUAL_LINES = 3;
const MOST_LINES = 50;
const FIRST_CODE = 1001;
const BILL_DISCOUNT = 200;
const TAX_PERCENT = 5;
/** Their codes tell size and colour. */
const SIZED = ["garments", "footwear", "cosmetics"];

/** A made-up sale, for looking at designs and trying printers. `business` is a trade's key. */
export function sampleReceiptData(
  shop: ReceiptShop,
  footer: string,
  number = "INV-1001",
  itemCount: unknown = USUAL_LINES,
  business = "garments",
  now = new Date(),
): ReceiptData {
  const lines = sampleLines(lineCount(itemCount), business);
  const subtotal = lines.reduce((sum, { total }) => sum + total, 0);
  // Tax is on what is left after the discount. The three garment lines come to 8050, so 5 % of
  // 7850 is 392.5, rounded to 393, and the total is 8243.
  const tax = Math.round(((subtotal - BILL_DISCOUNT) * TAX_PERCENT) / 100);
  return {
    kind: "sale",
    shop,
    number,
    time: now,
    cashier: "Ali",
    lines,
    subtotal,
    discount: BILL_DISCOUNT,
    tax,
    taxPercent: TAX_PERCENT,
    total: subtotal - BILL_DISCOUNT + tax,
    payment: "Cash",
    saved: lines.reduce((sum, { discount, qty }) => sum + discount * qty, BILL_DISCOUNT),
    footer,
  };
}

function lineCount(asked: unknown): number {
  if (typeof asked !== "number" || !Number.isFinite(asked)) return USUAL_LINES;
  // 0 becomes 1, 2.6 becomes 3 and 80 becomes 50.
  return Math.min(MOST_LINES, Math.max(1, Math.round(asked)));
}

function sampleLines(count: number, business: string): ReceiptLine[] {
  // Only own keys count, so an unknown trade, or a word like "toString", falls back to garments.
  const trade = Object.hasOwn(SAMPLE_LINES, business) ? (business as SampleBusiness) : "garments";
  const samples = SAMPLE_LINES[trade];
  const names = SAMPLE_PRODUCT_NAMES[trade];
  const used = new UsedCodes();
  return Array.from({ length: count }, (_, index) => {
    const sample = samples[index % samples.length] as ReceiptLine;
    // Garments have 3 lines and 17 names, so the 21st line is Denim Jeans again, as the 4th was.
    const name = index < samples.length ? sample.name : (names[(index - samples.length) % names.length] ?? sample.name);
    const [size, color] = SIZED.includes(business) ? (sample.size?.split(" / ") ?? []) : [];
    // The sample's own code is replaced. All lines share `used`, and their base numbers count up
    // from 1001.
    return { ...sample, name, sku: generateProductBarcode({ size, color }, used, String(FIRST_CODE + index)) };
  });
}
