/*
 * Plays random price lists through the product import and checks that the result agrees with what
 * the shop was told beforehand. Both tests go through `bring`, which matches the columns, checks
 * the rows, collects the warnings, plans the import and merges the planned changes into a new
 * shop. The first test raises prices in a shop with a random history; the second brings two lists
 * whose numbers clash. Mismatches are gathered over all rounds and asserted at the end. Shops and
 * lists draw from the same dice, so an extra draw anywhere shifts what later rounds get.
 */
import { isDeepStrictEqual } from "node:util";
import { expect, test } from "vitest";
import { importProductRows } from "../../events/productImport";
import { assignColumn, SKIP } from "../../import/matchColumns";
import { matchSheet } from "../../import/modules";
import { withPackDates } from "../../import/packDates";
import { atOnce } from "../../piecewise";
import type { ProductHeader, Variant } from "../../records/product";
import { dice } from "../../testing/dice";
import { MAKERS_CODE } from "../batches";
import { variantToFill } from "../newPack";
import { plainSize } from "../sizes";
import type { SheetRow } from "./productFields";
import { checkRows } from "./readRows";
import { replacedProducts } from "./replacedProducts";
import { RandomShop, TRADES, type Trade } from "./testing/randomShop";

const throws = dice(79);
const { below, pick } = throws;

/** Sizes as one list or another writes them. */
const SPELLINGS: Readonly<Record<string, readonly string[]>> = {
  "250 ml": ["250 ML.", "250ml", "0.25 L"],
  "1 L": ["1 Ltr", "1L", "1000 ml"],
  "6/128": ["6/128"],
};

/**
 * Moves on by a millisecond for each import, so the first one happens at 10:00:00.001 and no two
 * share a moment.
 */
let clock = Date.parse("2027-01-31T10:00:00Z");

type Shop = Pick<RandomShop, "trade" | "products" | "variants">;

const sizeOf = ({ attributes }: Variant) => attributes?.pack_size ?? attributes?.spec ?? "";
/**
 * Batches of one product in one size share this key, and the size goes through `plainSize` so that
 * its spelling doesn't split them.
 */
const articleOf = (variant: Variant) => `${variant.productId} ${plainSize(sizeOf(variant))}`;

/** The shop after a list that somebody imports as it is, and what he was told before. */
function bring({ trade, products, variants }: Shop, listed: SheetRow[], { skipsCodes = false } = {}) {
  // Only the first row gives the headers, so every row of a list needs the same keys, with an
  // empty text where it has no value.
  const headers = Object.keys(listed[0] ?? {});
  const matched = matchSheet({ headers, rows: listed }, "Products", trade);
  const mapping = skipsCodes ? assignColumn(matched, "sku", SKIP) : matched;
  const { rows } = withPackDates({ name: "", headers, rows: listed, rowNumbers: [] }, mapping);
  const context = { mapping, businessTypeId: trade, products, variants };
  const { read, problems } = atOnce(checkRows(rows, context));
  const told = atOnce(replacedProducts(read, context));

  // One that was told twice of the same moment would be taken for one import.
  const now = new Date(++clock);
  // Answers the warnings as somebody would who accepts just the replacements marked as expected;
  // `flatMap` drops the empty arrays of the others.
  const replaces = new Set(told.columns.flatMap(({ field, isExpected }) => (isExpected ? field : [])));
  // The keys of `problems` are places in `rows`, and those rows are left out of the import.
  const request = { ...context, rows, leftOut: new Set(problems.keys()), replaces, userName: "", now };
  const { changes, answer } = importProductRows.plan(request, { products, variants } as never, now);
  // A newer row takes the place of the one with its id, and rows with new ids go to the end.
  const after = <Row extends { id: number }>(before: readonly Row[], newer: readonly Row[] = []) => [
    ...new Map([...before, ...newer].map((row) => [row.id, row])).values(),
  ];
  return {
    read,
    problems,
    told,
    answer,
    shop: {
      trade,
      products: after(products, changes?.pos_products?.upsert as ProductHeader[]),
      variants: after(variants, changes?.pos_variants?.upsert as Variant[]),
    },
  };
}

const live = ({ variants }: Shop) => variants.filter(({ deletedAt }) => !deletedAt);

/** One row for each of some articles, with its maker's barcode or without, and with what tells its batches apart or not. */
function priceRise(shop: Shop) {
  const [hasCodes, hasBatches] = [below(2) > 0, below(2) > 0];
  const articles = [...new Set(live(shop).map(articleOf))].filter(() => below(4) > 0);
  const columns = Object.entries(TRADES[shop.trade]);
  const rows = articles.map((article, place) => {
    const packs = live(shop).filter((variant) => articleOf(variant) === article);
    const { productId, attributes } = pick(packs);
    // Relies on the products of a random shop standing in the order of their ids, counted from 1.
    const header = shop.products[productId - 1];
    // The product's own code comes first, then the barcode of each pack before its SKU; the first
    // that looks like a maker's is written.
    const codes = [header?.attributes?.gtin, ...packs.flatMap(({ sku, barcode }) => [barcode, sku])];
    const options = columns.flatMap(([key, column]) => {
      const value = attributes?.[key] ?? "";
      // The size is written even in lists without batches, in any of its spellings: "1 L" can come
      // as "1000 ml".
      if (/size|spec/.test(key)) return [[column, pick(SPELLINGS[value] ?? [value])]];
      return hasBatches ? [[column, value]] : [];
    });
    // Without a maker's code the cell stays empty instead of missing, which keeps the column in
    // the headers.
    const code = hasCodes && { Barcode: codes.find((each) => MAKERS_CODE.test(each ?? "")) ?? "" };
    return {
      Name: header?.name,
      ...code,
      ...Object.fromEntries(options),
      "Sale Price": `${1000 + place}`,
    };
  });
  return { articles, rows, hasBatches };
}

test("a wholesaler's new prices get to the goods that come in now, and of all others the shop is told", () => {
  const wrong: unknown[] = [];
  let refused = 0;
  for (let round = 0; round < 600; round += 1) {
    const random = new RandomShop(pick(Object.keys(TRADES) as Trade[]), throws);
    random.work();
    const { articles, rows, hasBatches } = priceRise(random);
    // Each phone is one by itself.
    const namesPacks = hasBatches || random.trade === "electronics";
    const { shop, problems, told, answer } = bring(random, rows);
    refused += problems.size;

    const old = new Map(random.variants.map(({ id, price }) => [id, price]));
    const stale: string[] = [];
    let kept = 0;
    // Article, row and price share one place: the third article is row 2 and costs 1002, so a
    // price shows which row it came from.
    for (const [place, article] of articles.entries()) {
      const packs = live(shop).filter((variant) => articleOf(variant) === article);
      const isNew = ({ price }: Variant) => price === 1000 + place;
      if (problems.has(place)) continue;
      kept += packs.filter((pack) => !isNew(pack)).length;
      // Where the row names no batch, the pack that `variantToFill` picks must be among those with
      // the new price.
      if (!namesPacks && !packs.some((pack) => pack === variantToFill(packs) && isNew(pack))) stale.push(article);
    }
    // A variant that the import added has no old price and would count here too.
    const priced = shop.variants.filter(({ id, price }) => old.get(id) !== price);
    // The whole answer is compared, so a count in it that `expected` lacks fails the round as
    // well.
    const found = {
      products: shop.products.length,
      ...answer,
      stale,
      kept,
      rows: told.count,
      priced: new Set(priced.map(articleOf)).size,
    };
    const expected = {
      products: random.products.length,
      // A price for a model is one for each of its phones.
      ...{ added: 0, updated: priced.length },
      stale: [],
      kept: told.keptBatches + told.keptUnits,
      rows: articles.length - problems.size,
      priced: told.columns.find(({ field }) => field === "price")?.count ?? 0,
    };
    // Keeps the list and the shop's goods, as the round can't be told from the numbers alone.
    if (!isDeepStrictEqual(found, expected)) wrong.push({ rows, found, expected, variants: live(random) });
  }
  expect(wrong.slice(0, 2)).toEqual([]);
  // Of phones without their numbers, the list can mean any.
  expect(refused).toBeLessThan(50);
});

const GOODS = ["Tea", "Sugar 1 KG", "Rice", "Soap", "Comb", "Mug", "Mop", "Salt 800 gm", "Matches", "Candles"];

/** Some goods in any order, numbered from 101 on. */
function numberedList(price: string): SheetRow[] {
  const left = GOODS.filter(() => below(3) > 0);
  const rows: SheetRow[] = [];
  while (left.length > 0) {
    const [name] = left.splice(below(left.length), 1);
    // Numbers follow the order of drawing, so 101 can be Tea in one list and Soap in the next.
    rows.push({ Code: `${101 + rows.length}`, Name: name, "Sale Price": price });
  }
  return rows;
}

test("of a second wholesaler's list, numbered as the first one's, what goes wrong is counted, and without the numbers nothing does", () => {
  const wrong: unknown[] = [];
  let [out, twice] = [0, 0];
  for (let round = 0; round < 300; round += 1) {
    const { shop } = bring({ trade: "grocery", products: [], variants: [] }, numberedList("50"));
    const rows = numberedList("60");
    const goods = ({ products, variants }: Shop, { Name }: SheetRow) =>
      variants.filter(({ productId }) => products.some(({ id, name }) => id === productId && name === Name));

    const numbered = bring(shop, rows);
    // Right means exactly one variant of that name, at 60: an untouched one still costs 50, and a
    // second one is a duplicate.
    const isRight = (row: SheetRow) => {
      const [only, another] = goods(numbered.shop, row);
      return only?.price === 60 && !another;
    };
    const told = numbered.told.otherNames.length + numbered.read.filter(({ isNamesake }) => isNamesake).length;
    out += numbered.told.otherNames.length;
    twice += told - numbered.told.otherNames.length;
    // Compares how many rows went wrong with how many warnings there were, not which rows they
    // were.
    if (rows.filter((row) => !isRight(row)).length !== told) wrong.push({ rows, told, shop });

    // Starts again from the shop after the first list, not from the one that the numbered import
    // made.
    const unnumbered = bring(shop, rows, { skipsCodes: true });
    const prices = rows.map((row) => goods(unnumbered.shop, row).map(({ price }) => price));
    // One variant at 60 reads "60"; none reads "" and two read "60,60", so both fail.
    if (prices.some((each) => String(each) !== "60")) wrong.push({ rows, prices, shop });
  }
  expect(wrong.slice(0, 2)).toEqual([]);
  // Both kinds of warning have to occur at least once, or the equal counts above would prove
  // nothing about them.
  expect(Math.min(out, twice)).toBeGreaterThan(0);
});
