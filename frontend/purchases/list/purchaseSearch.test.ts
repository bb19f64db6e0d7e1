/*
 * Runs foundPurchases on a single purchase with one search per row and checks whether it is found.
 */
import { expect, test } from "vitest";
import type { Purchase } from "../../../shared/records/purchase";
import { foundPurchases, NO_SEARCH, type PurchaseSearch } from "./purchaseSearch";

/**
 * Holds only the fields that the search reads, hence the cast.
 */
const purchase = {
  supplier: "Madina Traders",
  invoice: "PUR-0007",
  supplierInvoice: "B-19",
  totalCost: 250,
  items: [{ name: "Lux Soap", sku: "8901" }],
} as Purchase;

// A total of 250 lies within "200-250" but not in ">250", so the last two rows differ by the
// amount alone.
test.each<[boolean, Partial<PurchaseSearch>]>([
  [true, {}],
  [true, { supplier: "mad" }],
  [true, { supplier: "traders" }],
  [true, { query: "8901" }],
  [true, { query: "soap lux" }],
  [false, { query: "rice" }],
  [true, { query: "oap" }],
  [false, { query: "=oap" }],
  [true, { purchase: "7" }],
  [true, { purchase: "pur-" }],
  [false, { purchase: "8" }],
  [true, { supplierInvoice: "b-", amount: "200-250" }],
  [false, { supplierInvoice: "b-", amount: ">250" }],
])("found: %j, by %j", (isFound, search) => {
  expect(foundPurchases([purchase], { ...NO_SEARCH, ...search })).toEqual(isFound ? [purchase] : []);
});
