/*
 * Checks which items a scanned code may stand for, with weighing-scale barcodes turned off. Both
 * tests build small inventories and compare the batches offered; the second also compares the
 * number of units reported.
 */
import { expect, test } from "vitest";
import type { CatalogueItem } from "../../../shared/catalogue/catalogueItem";
import type { ScaleBarcodeConfig } from "../../../shared/records/settings";
import { item } from "../../catalogue/testing/goods";
import { scannedItem } from "./scannedItem";

test("the maker's code on a box counts its only batch, and asks where it could be another", () => {
  const scale = { enabled: false } as ScaleBarcodeConfig;
  const inBox = (code: string, more = {}) => item({ about: { gtin: code }, ...more });
  // Two share the first code, but one is deleted, so no question arises. The second code leaves
  // two to choose from.
  const goods = [inBox("8961"), inBox("8961", { deletedAt: "2026-01-01" }), inBox("8962"), inBox("8962")];
  expect(scannedItem(goods, "8961", scale)).toEqual({ batches: [goods[0]], isDateOpen: false });
  expect(scannedItem(goods, "8962", scale)?.batches).toEqual(goods.slice(2));
  // By its own SKU even the deleted one is found.
  expect(scannedItem(goods, goods[1]?.sku ?? "", scale)?.batches).toEqual([goods[1]]);
});

test("the barcode on the boxes of all phones counts none of them, also where one alone is there", () => {
  const scale = { enabled: false } as ScaleBarcodeConfig;
  // `place` is the last digit of the serial number, and the common `headerId` makes them pieces of
  // one product.
  const phone = (place: number, stock: number, sku: string) => ({
    ...item({ sku, barcode: sku, stock, attributes: { serial_imei: `35000000000002${place}` } }),
    headerId: 7,
  });
  // The scanned code is the SKU of the first phone only, which is sold out.
  const phones = [phone(1, 0, "8806095467801"), phone(2, 1, "350000000000022"), phone(3, 1, "350000000000023")];
  const found = (count: number, ...pieces: CatalogueItem[]) => {
    const meaning = scannedItem([...phones.slice(0, count), ...pieces], "8806095467801", scale);
    return [meaning?.batches, meaning?.units?.length];
  };
  // Sold-out phones give way as soon as one is in stock, but still count among the units: three
  // phones offer two batches.
  expect([found(1), found(2), found(3)]).toEqual([
    [phones.slice(0, 1), 1],
    [phones.slice(1, 2), 2],
    [phones.slice(1), 3],
  ]);
  // With none in stock, all of them are offered.
  const sold = phones.map((each) => ({ ...each, stock: 0 }));
  expect(scannedItem(sold, "8806095467801", scale)?.batches).toEqual(sold);
  // Pieces that came without a number are counted by it as long as no phone is there.
  const piece = { ...item({ stock: 5, sku: "MV-1", barcode: "" }), headerId: 7 };
  // The numberless piece displaces the sold-out phone, but stands beside one in stock and is not
  // counted as a unit.
  expect([found(1, piece), found(2, piece)]).toEqual([
    [[piece], undefined],
    [[phones[1], piece], 2],
  ]);
});
