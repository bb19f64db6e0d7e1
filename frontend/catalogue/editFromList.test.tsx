// @vitest-environment jsdom
import { Route, Routes } from "react-router";
import { expect, test } from "vitest";
import type { Variant } from "../../shared/records/product";
import { openScreen } from "../core/testing/openScreen";
import { EditProduct } from "./form/EditProduct";
import { ProductManagement } from "./list/ProductManagement";

/**
 * Even places are Rice and odd ones Soap, so the search for "soap" leaves 25 of the 50, enough for
 * a second page of five.
 */
const products = Array.from({ length: 50 }, (_, place) => ({
  ...{ id: 1001 + place, name: `${place % 2 ? "Soap" : "Rice"} ${place}`, category: "Grocery", brand: "" },
  ...{ supplierId: null, taxRate: null, image: "", description: "", status: "Active", attributes: { unit: "Piece" } },
}));
/**
 * Variant ids run from 1 to 50 and product ids from 1001 to 1050, so the two can't be mixed up.
 * Place 49 is the variant of Soap 49, which is what the index 49 below relies on.
 */
const variants = products.map(({ id }, place) => ({
  ...{ id: place + 1, productId: id, sku: `S-${place}`, barcode: `S-${place}`, price: 100, cost: 50, discount: 0 },
  ...{ stock: 9, lowStockLimit: 1, attributes: { expiry_date: "2027-02" }, status: "Active" },
}));

test("whoever edits a product finds the list as it was, and the product off sale as before", async () => {
  const screen = await openScreen(
    <Routes>
      <Route path="/products" element={<ProductManagement />} />
      <Route path="/products/edit/:id" element={<EditProduct />} />
    </Routes>,
    { address: "/products", stored: { biz_type: "grocery", pos_products: products, pos_variants: variants } },
  );
  const { press, type, until, page, shop } = screen;
  // Undefined while no such line is on the page, as when the form is open, so waiting for it also
  // waits for the list to be back.
  const shown = () => page.textContent?.match(/Showing [^a-z]+of \d+/)?.[0];
  await until(() => expect(shown()).toBe("Showing 1–20 of 50"));
  await type("Search by Name / Barcode", "soap");
  await until(() => expect(shown()).toBe("Showing 1–20 of 25"));
  await press("Next");
  await until(() => expect(shown()).toBe("Showing 21–25 of 25"));

  await press("Soap 49 is for sale", "[role=switch]");
  // The switch has to be stored before the form opens, since the form works on a copy.
  await until(() => expect((shop.value("pos_variants") as Variant[])[49]?.status).toBe("Inactive"));
  await press("Edit product and all its variants");
  await type("Cost, row 1", "77");
  await press("Save Changes");
  await until(() => expect(shown()).toBe("Showing 21–25 of 25"));
  // The form was given a new cost alone: status and expiry date must come through the save
  // untouched.
  const saved = { status: "Inactive", cost: 77, attributes: { expiry_date: "2027-02" } };
  expect((shop.value("pos_variants") as Variant[])[49]).toMatchObject(saved);
});
