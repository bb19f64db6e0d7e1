import { type ColumnMapping, columnFor } from "../../import/matchColumns";
import { readNumber } from "../../import/numberText";
import { howMany } from "../../money/grouped";
import { rupees } from "../../money/rupees";
import { barcodeKey } from "../barcodes";
import { MAKERS_CODE } from "../batches";
import { getBusinessType } from "../businessTypes";
import { itemFields } from "../itemFields";
import type { ReadRow } from "./readRows";
import { isLeap, type OtherName } from "./replacedProducts";

/** What to know of new goods that come in without a selling price. A list without a column of them is told so anyway. */
export function unpricedGoods(rows: readonly ReadRow[], mapping: ColumnMapping): string[] {
  if (columnFor(mapping, "price") === undefined) return [];
  const unpriced = rows.filter(({ saved, like, fields }) => !saved && !like && !(readNumber(fields.price) > 0));
  const [first] = unpriced;
  if (!first) return [];
  return [
    `${howMany(unpriced.length, "new product")} would come in without a sale price, such as "${first.fields.name}", and can't be sold until ${unpriced.length === 1 ? "it has" : "they have"} one.`,
  ];
}

/** What to know of new batches whose price is far from that of the shop's: a distributor's list has that of whole packs. */
export function leapingBatches(rows: readonly ReadRow[]): string[] {
  const leaps = rows.flatMap(({ saved, like, fields }) => {
    const [from, to] = [like?.price ?? 0, readNumber(fields.price)];
    return !saved && from > 0 && to > 0 && isLeap({ from, to }) ? [{ name: fields.name, from, to }] : [];
  });
  const [first] = leaps;
  if (!first) return [];
  return [
    `${howMany(leaps.length, "new batch", "new batches")} would sell for five times what the shop's do, or a fifth, such as "${first.name}" for ${rupees(first.to)} instead of ${rupees(first.from)}. Check whether the file has the price of a whole pack.`,
  ];
}

const SKIP_NUMBERS = "Skip under Barcode";

/** Where the barcodes of a list go, so that its goods are known by their names. */
function barcodePlace(businessTypeId: string | null): string {
  const ofBox = getBusinessType(businessTypeId).productAttributes.find(({ key }) => key === "gtin");
  return ofBox ? `their barcodes under "${ofBox.label}"` : SKIP_NUMBERS;
}

/**
 * What to know of new goods that the shop may have already under other codes, and the way on then: one for the barcodes of
 * makers, and one for the numbers that somebody has given them.
 */
export function namesakes(rows: readonly ReadRow[], businessTypeId: string | null): string[] {
  const alike = rows.filter(({ isNamesake }) => isNamesake);
  const hasBarcode = ({ fields }: ReadRow) => MAKERS_CODE.test(barcodeKey(fields.sku));
  const numbered = alike.filter((row) => !hasBarcode(row));
  return [
    ...calledAlike(alike.filter(hasBarcode), barcodePlace(businessTypeId)),
    ...calledAlike(numbered, SKIP_NUMBERS),
  ];
}

function calledAlike(rows: readonly ReadRow[], choice: string): string[] {
  const [first] = rows;
  if (!first) return [];
  const are = rows.length === 1 ? "is called like one" : "are called like ones";
  return [
    `${howMany(rows.length, "new product")} ${are} that the shop has under another code, such as "${first.fields.name}". If they are the same, they would come in a second time: go back to mapping and choose ${choice}.`,
  ];
}

/**
 * What to know of goods that stay out, since the shop has others with their codes, and the way on then: two wholesalers can
 * both number theirs from 101 on.
 */
export function otherArticles(others: readonly OtherName[]): string[] {
  const [first] = others;
  if (!first) return [];
  const isOne = others.length === 1;
  return [
    `${howMany(others.length, "row")} would stay out: barcode ${first.code}${isOne ? "" : ", for one,"} is "${first.inFile}" in the file and "${first.inShop}" in the shop. If the file numbers its goods in its own way, go back to mapping and choose ${SKIP_NUMBERS}, and they come in.`,
  ];
}

/** What to know of new goods that a cashier couldn't tell from each other. */
export function alikeGoods(rows: readonly ReadRow[]): string[] {
  const byLook = new Map<string, { name: string; count: number }>();
  for (const { saved, fields, attributes } of rows) {
    if (saved || fields.sku) continue;
    const { name = "", brand, category } = fields;
    const { size, color } = attributes.variant;
    const { variantLabel } = itemFields({ attributes: {} }, { attributes: attributes.variant }, "");
    const look = JSON.stringify([name, brand, category, size, color, variantLabel, attributes.product]).toLowerCase();
    const found = byLook.get(look) ?? { name, count: 0 };
    byLook.set(look, found);
    found.count += 1;
  }
  const alike = [...byLook.values()].filter(({ count }) => count > 1).sort((one, other) => other.count - one.count);
  const [most] = alike;
  if (!most) return [];
  const others = alike.length > 1 ? ` So it is with ${howMany(alike.length - 1, "other name")}.` : "";
  return [
    `${most.count} new products are called "${most.name}", and nothing tells them apart, not even a barcode.${others} Go back to mapping and choose the column that does, such as their size. Otherwise they come in as they are.`,
  ];
}
