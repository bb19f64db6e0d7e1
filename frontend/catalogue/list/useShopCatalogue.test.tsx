// @vitest-environment jsdom
import { afterEach, expect, test } from "vitest";
import type { CatalogueEditCommand } from "../../core/shopServer/catalogueCommand";
import { renderHook } from "../../core/testing/renderHook";
import { type Products, ProductsContext } from "../provider/products";
import type { CatalogueItem } from "../records/catalogueItem";
import { useShopCatalogue } from "./useShopCatalogue";

/**
 * A product and its variants share a server revision here. The `mc:` in front of an external id
 * matters: `retried` puts it before the record id of the waiting command to see whether the same
 * variant is meant.
 */
const mirrored = { externalId: "mc:p1", serverRevision: 4 };
const variant = (id: number) => ({
  id,
  productId: 1,
  sku: `S-${id}`,
  barcode: `S-${id}`,
  price: 100,
  cost: 0,
  discount: 0,
});
const catalogue = {
  productList: [
    { ...mirrored, id: 1, name: "Polo", category: "", brand: "", description: "", attributes: {}, status: "Active" },
  ],
  variantList: [1, 2].map((id) => ({ ...variant(id), lowStockLimit: 0, ...mirrored, externalId: `mc:v${id}` })),
  suppliers: [],
} as unknown as Products;
const item = (id: number) => ({ id, headerId: 1, status: "Active" }) as CatalogueItem;

afterEach(() => {
  delete window.posCounter;
});

test("an edit without an answer is sent again as it was, before any other one", async () => {
  const sent: CatalogueEditCommand[] = [];
  let isLost = true;
  const editCatalogue = async (command: CatalogueEditCommand) => {
    // Kept before the failure is thrown, so a lost edit counts as sent, just as the server may
    // have received it.
    sent.push(command);
    if (isLost) throw new Error("Connection lost.");
    return { ok: true, data: null };
  };
  window.posCounter = { editCatalogue } as unknown as typeof window.posCounter;
  const { current } = await renderHook(useShopCatalogue, (screen) => (
    <ProductsContext value={catalogue}>{screen}</ProductsContext>
  ));

  await expect(current.editShopVariant(item(1))).rejects.toThrow("Connection lost.");
  // The connection works again, yet both other edits are refused: item 2 is another variant, and
  // item 1 with `true` is another action on the same variant.
  isLost = false;
  for (const other of [() => current.editShopVariant(item(2)), () => current.editShopVariant(item(1), true)]) {
    await expect(other()).rejects.toThrow("Retry the previous product action first");
  }
  await current.editShopVariant(item(1));
  // The same object, not an equal one: a command built anew would carry another `requestId`.
  expect(sent[1]).toBe(sent[0]);
  await current.editShopVariant(item(2), true);
  // The refused edits left no trace. Item 1 was Active, so it is sent as inactive; item 2 goes out
  // as archived once the retry has succeeded.
  expect(sent).toMatchObject([
    { variants: [{ record: { id: "v1", active: false }, archived: false }] },
    {},
    { sourceProduct: { id: "p1" }, variants: [{ record: { id: "v2" }, archived: true }] },
  ]);
});
