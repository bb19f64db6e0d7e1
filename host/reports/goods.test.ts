/*
 * Checks the two lists that the day's report takes from the catalogue: what runs low and what was
 * sold. Each test writes its articles as JSON into a new test shop and asks the real functions, so
 * that the reading from the database is checked as well.
 */
import { expect, test } from "vitest";
import type { SaleOrder } from "../../shared/records/sale";
import { openTestShop } from "../database/testShop";
import { soldItems, stockAlerts } from "./goods";

test("the day's report tells what runs low by the article, though it reads a part of the catalogue", () => {
  const shop = openTestShop();
  const goods = ["Galaxy A15", "Syrup", "Rice", "Tea", "Old soap"].map((name, place) => ({
    id: place + 1,
    name,
    status: name === "Old soap" ? "Inactive" : "Active",
  }));
  const rows: [productId: number, stock: number, attributes: object, lowStockLimit?: number][] = [
    ...[0, 1, 1].map((stock, place) => [1, stock, { serial_imei: `35${place}` }] as [number, number, object]),
    // Neither runs low by itself.
    [2, 9, { expiry_date: "2026-02" }],
    [2, 2, { expiry_date: "2027-02" }, 1],
    [3, 3, { pack_size: "10 kg" }],
    [3, 8, { pack_size: "5 kg" }],
    [4, 0, { expiry_date: "2026-05" }],
    [4, 70, { expiry_date: "2027-05" }],
    // Nobody orders it any more.
    [5, 0, {}],
  ];
  shop.setMany({
    pos_products: JSON.stringify(goods),
    pos_variants: JSON.stringify(
      rows.map(([productId, stock, attributes, lowStockLimit = 5], place) => ({
        ...{ id: place + 1, sku: `S${place}`, productId, stock, attributes, lowStockLimit },
      })),
    ),
  });
  // On 14 March the first batch of syrup has expired, which leaves 2. The phones add up to 0 + 1 +
  // 1 = 2 and the tea to 70, while each pack size of rice stands for itself. Equal stocks go by
  // name.
  expect(stockAlerts(shop, "2026-03-14")).toEqual([
    { name: "Galaxy A15", stock: 2 },
    { name: "Syrup", stock: 2 },
    { name: "Rice (10 kg)", stock: 3 },
  ]);
});

test("the day's report counts packs of rice and weighs loose rice", () => {
  const shop = openTestShop();
  const rice = (id: number, loose: string) => ({
    id,
    name: "Rice",
    status: "Active",
    attributes: { unit: "Kg", loose },
  });
  shop.setMany({
    pos_products: JSON.stringify([rice(1, "No"), rice(2, "Yes")]),
    pos_variants: JSON.stringify([
      { id: 1, sku: "R25", productId: 1, stock: 3, attributes: { pack_size: "25" } },
      { id: 2, sku: "R", productId: 2, stock: 3, attributes: {} },
    ]),
  });
  // The ids on a bill are those of variants: 1 is the pack, 2 the loose rice.
  const bill = { items: [{ productId: 1 }, { productId: 2 }] } as SaleOrder;
  expect(soldItems(shop, [bill]).map(({ options, unit }) => [options, unit])).toEqual([
    ["25 Kg", ""],
    ["", "Kg"],
  ]);
});
