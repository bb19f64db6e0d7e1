/*
 * Plays random shops against the import: a shop works, a list of its goods is written, the shop
 * works on, and checkRows reads the list against what is there by then. A separate account of what
 * a person could take each row for judges the outcome. Delivery lists are held to less: what is
 * read of them must reach the right product. Shops and lists draw from the same throws, so the
 * order of the draws is part of each round.
 */
import { expect, test } from "vitest";
import { expiryDate } from "../../day/expiry";
import { matchSheet } from "../../import/modules";
import { withPackDates } from "../../import/packDates";
import { atOnce } from "../../piecewise";
import type { ProductHeader, Variant } from "../../records/product";
import { dice } from "../../testing/dice";
import { lastToExpire, MAKERS_CODE } from "../batches";
import { catalogueItem } from "../catalogueItem";
import { OF_BATCH } from "../itemFields";
import { itemTitle } from "../itemTitle";
import { checkRows } from "./readRows";
import { printed, RandomShop, TRADES, type Trade } from "./testing/randomShop";

const throws = dice(73);
const { below, pick } = throws;

/** A list of what the shop has, as somebody may write it: not of everything, and not with all that is known. */
function randomList({ trade, products, live }: RandomShop) {
  // With "none" the list has no Barcode column; "of boxes" puts the product's gtin there, and
  // falls back to the pack's own code where there is none.
  const codes = pick(["none", "own", "of boxes"]);
  // Where each pack has its line, the name can say it all: "Surf Excel (1 L · Exp 06/2028)".
  const isTitled = codes === "none" && below(4) === 0;
  const columns = Object.entries(TRADES[trade]).filter(() => !isTitled && below(4) > 0);
  // Other programs write the first of the month: only beside a number it is clear what that means.
  const isNumbered = trade === "pharmacy" && columns.some(([key]) => key === "batch_no");
  // Only below(5) can give 4, so that way of printing a day comes up in numbered lists alone.
  const way = below(isNumbered ? 5 : 4);

  // Holds because product ids count from 1 in the order of the array: id 3 is at place 2.
  const productOf = ({ productId }: Variant) => products[productId - 1] as ProductHeader;
  const nameOf = (variant: Variant) =>
    isTitled ? itemTitle(catalogueItem(productOf(variant), variant, { packName: "" })) : productOf(variant).name;
  const boxOf = (variant: Variant) => (codes === "of boxes" && productOf(variant).attributes?.gtin) || "";
  const rowOf = (variant: Variant) => {
    const options = columns.map(([key, column]) => {
      const value = variant.attributes?.[key] ?? "";
      return [column, key === "expiry_date" ? printed(value, way) : value];
    });
    const code = codes !== "none" && { Barcode: boxOf(variant) || variant.barcode || variant.sku };
    // The rate is 1000 plus the id, so no two packs of a list share a price.
    return { Name: nameOf(variant), ...code, ...Object.fromEntries(options), Rate: `${1000 + variant.id}` };
  };
  const written = live.filter(() => below(5) > 0);
  return {
    written,
    rows: written.map(rowOf),
    namesBatch: ({ attributes }: Variant) => columns.some(([key]) => OF_BATCH.includes(key) && attributes?.[key]),
    hasOwnCode: (variant: Variant) => codes !== "none" && !boxOf(variant),
    /** What a person reads there of a pack. Beside its number, the day says no more. */
    told(variant: Variant): string {
      // The day is taken out of the others and counts only without a batch number: two packs with
      // one number and different days read alike.
      const { expiry_date, ...others } = Object.fromEntries(columns.map(([key]) => [key, variant.attributes?.[key]]));
      return JSON.stringify([nameOf(variant), others, others.batch_no ? "" : expiryDate(expiry_date)]);
    },
  };
}

/** The batches whose packs have the maker's barcode of this one. */
const sharingCode = (source: Variant, live: Variant[]) =>
  live.filter(
    ({ id, productId, attributes, sku }) =>
      id === source.id ||
      (productId === source.productId &&
        attributes?.pack_size === source.attributes?.pack_size &&
        !attributes?.serial_imei &&
        !MAKERS_CODE.test(sku)),
  );

/** What a person would take the row of a pack for: any of these. */
function possible(
  source: Variant,
  { written, told, hasOwnCode, namesBatch }: ReturnType<typeof randomList>,
  live: Variant[],
) {
  const isAlike = (variant: Variant) => told(variant) === told(source);
  const alike = live.filter(isAlike);
  const prices = ({ id }: Variant) => `prices of ${id}`;
  // What is gone looks like what is there only as far as the list tells.
  if (source.deletedAt) return ["deleted", "refused", ...alike.flatMap((each) => [`${each.id}`, prices(each)])];
  if (hasOwnCode(source)) {
    // A row with the pack's own code means that pack, unless it is a maker's code and the list
    // names no batch: then all batches that share the code come into question.
    const batches =
      MAKERS_CODE.test(source.barcode || source.sku) && !namesBatch(source) ? sharingCode(source, live) : [];
    const newest = lastToExpire(batches.map((variant) => ({ variant, expiry: variant.attributes?.expiry_date })));
    // Where no other batch has its row, the price is for the goods that come in now.
    const isAlone = newest && written.filter((each) => batches.includes(each)).length < 2;
    // With fewer than two rows for these batches, the price goes to the last to expire. If that is
    // the source itself, or no code is shared, the row means the source.
    return [isAlone && newest.variant !== source ? prices(newest.variant) : `${source.id}`];
  }
  // From here on the pack has no code of its own to go by: two written rows that read alike can't
  // be told apart, and where one live pack fits, it is meant.
  if (written.filter(isAlike).length > 1) return ["refused"];
  if (alike.length === 1) return [`${source.id}`];
  // Phones without stock drop out, except the one with the highest id: of 4, 6 and 9 with stock
  // only in 4, this leaves 4 and 9.
  const phones = alike.filter(({ id, stock }) => stock > 0 || id === Math.max(...alike.map((each) => each.id)));
  const isSame = (key: "productId" | "price") => new Set(phones.map((each) => each[key])).size === 1;
  const isOneModel = new Set(alike.map(({ attributes }) => attributes?.spec ?? "")).size === 1 && isSame("productId");
  if (source.attributes?.serial_imei && isOneModel && isSame("price")) return phones.map(({ id }) => `${id}`);
  // Packs without a size count by their serial number, so two phones are two items and get
  // refused, while batches of one size leave a single entry.
  const items = new Set(alike.map(({ attributes }) => attributes?.pack_size ?? attributes?.serial_imei));
  const last = lastToExpire(alike.map((variant) => ({ variant, expiry: variant.attributes?.expiry_date })));
  return [last && items.size === 1 ? prices(last.variant) : "refused"];
}

test("lists that random shops have written of their own goods mean just these, as far as anybody can tell", () => {
  const wrong: unknown[] = [];
  const met = new Set<string>();
  for (let round = 0; round < 1500; round += 1) {
    const shop = new RandomShop(pick(Object.keys(TRADES) as Trade[]), throws);
    shop.work();
    const list = randomList(shop);
    // The shop goes on after the list is written, so a row can name a pack that has been deleted
    // since. What the rows are read against is taken only after this.
    shop.work();

    const { trade, products, variants, live } = shop;
    const { rows } = list;
    const headers = Object.keys(rows[0] ?? {});
    const mapping = matchSheet({ headers, rows }, "Products", trade);
    const sheet = withPackDates({ name: "", headers, rows, rowNumbers: [] }, mapping);
    const { read, problems } = atOnce(checkRows(sheet.rows, { mapping, businessTypeId: trade, products, variants }));
    for (const [place, { id }] of list.written.entries()) {
      const source = variants.find((variant) => variant.id === id) as Variant;
      const { saved, isDeleted, isOtherBatch } = read.find((row) => row.place === place) ?? {};
      // The answers of possible never include "new", so a row that is read as new goods is always
      // wrong here.
      const known = saved ? `${isOtherBatch ? "prices of " : ""}${saved.id}` : isDeleted ? "deleted" : "new";
      const meaning = problems.has(place) ? "refused" : known;
      met.add(meaning.replace(/\d+/, "saved"));
      const expected = possible(source, list, live);
      if (expected.includes(meaning)) continue;
      const shown = variants.filter(({ productId }) => productId === source.productId);
      wrong.push({ trade, row: rows[place], meaning, issue: problems.get(place), expected, shown });
    }
  }
  expect(wrong.slice(0, 3)).toEqual([]);
  // Shows that the rounds have met each kind of answer; without it, shops that never deleted
  // anything would pass unnoticed.
  expect([...met].sort()).toEqual(["deleted", "prices of saved", "refused", "saved"]);
});

test("what a delivery's list brings of the shop's goods comes to them, whatever it names besides", () => {
  const wrong: unknown[] = [];
  for (let round = 0; round < 600; round += 1) {
    const shop = new RandomShop(pick(Object.keys(TRADES) as Trade[]), throws);
    shop.work();
    const { trade, products, variants, live } = shop;
    const way = below(4);
    const delivered = live.filter(() => below(2) > 0);
    const rows = delivered.map((like) => {
      const attributes = { ...like.attributes, ...shop.newBatch(like.productId) };
      const options = Object.entries(TRADES[trade]).map(([key, column]) => {
        const value = attributes[key] ?? "";
        return [column, key === "expiry_date" ? printed(value, way) : value];
      });
      return { Name: products[like.productId - 1]?.name, ...Object.fromEntries(options), Qty: "5" };
    });
    const headers = Object.keys(rows[0] ?? {});
    const mapping = matchSheet({ headers, rows }, "Products", trade);
    const sheet = withPackDates({ name: "", headers, rows, rowNumbers: [] }, mapping);
    const { read } = atOnce(checkRows(sheet.rows, { mapping, businessTypeId: trade, products, variants }));
    for (const { place, saved, group } of read) {
      // A new batch has no saved variant, but its group carries the product that it joins. Refused
      // rows are not in read and so not judged here.
      const productId = saved?.productId ?? group.productId;
      if (productId !== delivered[place]?.productId) wrong.push({ trade, row: rows[place], productId, live });
    }
  }
  expect(wrong.slice(0, 3)).toEqual([]);
});
