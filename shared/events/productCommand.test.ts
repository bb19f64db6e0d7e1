/*
 * Checks how product edits become commands for the shop server, mostly by calling
 * productEditCommand directly and twice or more through the inShop commands of the events that
 * save, add or switch variants. The tests share one stored product with two packs and a base edit,
 * and each test spreads its own change over these, so the fixtures themselves stay as they are.
 * Expectations mostly use toMatchObject, which ignores fields that aren't named. The refusals are
 * checked by the start of their sentence.
 */
import { expect, test } from "vitest";
import type { ProductHeader, Variant } from "../records/product";
import { commandSchema } from "../shopServer/commandSchema";
import { saveProduct } from "./product";
import { productEditCommand } from "./productCommand";
import { switchVariants } from "./productStatus";
import { addVariants } from "./productVariants";

const product: ProductHeader = {
  id: 1,
  name: "Basmati",
  category: "Rice",
  brand: "Falak",
  supplierId: null,
  taxRate: 8.2,
  image: "",
  status: "Active",
  description: "",
  attributes: { loose: "Yes", unit: "Kg" },
  externalId: "mc:p1",
  serverRevision: 4,
};
const pack = (id: number, more: Partial<Variant> = {}): Variant => ({
  id,
  productId: 1,
  sku: `R-${id}`,
  barcode: "",
  price: 320.1,
  cost: 290,
  discount: 0,
  stock: 12.5,
  lowStockLimit: 1.005,
  attributes: {},
  externalId: `mc:v${id}`,
  serverRevision: 7,
  ...more,
});
const variants = [pack(11, { quantityStepMilli: 500 }), pack(12)];
/**
 * Without an id, storedPack takes the row for a new pack, so the server id comes from shopId, the
 * revision is null and the stock travels as opening stock.
 */
const { id: _, ...newPack } = pack(0);
const edit = {
  product,
  header: product,
  rows: [pack(11, { cost: 8_389_232.53 }), { ...newPack, shopId: "v-new" }],
  variants,
  variantOnly: false,
  detachedId: "new-product",
  requestId: "request",
};

test("a product of an older version can lack all but its name", () => {
  const old = { id: 1, name: "Basmati", status: "Active", externalId: "mc:p1", serverRevision: 4 } as ProductHeader;
  // The name has to differ from nothing here: the old record has no category, brand, description
  // or attributes, and the command must fill each with an empty value.
  const command = productEditCommand({ ...edit, product: old, header: { ...old, name: "Basmati 1121" } });
  expect(command.product).toMatchObject({ category: "", brand: "", description: "", attributes: {} });
  // The schema wants imageData where the command carries image, so the test adds it before
  // parsing.
  expect(commandSchema.safeParse({ to: "catalogue", request: { ...command, imageData: "" } }).error).toBeUndefined();
});

// The limit 1.005 becomes 1005 thousandths and the tax rate 8.2 becomes 820. Neither pack has a
// barcode, so the sku R-11 stands in. The stored pack opens with 0 stock although it holds 12.5;
// only the new one sends 12500. Its step is 1 because the product is loose.
test("an edit travels in whole paisa and thousandths", () => {
  const command = productEditCommand({ ...edit, header: { ...product, name: " Basmati 1121 " } });
  expect(command).toMatchObject({
    sourceProduct: { id: "p1", expectedRevision: 4 },
    product: { id: "p1", expectedRevision: 4, name: "Basmati 1121", taxRateBasisPoints: 820, active: true },
    variants: [
      {
        record: {
          id: "v11",
          productId: "p1",
          expectedRevision: 7,
          name: "Basmati 1121",
          barcode: "R-11",
          pricePaisa: 32010,
          costPaisa: 838923253,
          lowStockMilli: 1005,
          quantityStepMilli: 500,
          active: true,
        },
        openingStockMilli: 0,
      },
      { record: { id: "v-new", expectedRevision: null, quantityStepMilli: 1 }, openingStockMilli: 12500 },
    ],
  });
});

test("a new batch comes to its product without any change of what is there", () => {
  // A piece out of a carton costs parts of a paisa. The purchase that brings the goods says the exact cost.
  const batch = { ...newPack, stock: 0, cost: 41.6667, attributes: { batch_no: "B2" } };
  const command = addVariants.inShop?.command(
    { formId: "form", productId: 1, variants: [batch] },
    { product, variants, suppliers: undefined },
  );
  const { name, category, brand } = product;
  const record = { productId: "p1", expectedRevision: null, costPaisa: 4_167, attributes: { batch_no: "B2" } };
  expect(command).toMatchObject({
    to: "catalogue",
    request: {
      product: { id: "p1", expectedRevision: 4, name, category, brand, active: true },
      variants: [{ record, openingStockMilli: 0 }],
    },
  });
});

test("a pack changed for itself leaves a product that has other packs", () => {
  // Pack 12 is still among the variants, and this is what lets pack 11 be detached.
  const one = { ...edit, rows: [pack(11)], variantOnly: true };
  const inactive = { ...product, status: "Inactive" as const };
  const renamed = { ...inactive, name: "Broken rice" };
  const left = { id: "new-product", expectedRevision: null, active: false };
  const stayed = { id: "p1", expectedRevision: 4 };

  expect(productEditCommand({ ...one, header: renamed })).toMatchObject({
    sourceProduct: stayed,
    product: left,
    variants: [{ record: { id: "v11", productId: "new-product" } }],
  });
  // Status isn't a shared detail, so the pack stays, and the product keeps its own Active instead
  // of the header's Inactive.
  expect(productEditCommand({ ...one, header: inactive }).product).toMatchObject({ ...stayed, active: true });
  // As the only pack it has no others to protect, so the renaming applies to the product itself.
  expect(productEditCommand({ ...one, header: renamed, variants: [pack(11)] }).product).toMatchObject(stayed);
  expect(productEditCommand({ ...edit, product: null }).product).toMatchObject({ id: "new-product" });
});

// A price of 1.005 rounds to 100 paisa, which is 0.005 off and beyond the tolerance of 1e-7. The
// limit of -1 is refused for its sign, with the same sentence.
test.each([
  ["This item is not in the shop catalogue.", { product: { ...product, externalId: "7" } }],
  ["Refresh the shop catalogue before editing.", { product: { ...product, serverRevision: undefined } }],
  ["Variant no longer exists. Reopen the product.", { rows: [pack(13)] }],
  ["Use at most two decimal places", { rows: [pack(11, { price: 1.005 })] }],
  ["Use at most two decimal places", { rows: [pack(11, { lowStockLimit: -1 })] }],
])("refused: %s", (sentence, change) => {
  expect(() => productEditCommand({ ...edit, ...change })).toThrow(sentence);
});

test("a product can be switched and edited whatever purchases have said of its cost meanwhile", () => {
  const fields = { sku: "R-12", barcode: "", price: 330, cost: 290, discount: 0, lowStockLimit: 1.005, attributes: {} };
  const saved = [{ id: 12, before: pack(12), fields: { ...fields, status: "Active" as const } }];
  const form = { formId: "f", product, before: product, header: product, added: [], removedIds: [], userName: "" };
  // The stored cost has moved from 290 to 41.6667 since the form was opened. The form left the
  // cost at 290, so the newer one must survive, rounded to 4167 paisa, beside the typed price of
  // 330.
  const bought = { products: [product], variants: [pack(12, { cost: 41.6667 })], suppliers: undefined };
  const edited = saveProduct.inShop?.command({ ...form, saved, variantOnly: false }, bought);
  expect(edited).toMatchObject({ request: { variants: [{ record: { pricePaisa: 33_000, costPaisa: 4_167 } }] } });
  const switched = switchVariants.inShop?.command({ id: "s", variantIds: [12], status: "Inactive" }, bought);
  expect(switched).toMatchObject({ request: { variants: [{ record: { costPaisa: 4_167, active: false } }] } });
});
