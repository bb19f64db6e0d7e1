/*
 * Calls the repair's plan directly, without a store, on one flat product that has a text as id and
 * a size, and checks under which attribute each kind of business keeps that size.
 */
import { expect, test } from "vitest";
import type { ProductHeader } from "../records/product";
import { repairImportedProducts } from "./productRepair";

test.each([
  ["garments", "size"],
  ["grocery", "pack_size"],
  ["electronics", "spec"],
  ["pharmacy", "size"],
])("in a %s shop the size of an old import becomes its %s", (businessTypeId, attribute) => {
  const products = [{ id: "a-1", name: "Soap", sku: "S", price: 90, size: "500 g" }] as unknown as ProductHeader[];
  const { sets } = repairImportedProducts.plan(
    { businessTypeId },
    { products, variants: [], codesFrom: undefined },
    new Date(),
  );
  expect(sets?.pos_variants).toMatchObject([{ attributes: { [attribute]: "500 g" } }]);
});
