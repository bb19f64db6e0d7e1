/*
 * Builds a stock of phones and a supplier's sheet in memory, then times how long it takes to match
 * the sheet's columns, check its rows and find the products they replace. Both sides come from the
 * same generator, which decides which phones overlap.
 */
import { checkRows } from "../shared/catalogue/import/readRows";
import { replacedProducts } from "../shared/catalogue/import/replacedProducts";
import { matchSheet } from "../shared/import/modules";
import { atOnce } from "../shared/piecewise";
import type { ProductHeader, Variant } from "../shared/records/product";
import { reportLimit, timed } from "./measure";

const KNOWN = 6_000;
const LISTED = 1_000;
const MODELS = ["Galaxy A15", "Redmi 13C", "Hot 40i"];

/**
 * The same place and first number give the same phone. Place 3 is model 0 with 8/256 and an IMEI
 * 21 above the first; steps of 7 keep the numbers of one series distinct.
 */
const phone = (place: number, firstImei: number) => ({
  model: place % MODELS.length,
  spec: place % 2 === 0 ? "6/128" : "8/256",
  imei: String(firstImei + place * 7),
});

/** A dealer's list, checked in a mobile shop: half of its phones are there by now. */
export function measurePhoneList(): void {
  // The id is the index in `MODELS`, which is also what `phone` returns as `model`, so each
  // variant's `productId` finds its product.
  const products = MODELS.map((name, id) => ({ id, name, brand: "", attributes: {} })) as unknown as ProductHeader[];
  const variants = Array.from({ length: KNOWN }, (_, id) => {
    const { model, spec, imei } = phone(id, 356938035000000);
    const figures = { price: 50_000, cost: 45_000, discount: 0, stock: 1, lowStockLimit: 0, status: "Active" };
    return {
      id,
      productId: model,
      sku: `${1001 + id}`,
      barcode: "",
      ...figures,
      attributes: { spec, serial_imei: imei },
    };
  }) as unknown as Variant[];
  const rows = Array.from({ length: LISTED }, (_, place) => {
    // Even places repeat the stock's series: row 10 has the IMEI of variant 10. Odd places start
    // far above the stock's highest number, so 500 of the 1,000 rows are known.
    const { model, spec, imei } = phone(place, place % 2 === 0 ? 356938035000000 : 866938035000000);
    return { Barcode: imei, Name: MODELS[model], Spec: spec, IMEI: imei, "Sale Price": "52000" };
  });
  const headers = Object.keys(rows[0] ?? {});
  const whole = timed(() => {
    const mapping = matchSheet({ headers, rows }, "Products", "electronics");
    const context = { mapping, businessTypeId: "electronics", products, variants };
    atOnce(replacedProducts(atOnce(checkRows(rows, context)).read, context));
  });
  reportLimit(`${LISTED} phones of a list beside ${KNOWN}`, whole / 1_000, 1, "s");
}
