/*
 * Runs product searches over small sets of goods and compares the ids or positions found,
 * including their order. The first table covers single boxes and combinations of them. The other
 * tests cover words from attributes, and codes that stand for more goods than the one that stores
 * them.
 */
import { expect, test } from "vitest";
import type { CatalogueItem } from "../../../shared/catalogue/catalogueItem";
import type { Variant } from "../../../shared/records/product";
import { item as goods } from "../testing/goods";
import { type ProductSearch, productSearcher } from "./productSearch";

const item = (id: number, name: string, price: number, more: Partial<CatalogueItem> = {}) =>
  ({ id, name, price, sku: `S-${id}`, barcode: `89640${id}`, unit: "Piece", ...more }) as CatalogueItem;
/**
 * The word "shirt" stands at a different place in each: inside a hyphenated word, later in the
 * name, as the whole name, inside a word, or only in a barcode. That lets the table below check
 * the ranking too.
 */
const items = [
  item(1, "Red T-Shirt", 2),
  item(2, "Shirt Red Cotton", 250, { unit: "Kg" }),
  item(3, "Shirt", 200, { serial: "356938035643809" }),
  item(4, "Undershirt", 300, { gtin: "shirt-box" }),
  item(5, "Belt", 2.5, { barcode: "SHIRT-5" }),
];
/**
 * Only item 3 has a variant, so a search by size or pack can find no other.
 */
const variants = [{ id: 3, attributes: { size: "XL", pack_size: "500g" } }] as unknown as Variant[];

// Price "2" finds 2, 250, 200 and 2.5, whose digits begin with it, but not 300; "=250" wants the
// exact amount. Boxes narrow each other: "cotton" finds item 2, but not together with the unit
// "piece", as it is sold by Kg.
test.each<[ProductSearch, number[]]>([
  [{ query: " shirt " }, [3, 2, 4, 5]],
  [{ query: "red shirt" }, [2]],
  [{ query: "*shirt" }, [3, 2, 1, 4, 5]],
  [{ query: "=SHIRT" }, [3]],
  [{ query: "896402" }, [2]],
  [{ query: "356938035643809" }, [3]],
  [{ query: "cotton" }, [2]],
  [{ query: "=cotton" }, []],
  [{ query: "cotton", unit: "piece" }, []],
  [{ price: "2" }, [1, 2, 3, 5]],
  [{ price: "=250" }, [2]],
  [{ price: "200-300", query: "shirt" }, [3, 2, 4]],
  [{ size: "x", pack_size: "*g" }, [3]],
  [{ unit: "kg", size: " " }, [2]],
  [{}, [1, 2, 3, 4, 5]],
])("the search %j finds %j", (search, found) => {
  expect(
    productSearcher(items, variants)
      .find(search)
      .map(({ id }) => id),
  ).toEqual(found);
});

test("size, colour and pack are words of an article, also where they stand in its name", () => {
  const chino = (name: string, size: string, color: string, pack_size = "") =>
    goods({ name, sku: name, attributes: { size, color, pack_size } });
  const rack = [
    chino("Men Chino", "32", "Black"),
    chino("Men Chino", "34", "No Color"),
    chino("Kurta (32 / Blue)", "", ""),
    chino("Vest Black", "", ""),
  ];
  const find = (query: string) => productSearcher(rack, []).find({ query });
  // "black" finds the first chino by its colour and the vest by its name. "chino no" finds
  // nothing, so "No Color" must not count as a word of the second one.
  expect(
    ["chino 32", "black", "chino no", "kurta 32"].map((query) => find(query).map((each) => rack.indexOf(each))),
  ).toEqual([[0], [0, 3], [], [2]]);
});

test("the barcode of a pack finds all batches that it can be of", () => {
  const batch = (id: number, sku: string, expiry_date: string) => ({
    ...goods({ id, sku, name: "Cream", attributes: { expiry_date } }),
    headerId: 7,
  });
  const creams = [
    batch(1, "8961000000017", "2025-06"),
    batch(2, "MV-2", "2029-06"),
    batch(3, "8961000000024", "2029-12"),
  ];
  const idsOf = (query: string) =>
    productSearcher(creams, [])
      .find({ query })
      .map(({ id }) => id);
  // The whole barcode of batch 1 also brings batch 2, which has no such barcode, while batch 3 has
  // a different one and stays out. The mere beginning "8961" adds no other batches.
  expect([idsOf(" 8961000000017"), idsOf("8961"), idsOf("mv-2")]).toEqual([[1, 2], [1, 3], [2]]);
});

test("the barcode on the box of a phone finds those in stock, and not just the sold one that had it", () => {
  const phones = [0, 0, 1].map((stock, id) => {
    const serial_imei = `35123451000000${id}`;
    const sku = id === 0 ? "8806095360010" : serial_imei;
    return { ...goods({ id, sku, name: "Galaxy A15", stock, attributes: { serial_imei } }), headerId: 7 };
  });
  const find = (query: string) => productSearcher(phones, []).find({ query });
  // The box code is stored on phone 0, which is sold. Phone 2 joins it because it is in stock,
  // phone 1 does not. A serial number still finds its own phone alone.
  expect(["8806095360010", "351234510000002"].map((code) => find(code).map(({ id }) => id))).toEqual([[0, 2], [2]]);
});
