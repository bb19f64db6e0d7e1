/*
 * Checks the plan for taking goods and people from another shop's backup into this one. A helper
 * builds a small shop and a backup and returns what the planner answers: records to add, whole
 * values to set, codes in conflict and counts. The cases follow how records are matched and
 * renumbered, what stays behind with the old shop, and how stock and label codes are carried over.
 * The last ones check that bad input throws, so that no partial plan comes back.
 */
import { expect, test } from "vitest";
import type { Customer, Supplier } from "../records/party";
import type { ProductHeader, Variant } from "../records/product";
import { planBackupTransfer, type TransferData, type TransferOptions } from "./backupTransfer";

/**
 * Handed to the planner as the present moment, so the stamps on new records can be compared
 * exactly.
 */
const AT = "2026-03-14T10:00:00.000Z";
const ALL: TransferOptions = { products: true, customers: true, suppliers: true, stock: true };
/**
 * The lower-case category, the supplier's id, the web image and the external id are each something
 * that must not arrive as it stands.
 */
const tea = {
  id: 5,
  name: "Tea",
  category: "shirts",
  supplierId: 9,
  image: "https://elsewhere/x.png",
  externalId: "T",
};

/**
 * The business type is a plain text in a backup, while the lists are encoded as JSON; encoding
 * both would add quotes to the type and break the match. The cast lets a case name just the shop
 * lists that it needs, and a later businessType of undefined overrides the default.
 */
const plan = (shop: Record<string, unknown>, backup: Record<string, unknown>, options = ALL) =>
  planBackupTransfer(
    { businessType: "grocery", ...shop } as unknown as TransferData,
    {
      biz_type: "grocery",
      ...Object.fromEntries(Object.entries(backup).map(([key, value]) => [key, JSON.stringify(value)])),
    },
    options,
    AT,
  );

test("people are known by their phone numbers, and bring nothing of what they owe", () => {
  // Record 1 has the phone of customer 7 in another notation. Record 2 matches only a deleted
  // customer, so it is added. Record 3 repeats the number of record 2 within the backup, and the
  // phone of record 4 is no usable number. That makes one added and three skipped.
  const { changes, counts } = plan(
    {
      customers: [
        { id: 7, phone: "0300-1234567" },
        { id: 8, phone: "03111111111", deletedAt: AT },
      ],
    },
    {
      pos_customers: [
        { id: 1, name: "Ali", phone: "+92 300 1234567" },
        { id: 2, name: "Bilal", phone: "0311 1111111", balance: 900, customerCode: "C001", status: "Inactive" },
        { id: 3, name: "Bilal again", phone: "00923111111111" },
        { id: 4, name: "Nobody", phone: "0" },
      ],
    },
  );
  // The new id is 9, not 8: a deleted customer still holds its id. The balance of 900 stays with
  // the other shop, but the status comes along.
  expect(changes.pos_customers?.upsert).toEqual([
    expect.objectContaining({ id: 9, name: "Bilal", phone: "0311 1111111", balance: 0, status: "Inactive" }),
  ]);
  // Checked separately, because objectContaining says nothing about further fields.
  expect(changes.pos_customers?.upsert?.[0]).not.toHaveProperty("customerCode");
  expect(counts).toMatchObject({ customers: 1, skipped: 3 });
});

test("each record comes with all that is known of it, in its own place, and without what belongs to its shop", () => {
  const LONG_AGO = "2020-01-01T00:00:00.000Z";
  // Marks that the old shop put on its records. The old dates must give way to the moment of the
  // transfer, and the external and form ids must not turn up in the plan.
  const of = { createdAt: LONG_AGO, updatedAt: LONG_AGO, deletedAt: null, externalId: "X-1", formId: "F-1" };
  const bought = { ...of, importBatch: "B-1", serverRevision: 8 };
  // Required makes the type checker ask for the optional fields too. A field added to the type has
  // to be entered here, and then the exact comparison below shows whether it is carried over.
  const customer: Required<Customer> = {
    ...{ ...of, id: 41, name: "Bilal Ahmed", phone: "0300 1111111", email: "bilal@example.com", status: "Inactive" },
    ...{ address: "House 4", city: "Okara", cnic: "35202-1234567-1", village: "Chak 12", crops: "Wheat", acres: 12.5 },
    ...{
      dealer: true,
      customerCode: "C041",
      creditLimit: 5000,
      totalPurchases: 700,
      balance: 300,
      customerRevision: 6,
    },
    lastReminderSent: { at: LONG_AGO, balance: 300, phone: "0300 1111111", confirmation: "user" },
  };
  const supplier: Required<Supplier> = {
    ...{ ...of, id: 42, name: "Imran Malik", phone: "0300 2222222", email: "imran@example.com", status: "Inactive" },
    ...{ address: "Plot 9", city: "Lahore", company: "Malik Traders", totalSupplied: 900, supplierRevision: 7 },
  };
  const product: Required<ProductHeader> = {
    ...{ ...bought, id: 43, name: "Green Tea", category: "Drinks", brand: "Tapal", supplierId: 42, taxRate: 17 },
    ...{ image: "data:image/png;base64,AA==", status: "Draft", description: "In bags", attributes: { unit: "Box" } },
    supplierName: "Imran Malik",
  };
  const variant: Required<Variant> = {
    ...{ ...bought, id: 44, productId: 43, sku: "GT-1", barcode: "8964000", price: 250, cost: 180, discount: 5 },
    ...{ stock: 30, godownStock: 12, lowStockLimit: 6, status: "Inactive", attributes: { size: "M" } },
    quantityStepMilli: 500,
  };
  // The shop has a category and a brand but no records, so the new ids start at 1 and differ from
  // 41 to 44 in the backup.
  const { changes, sets } = plan(
    { categories: ["Soap"], brands: ["Lux"] },
    { pos_customers: [customer], pos_suppliers: [supplier], pos_products: [product], pos_variants: [variant] },
  );
  const stamps = { createdAt: AT, updatedAt: AT };
  // Money totals and the credit limit belong to the dealings with the old shop and are reset, not
  // left out.
  const owesNothing = { balance: 0, totalPurchases: 0, creditLimit: 0 };
  // Compared as a whole, so a field that slips through fails the test, as a revision or customer
  // code would. References follow the new ids: supplier 42 becomes 1 in the product, and product
  // 43 becomes 1 in the variant.
  expect(changes).toEqual({
    pos_customers: {
      upsert: [
        {
          ...{ ...stamps, id: 1, name: "Bilal Ahmed", phone: "0300 1111111", email: "bilal@example.com" },
          ...{ status: "Inactive", address: "House 4", city: "Okara", cnic: "35202-1234567-1", village: "Chak 12" },
          ...{ crops: "Wheat", acres: 12.5, dealer: true, ...owesNothing },
        },
      ],
    },
    pos_suppliers: {
      upsert: [
        {
          ...{ ...stamps, id: 1, name: "Imran Malik", phone: "0300 2222222", email: "imran@example.com" },
          ...{ status: "Inactive", address: "Plot 9", city: "Lahore", company: "Malik Traders", totalSupplied: 0 },
        },
      ],
    },
    pos_products: {
      upsert: [
        {
          ...{ ...stamps, id: 1, name: "Green Tea", category: "Drinks", brand: "Tapal", supplierId: 1, taxRate: 17 },
          ...{ image: "data:image/png;base64,AA==", status: "Draft", description: "In bags" },
          ...{ attributes: { unit: "Box" }, supplierName: "Imran Malik", deletedAt: null },
        },
      ],
    },
    pos_variants: {
      upsert: [
        {
          ...{ ...stamps, id: 1, productId: 1, sku: "GT-1", barcode: "8964000", price: 250, cost: 180, discount: 5 },
          ...{ stock: 30, godownStock: 12, lowStockLimit: 6, status: "Inactive", attributes: { size: "M" } },
          ...{ quantityStepMilli: 500, deletedAt: null },
        },
      ],
    },
    pos_stock_moves: { upsert: [expect.objectContaining({ productId: 1, type: "opening", qty: 30 })] },
  });
  // New names go behind those the shop has, since the whole list is replaced. Neither code of the
  // variant raises the start of the label codes above 2000.
  expect(sets).toEqual({
    pos_categories: ["Soap", "Drinks"],
    pos_brands: ["Lux", "Tapal"],
    pos_label_codes_from: 2000,
  });
});

test("goods come with their supplier, a stock that adds up, and the categories that this shop has", () => {
  // The supplier is the same by phone despite the space. Variant 20 is deleted, but its barcode
  // still claims t1, whatever the spaces and capitals; a deleted customer's phone claims nothing.
  const { changes, sets, counts } = plan(
    {
      suppliers: [{ id: 3, phone: "04235761234" }],
      variants: [{ id: 20, sku: "old", barcode: " T1 ", deletedAt: AT }],
      categories: ["Shirts"],
    },
    {
      pos_suppliers: [{ id: 9, name: "Lipton", phone: "042 35761234" }],
      pos_products: [tea, { id: 6, name: "Gone", category: "Gone", deletedAt: AT }],
      pos_variants: [
        { id: 1, productId: 5, sku: "t1", barcode: "", price: 10 },
        { id: 2, productId: 5, sku: "t2", barcode: "t2", price: 10, stock: 5, godownStock: 8, serverRevision: 4 },
        { id: 3, productId: 5, sku: "", barcode: "" },
        { id: 4, productId: 6, sku: "g1", barcode: "g1" },
      ],
    },
  );
  // The supplier's id 9 is replaced by 3, the one this shop knows, and the category takes this
  // shop's spelling. The web address of the image is dropped, while image data inside the record
  // was kept in the test before.
  expect(changes.pos_products?.upsert).toEqual([
    { id: 1, name: "Tea", category: "Shirts", supplierId: 3, image: "", createdAt: AT, updatedAt: AT },
  ]);
  // The godown stock of 8 is cut to 5, so that it doesn't exceed the whole stock. The missing cost
  // becomes 0, and the id follows the deleted variant 20.
  expect(changes.pos_variants?.upsert).toEqual([
    expect.objectContaining({ id: 21, productId: 1, sku: "t2", price: 10, cost: 0, stock: 5, godownStock: 5 }),
  ]);
  // The move's productId holds the id of the variant, 21, and not that of the product, 1. Its
  // quantity equals the stock, so the moves add up to it.
  expect(changes.pos_stock_moves?.upsert).toMatchObject([{ productId: 21, qty: 5, type: "opening" }]);
  // No set at all: "shirts" is known here under another spelling, and the deleted product's
  // category isn't brought along.
  expect(sets.pos_categories).toBeUndefined();
  expect(counts).toEqual({ products: 1, variants: 1, customers: 0, suppliers: 0, skipped: 4 });
});

test("goods that stand below zero in their shop come with none", () => {
  const variants = [{ id: 1, productId: 5, sku: "t1", barcode: "t1", stock: -60 }];
  const { changes } = plan({}, { pos_products: [tea], pos_variants: variants });
  expect(changes.pos_variants?.upsert).toMatchObject([{ sku: "t1", stock: 0 }]);
  // A negative stock is set to 0, but a negative price stops the whole transfer.
  expect(() => plan({}, { pos_products: [tea], pos_variants: [{ ...variants[0], price: -1 }] })).toThrow(
    "Invalid price for Tea.",
  );
});

test("a code that both shops have given is named, and the next ones of both differ", () => {
  const shop = {
    products: [{ id: 1, name: "Haldi" }, tea],
    variants: [
      { id: 1, productId: 1, sku: "1005", barcode: "1005" },
      { id: 2, productId: 5, sku: "1006", barcode: "1006" },
      { id: 3, productId: 1, sku: "8964000100016", barcode: "8964000100016" },
    ],
  };
  // The backup's 1006 belongs to "tea", which is this shop's "Tea" but for the capital; the other
  // names differ from those in the shop.
  const goods = ["1005", "1006", "8964000100016", "1499", "8964000"].map((code, id) => ({
    product: { id, name: code === "1006" ? "tea" : `Sugar ${id}` },
    variant: { id, productId: id, sku: code, barcode: code, price: 10 },
  }));
  const backup = {
    pos_products: goods.map(({ product }) => product),
    pos_variants: goods.map(({ variant }) => variant),
  };
  const { sets, otherNames, counts } = plan(shop, backup);
  // Three codes clash, but one is named. Code 1006 stands for the same product in both shops, and
  // the 13-digit code isn't reported although the names differ.
  expect(otherNames).toEqual([{ code: "1005", inFile: "Sugar 0", inShop: "Haldi" }]);
  expect(counts).toMatchObject({ variants: 2, skipped: 3 });
  // This is 1000 above 1499, the highest label code in either shop; the longer numeric codes, such
  // as 8964000, don't count towards it.
  expect(sets.pos_label_codes_from).toBe(2499);
  // This shop had taken goods from the other one before, which hasn't given its next code yet.
  expect(plan(shop, { ...backup, pos_label_codes_from: 2500 }).sets.pos_label_codes_from).toBe(3500);
  // A start of 4000 is already beyond what the backup calls for, so it is left alone and never
  // lowered.
  expect(plan({ ...shop, codesFrom: 4000 }, backup).sets.pos_label_codes_from).toBeUndefined();
});

test("without their stock and suppliers, goods start at nothing", () => {
  const backup = {
    pos_products: [{ ...tea, category: "Jeans" }],
    pos_variants: [{ id: 2, productId: 5, sku: "t2", stock: 5 }],
  };
  // The backup has 5 in stock and a supplier's id, but neither option is on. The id must become
  // null, or it would point to a supplier that wasn't brought along.
  const { changes, sets } = plan({ categories: ["Shirts"] }, backup, { ...ALL, suppliers: false, stock: false });
  expect(changes.pos_products?.upsert).toMatchObject([{ supplierId: null }]);
  expect(changes.pos_variants?.upsert).toMatchObject([{ stock: 0, godownStock: 0 }]);
  expect(changes.pos_stock_moves?.upsert).toEqual([]);
  expect(sets.pos_categories).toEqual(["Shirts", "Jeans"]);
});

test.each([
  ["Duplicate product ids in backup.", { pos_products: [tea, tea] }, {}],
  ["A backup variant has no matching product.", { pos_variants: [{ id: 1, productId: 5, deletedAt: AT }] }, {}],
  ["Invalid price for Tea.", { pos_products: [tea], pos_variants: [{ id: 1, productId: 5, sku: "t", price: -1 }] }, {}],
  ["This shop needs support", {}, { products: [{ id: Number.MAX_SAFE_INTEGER }] }],
  ["Invalid pos_brands list.", {}, { brands: [{ name: "Lipton" }] }],
  ["must match this shop", {}, { businessType: undefined }],
])("%s: nothing is planned", (sentence, backup, shop) => {
  // The second case has a variant that is itself deleted, and it still needs its product. In the
  // fourth, the shop's highest id is the largest safe integer, which leaves no exact number for
  // the next one.
  expect(() => plan(shop, backup)).toThrow(sentence);
});
