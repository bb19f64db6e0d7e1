/*
 * Checks which catalogue row a delivery lands on, and which price, discount and message its new
 * pack gets. Each case builds a small catalogue from `packs`, chooses a row by name or by place,
 * adds what is typed and passes the line through the functions for received units. The row that is
 * chosen and the row whose price is copied can differ, so `into` and `price` are expected
 * separately.
 */
import { expect, test } from "vitest";
import { catalogueItem } from "../../../shared/catalogue/catalogueItem";
import { localDay } from "../../../shared/day/businessDay";
import type { ProductHeader, Variant } from "../../../shared/records/product";
import { emptyLine, selectPurchaseProduct } from "./purchaseEntry";
import { purchaseGoods } from "./purchaseGoods";
import { likeNew, lowestPriceOf, newPriceOf, receivedVariants } from "./receivedUnits";

/**
 * Expiries are counted from today, so the cases do not age: a negative number has expired,
 * whenever the tests run.
 */
const inDays = (days: number) => localDay(Date.now() + days * 86_400_000);

/** A row of the catalogue, the oldest first. */
interface Pack {
  /** In so many days. */
  expires?: number;
  imei?: string;
  /**
   * The selling price. What a pack cost is the same for all of them, 100, unless the delivery
   * gives its own `cost`.
   */
  price: number;
  discount?: number;
  wholesale?: number;
}

interface Delivery {
  packs: readonly Pack[];
  /** Picked from the list, by its place in the catalogue; typed by name when not given. */
  picks?: number;
  /** What is typed for a new pack. */
  expires?: number;
  imei?: string;
  /** Typed as the price of one. */
  cost?: number;
}

interface Expected {
  /** Of which row the line is, by its place. */
  into: number;
  /** Nobody has to ask for a new batch. */
  opensFields?: boolean;
  /** Of the new pack. */
  price: number;
  /**
   * Left out where the new pack must have none, even if the pack before it had one.
   */
  discount?: number;
  /** Above it, the form says that they cost more than they sell for. */
  lowest?: number;
  /**
   * The end of the message, after its last comma. Without it, the message has to end at "added",
   * with or without "to the purchase".
   */
  says?: string;
}

const milk = (expires: number, price: number, more: Partial<Pack> = {}): Pack => ({ expires, price, ...more });
const phone = (imei: string, price: number): Pack => ({ imei, price });

// In the second case the line stays on the picked row 0, at 450, yet the new pack sells for 520
// like the batch that expires later. In the last one the newest phone sells for 25,000, less than
// the 45,000 paid now, so the price is that of the other, 52,000.
test.each<[string, Delivery, Expected]>([
  [
    "the oldest batch has expired, and the price was raised since",
    { packs: [milk(-300, 450), milk(200, 520), milk(150, 500)], expires: 400 },
    { into: 1, price: 520 },
  ],
  [
    "an older batch is picked",
    { packs: [milk(100, 450), milk(200, 520)], picks: 0, expires: 400 },
    { into: 0, price: 520 },
  ],
  [
    "all batches have expired",
    { packs: [milk(-300, 450), milk(-2, 155)], expires: 6 },
    { into: 1, opensFields: true, price: 155 },
  ],
  [
    "an expired batch is picked though there is a fresh one",
    { packs: [milk(-300, 450), milk(200, 520)], picks: 0, expires: 400 },
    { into: 0, opensFields: true, price: 520 },
  ],
  [
    "the batch before is sold off",
    { packs: [milk(30, 155, { discount: 35 })], expires: 300 },
    { into: 0, price: 155, says: "without the Rs. 35 discount of those that expire" },
  ],
  [
    "goods never keep long, and have a discount",
    { packs: [milk(2, 155, { discount: 35 })], expires: 7 },
    { into: 0, price: 155, discount: 35, lowest: 120, says: "with the Rs. 35 discount of those before" },
  ],
  [
    "goods that keep long have a discount",
    { packs: [milk(300, 155, { discount: 5, wholesale: 140 })], expires: 600 },
    { into: 0, price: 155, discount: 5, lowest: 140, says: "with the Rs. 5 discount of those before" },
  ],
  [
    "a phone is typed by name",
    { packs: [phone("S1", 40_000), phone("S2", 52_000)], imei: "S3" },
    { into: 1, price: 52_000 },
  ],
  [
    "the last phone was a used one",
    { packs: [phone("S1", 52_000), phone("S2", 25_000)], cost: 45_000, imei: "S3" },
    { into: 1, price: 52_000 },
  ],
])("what comes in when %s", (_, { packs, picks, expires, imei, cost }, expected) => {
  const header = { id: 1001, name: "Goods", status: "Active", attributes: {} } as unknown as ProductHeader;
  // The id of a variant is its place in `packs`, so `into` and `picks` can be compared with ids
  // directly. The first row has the id 0, which is a real one.
  const variants = packs.map(({ expires: days, imei: serial, price, discount = 0, wholesale }, place) => {
    const attributes = {
      ...(days !== undefined && { expiry_date: inDays(days) }),
      ...(serial && { serial_imei: serial }),
      ...(wholesale && { wholesale_price: String(wholesale) }),
    };
    return { ...{ id: place, productId: 1001, sku: `P${place}`, price, cost: 100, discount }, attributes } as Variant;
  });
  const goods = purchaseGoods(variants.map((variant) => catalogueItem(header, variant, { packName: "" })));
  // Labels end with the code in brackets, as in "(Barcode: P0)", so the place is enough to find
  // the choice.
  const choice = (id: number) => goods.choices.find(({ label }) => label.endsWith(`P${id})`))?.value ?? "";
  const chosen = selectPurchaseProduct(emptyLine(), picks === undefined ? "goods" : choice(picks), goods);
  expect([chosen.productId, Boolean(chosen.batch)]).toEqual([expected.into, Boolean(expected.opensFields)]);
  // Who types a part of its name and presses Enter gets the first one of the list.
  const first = selectPurchaseProduct(emptyLine(), goods.choices[0]?.value ?? "", goods);
  if (picks === undefined) expect([first.productId, first.serials]).toEqual([expected.into, chosen.serials]);

  // A number makes it a phone; anything else gets a batch without a number, known by its expiry
  // alone.
  const typed = imei ? { serials: imei } : { batch: { batchNo: "", expiry: inDays(expires ?? 0) } };
  const line = { ...chosen, ...typed, ...(cost && { cost }) };
  // `likeNew` tells whose price the new pack takes over, which need not be the row on the line;
  // the variant is looked up again because `receivedVariants` works with variants.
  const like = variants.find(({ id }) => id === likeNew(line, goods)?.id) as Variant;
  const received = receivedVariants(line, like, { variants, isNumbered: false }, 0);
  // `lowest` is the price itself unless a case says otherwise: 155 less a discount of 35 leaves
  // 120, while 155 less 5 would be 150 and the wholesale price of 140 lies below that.
  const { price, discount = 0, lowest = price, says } = expected;
  expect(received.variants).toMatchObject([{ price, discount, stock: 0 }]);
  expect(lowestPriceOf(line, goods)).toBe(lowest);
  const differ = packs.some((pack) => pack.price !== price);
  // A new price is told only where some pack has another one: 520 beside packs at 450 and 500, but
  // nothing where the single pack sells for 155 already.
  expect(newPriceOf(line, goods)).toBe(differ ? price - discount : undefined);
  expect(received.what).toMatch(says ? new RegExp(`, ${says}$`) : /added( to the purchase)?$/);
});
