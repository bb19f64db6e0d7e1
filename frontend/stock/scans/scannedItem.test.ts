import { expect, test } from "vitest";
import type { ScaleBarcodeConfig } from "../../../shared/records/settings";
import { item } from "../../catalogue/testing/goods";
import { scannedItem } from "./scannedItem";

test("the maker's code on a box counts its only batch, and asks where it could be another", () => {
  const scale = { enabled: false } as ScaleBarcodeConfig;
  const inBox = (code: string, more = {}) => item({ about: { gtin: code }, ...more });
  const goods = [inBox("8961"), inBox("8961", { deletedAt: "2026-01-01" }), inBox("8962"), inBox("8962")];
  expect(scannedItem(goods, "8961", scale)).toEqual({ batches: [goods[0]], isDateOpen: false });
  expect(scannedItem(goods, "8962", scale)?.batches).toEqual(goods.slice(2));
  expect(scannedItem(goods, goods[1]?.sku ?? "", scale)?.batches).toEqual([goods[1]]);
});
