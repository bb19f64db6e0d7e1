/*
 * Checks where returned goods go when the pack that was sold may have been deleted since.
 * `SoldPacks` is built from variants and products, and `of` must find either the sold pack or a
 * living row that stands for the same goods, its heir. The table pairs near matches with near
 * misses, so that loosening one criterion breaks a case. The last two tests cover goods that have
 * no pack to go to, and how many units `takenIn` lets into stock.
 */
import { expect, test } from "vitest";
import type { ProductHeader, Variant } from "../records/product";
import type { CartLine } from "../records/sale";
import { SoldPacks, takenIn } from "./soldPacks";

const GONE = { deletedAt: "2026-12-30T10:00:00.000Z" };
const [EAN, OTHER_EAN] = ["8961014001230", "8961014001247"];
/**
 * The line's `productId` is the id of a variant, here `pack(1)`, whereas a variant's own
 * `productId` of 10 points to its product.
 */
const line = { cartId: "1-", productId: 1, name: "Panadol", sku: "1001", quantity: 2, price: 50 } as CartLine;
/**
 * What the line itself says of its pack, for cases where the sold variant is not in the list at
 * all.
 */
const ofBatch: Partial<CartLine> = { size: "10s · Batch B7 · Exp 06/2027", batch: "B7", expiry: "2027-06" };

const product = (id: number, name = "Panadol", more: Partial<ProductHeader> = {}) =>
  ({ id, name, ...more }) as ProductHeader;
type Pack = Partial<Omit<Variant, "attributes">> & { attributes?: Record<string, string> | null };
/**
 * The SKU follows the id, so `pack(2)` has 1002 and shares the line's SKU only where a case sets
 * it to 1001.
 */
const pack = (id: number, more: Pack = {}) =>
  ({ id, productId: 10, sku: `100${id}`, barcode: "", stock: 0, ...more }) as Variant;
const B7 = { batch_no: "B7", expiry_date: "2027-06", pack_size: "10s" };

/**
 * The wholesale price differs from that of its heir in the table, 40 against 45, to show that a
 * price does not tell packs apart.
 */
const sold = pack(1, { ...GONE, attributes: { ...B7, wholesale_price: "40" } });
const PANADOL = [product(10)];
/**
 * The new product's name differs in case and spaces, which must not keep it from being recognised.
 */
const ENTERED_ANEW = [product(10, "Panadol", GONE), product(20, " panadol ")];

// The last column is the id of the variant expected, undefined where no pack may take the goods. A
// date of 2027-06 equals 2027-06-30 but not 2027-07, and a matching SKU does not outweigh another
// pack size. A serial number does outweigh a changed product name.
test.each<[string, readonly Variant[], readonly ProductHeader[], Partial<CartLine>, number | undefined]>([
  ["the pack that was sold", [pack(1), pack(2)], PANADOL, {}, 1],
  ["another row of the same batch", [sold, pack(2, { attributes: { ...B7, wholesale_price: "45" } })], PANADOL, {}, 2],
  [
    "the same date, written otherwise",
    [sold, pack(2, { attributes: { ...B7, expiry_date: "2027-06-30" } })],
    PANADOL,
    {},
    2,
  ],
  ["another row of an old backup", [pack(1, { ...GONE, attributes: null }), pack(2)], PANADOL, {}, 2],
  ["not another batch", [sold, pack(2, { attributes: { ...B7, batch_no: "B8" } })], PANADOL, {}, undefined],
  ["not another date", [sold, pack(2, { attributes: { ...B7, expiry_date: "2027-07" } })], PANADOL, {}, undefined],
  [
    "not another pack size",
    [sold, pack(2, { sku: "1001", attributes: { ...B7, pack_size: "20s" } })],
    PANADOL,
    {},
    undefined,
  ],
  ["not a deleted one", [sold, pack(2, { attributes: B7, ...GONE })], PANADOL, {}, undefined],
  [
    "not another barcode of the maker",
    [{ ...sold, barcode: EAN }, pack(2, { attributes: B7, barcode: OTHER_EAN })],
    PANADOL,
    {},
    undefined,
  ],
  [
    "the product that was entered anew, by its barcode",
    [
      { ...sold, barcode: EAN },
      pack(2, { productId: 20, attributes: B7 }),
      pack(3, { productId: 20, attributes: B7, barcode: EAN }),
    ],
    ENTERED_ANEW,
    {},
    3,
  ],
  ["the same by its SKU", [sold, pack(2, { productId: 20, attributes: B7, sku: "1001" })], ENTERED_ANEW, {}, 2],
  [
    "no product of another name",
    [sold, pack(2, { productId: 20, attributes: B7, sku: "1001" })],
    [product(10, "Panadol", GONE), product(20, "Brufen")],
    {},
    undefined,
  ],
  ["what a line tells of a pack that is gone", [pack(2, { sku: "1001", attributes: B7 })], PANADOL, ofBatch, 2],
  ["not another batch than the line tells", [pack(2, { sku: "1001" })], PANADOL, ofBatch, undefined],
  [
    "the row of the same phone, whatever it is called now",
    [
      pack(1, { ...GONE, attributes: { serial_imei: "356938035643809" } }),
      pack(2, { productId: 20, attributes: { serial_imei: " 356938035643809 " } }),
    ],
    [product(10, "Panadol", GONE), product(20, "Galaxy A15 8GB")],
    {},
    2,
  ],
])("sold goods go back to %s", (_what, variants, products, more, expected) => {
  expect(new SoldPacks(variants, products).of({ ...line, ...more })?.variant.id).toBe(expected);
});

test.each([
  ["the product", ENTERED_ANEW.slice(0, 1), "Panadol"],
  ["only the pack", PANADOL, "Panadol (10s · Batch B7 · Exp 06/2027)"],
])("where %s was deleted, it is named", (_what, products, name) => {
  // With its product deleted the bare name is enough; while the product lives on, the size has to
  // say which pack is meant.
  expect(new SoldPacks([sold], products).unstocked({ ...line, ...ofBatch }, 2)).toEqual({ name, qty: 2 });
});

test("of a phone that was entered again there is one at most", () => {
  const phone = (stock: number) => pack(2, { stock, attributes: { serial_imei: "356938035643809" } });
  // An heir with a stock of 0 takes the phone in, but at 1 or 4 it adds 0, since the phone was
  // already counted when it was entered again. The sold row itself still takes 1 on top of its 1.
  const taken = [0, 1, 4].map((stock) => takenIn({ variant: phone(stock), isHeir: true }, 1));
  expect([...taken, takenIn({ variant: phone(1), isHeir: false }, 1)]).toEqual([1, 0, 0, 1]);
});
