/*
 * Pins down how the catalogue rules read stored attributes, which are all text: labels and numbers
 * of an item, the batch to sell first, stock levels, status, field errors and the signs of an old
 * catalogue. The tests call plain functions with small made-up records, and neither a store nor a
 * screen takes part. Field errors are checked against the real business types, so a changed label
 * or requirement there reaches these tests too.
 */
import { expect, test } from "vitest";
import { businessFieldError } from "../../../shared/catalogue/businessFieldError";
import { BUSINESS_TYPES, getBusinessType } from "../../../shared/catalogue/businessTypes";
import { fefo } from "../../../shared/catalogue/fefo";
import { itemFields, word } from "../../../shared/catalogue/itemFields";
import { isOldFlatFormat } from "../../../shared/catalogue/oldFlatFormat";
import { stockStatus } from "../../../shared/catalogue/stockStatus";
import { getVariantStatus } from "../../../shared/catalogue/variants";
import type { ProductHeader, Variant } from "../../../shared/records/product";

/**
 * Only the attributes are filled in. The cast hides that from the compiler, so code under test
 * that begins to read another field gets undefined here.
 */
const header = (attributes: Record<string, string>) => ({ attributes }) as ProductHeader;
const variant = (attributes: Record<string, string>) => ({ attributes }) as Variant;

// Fifteen digits read as an IMEI, fourteen as a plain serial number. A unit is added to a bare
// number only, so "500g" stays as typed. 30 February reads as March, the month it runs over into,
// and text that is no date is shown unchanged.
test.each([
  ["serial_imei", "123456789012345", "", "IMEI 123456789012345"],
  ["serial_imei", "12345678901234", "", "S/N 12345678901234"],
  ["pack_size", "1.5", "Litre", "1.5 Litre"],
  ["pack_size", "500g", "Gram", "500g"],
  ["expiry_date", "2025-02-30", "", "Exp 03/2025"],
  ["expiry_date", "soon", "", "soon"],
  ["shade", "Coral", "Piece", "Coral"],
])("the %s %s in %j reads %s", (key, value, unit, expected) => {
  expect(word(key, value, unit)).toBe(expected);
});

test("batches of an item have labels of their own and one in common", () => {
  const milk = header({ unit: "ML", carton_qty: "10", rx_required: "Yes" });
  // The batch's own carton quantity is blank, so the 10 of the product has to come through.
  const batch = (batch_no: string, expiry_date: string) =>
    itemFields(milk, variant({ size: "M", pack_size: "250", batch_no, expiry_date, carton_qty: "" }), "carton");
  expect(batch("B7", "2025-06")).toMatchObject({
    variantLabel: "250 ML · Batch B7 · Exp 06/2025",
    baseLabel: "250 ML",
    batch: "B7",
    expiry: "2025-06",
    cartonQty: 10,
    rx: true,
  });
  // Another batch number and another month leave the common label as it was.
  expect(batch("B8", "2025-07").baseLabel).toBe("250 ML");
  // Kept by the pack itself, five are five.
  const strips = itemFields(header({ unit: "Strips", carton_qty: "10" }), variant({}), "strip");
  expect(strips.cartonQty).toBeUndefined();
  // A carton of one and a price of zero count as not given, while "95.5" becomes a number.
  const single = itemFields(header({}), variant({ carton_qty: "1", udhaar_price: "0", wholesale_price: "95.5" }), "");
  expect(single).toMatchObject({ cartonQty: undefined, udhaarPrice: undefined, wholesalePrice: 95.5, rx: false });
});

test("only agricultural products have agricultural details", () => {
  const urea = header({ product_kind: " Khaad ", notified_price: "3400", season: " " });
  const { agri } = itemFields(urea, variant({ pack_size: "50" }), "bag");
  // Spaces around the kind are cut off and the blank season is left out. The price turns into a
  // number, but the pack size stays text.
  expect(agri).toEqual({ kind: "Khaad", packSize: "50", notifiedPrice: 3400 });
  expect(itemFields(header({ product_kind: " " }), variant({}), "bag").agri).toBeUndefined();
});

test("first expired, first out; never what is expired or sold out", () => {
  const batch = (name: string, stock: number, expiry?: string) => ({ name, stock, expiry });
  const undated = batch("undated", 5);
  const july = batch("july", 1, "2025-07");
  const batches = [batch("old", 9, "2025-05-31"), batch("empty", 0, "2025-06-02"), undated];
  // "2025-07" lasts until 31 July, so both batches end on the same day and the one listed first
  // wins. `toBe` asks for that very object, not for an equal one.
  expect(fefo([...batches, july, batch("same", 1, "2025-07-31")], "2025-06-01")).toBe(july);
  // The other two drop out, one expired the day before and one without stock, so the batch without
  // a date gets its turn.
  expect(fefo(batches, "2025-06-01")).toBe(undated);
  expect(fefo(batches.slice(0, 2), "2025-06-01")).toBeUndefined();
});

// Stock equal to the limit is already low. With a limit of 0 even half a unit is in stock, and a
// negative stock counts as none.
test.each([
  [0, 0, "Out of Stock"],
  [-1, 5, "Out of Stock"],
  [0.5, 0, "In Stock"],
  [5, 5, "Low Stock"],
])("stock %d with the limit %d: %s", (stock, lowStockLimit, status) => {
  expect(stockStatus({ stock, lowStockLimit })).toBe(status);
});

test("a variant's own status comes before its product's", () => {
  expect(getVariantStatus({ status: "Inactive" }, { status: null })).toBe("Inactive");
  expect(getVariantStatus({ status: "Inactive" }, { status: "Active" })).toBe("Active");
});

const agriFields = getBusinessType("agri");
const allFields = BUSINESS_TYPES.flatMap((type) => [...type.variantAttributes, ...type.productAttributes]);
/**
 * Takes the first field with this key that doesn't depend on another one, in a list because
 * `businessFieldError` expects a list.
 */
const field = (key: string) => allFields.filter((each) => each.key === key && !each.shownWhen).slice(0, 1);

test.each([
  ["carton_qty", "0", " must be at least 1, or leave it blank."],
  ["carton_qty", "1.5", " must be a whole number."],
  ["carton_qty", "-1", " must be a valid number of zero or more."],
  ["carton_qty", "ten", " must be a valid number of zero or more."],
  ["carton_qty", "10", undefined],
  ["expiry_date", "2025-02-30", "Enter a valid expiry date."],
  ["expiry_date", "2025-02-28", undefined],
  ["expiry_date", " ", "Enter expiry date."],
])("the %s %j: %s", (key, value, problem) => {
  const [{ label = "" } = {}, ...none] = field(key);
  expect(none).toEqual([]);
  const said = businessFieldError(field(key), { [key]: value });
  // An expected text that begins with a space is the end of a sentence whose start is the field's
  // label. The others are whole sentences, and undefined means that the value is accepted.
  expect(said).toBe(problem?.startsWith(" ") ? `${label}${problem}` : problem);
});

test("what a product must say depends on its kind", () => {
  const { variantAttributes } = agriFields;
  // The same values serve both kinds: Spray still misses something, while Khaad passes, its
  // germination of 101 included.
  const filled = { pack_size: "500", germination_pct: "101" };
  expect(businessFieldError(variantAttributes, filled, { product_kind: "Spray" })).toMatch(
    /^Enter .* for Spray products\.$/,
  );
  expect(businessFieldError(variantAttributes, filled, { product_kind: "Khaad" })).toBeUndefined();
});

test("the catalogue of old versions is told by its rows", () => {
  expect(isOldFlatFormat([])).toBe(false);
  expect(isOldFlatFormat([{ price: 5 }, { stock: 1 }])).toBe(true);
  // A single row with attributes is enough for the whole list to count as new.
  expect(isOldFlatFormat([{ price: 5 }, { price: 5, attributes: {} }])).toBe(false);
});
