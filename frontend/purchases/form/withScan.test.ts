/*
 * Feeds lists of codes through withScan against small made-up catalogues and checks the rows that
 * a delivery ends with. The fixed cases share the catalogue SHOP and compare rows as short texts,
 * while others start from a saved row or compare a received delivery with a pending one. The last
 * test makes up thousands of deliveries, answers what the rows ask for and checks that each number
 * ended with its own model. The result of one scan must go into the next, as it holds the
 * questions still open.
 */
import { expect, test } from "vitest";
import { catalogueItem } from "../../../shared/catalogue/catalogueItem";
import type { ProductHeader, Variant } from "../../../shared/records/product";
import { type Dice, dice } from "../../../shared/testing/dice";
import { type EntryLine, emptyLine, isModelOpen, numbersOf } from "./purchaseEntry";
import { type PurchaseGoods, purchaseGoods } from "./purchaseGoods";
import { isAsking, type Scans, withScan } from "./withScan";

/**
 * What is left out counts as empty, but the sku falls back to the serial and then to the barcode,
 * and the cost to 100. A row with a serial is one single phone or laptop.
 */
interface Row {
  name: string;
  color?: string;
  barcode?: string;
  serial?: string;
  sku?: string;
  cost?: number;
}

/** Rows of one name are one product. */
function goodsOf(rows: readonly Row[]): PurchaseGoods {
  // Product ids go by the first place of a name: both rows of Galaxy A15 in SHOP get 1001, and
  // Redmi 13 gets 1002. Variant ids count the rows from 1.
  const names = [...new Set(rows.map(({ name }) => name))];
  return purchaseGoods(
    rows.map(({ name, color = "", barcode = "", serial = "", sku = serial || barcode, cost = 100 }, place) => {
      const header = { id: 1001 + names.indexOf(name), name, status: "Active", attributes: {} };
      const attributes = { ...(color && { color }), ...(serial && { serial_imei: serial }) };
      const variant = { id: place + 1, productId: header.id, sku, barcode, price: 150, cost, stock: 0, attributes };
      return catalogueItem(header as unknown as ProductHeader, variant as unknown as Variant, { packName: "" });
    }),
  );
}

function scanned(
  codes: readonly string[],
  goods: PurchaseGoods,
  status: "Received" | "Pending" = "Received",
  items: readonly EntryLine[] = [emptyLine()],
) {
  // Each result replaces the scans wholly, so what withScan leaves out of it, such as an answered
  // question, is forgotten before the next code.
  let after: Scans & { items: readonly EntryLine[] } = { items };
  for (const code of codes) after = withScan({ items: after.items, status }, after, code, goods);
  return after;
}

const [BLACK, BLUE, CHARGER, UNKNOWN] = ["8806090000011", "8806090000028", "6901443000015", "8806090000035"];
const A25 = "8806090000059";
/**
 * Eight digits of type and seven of unit make 15: imei(1, 5) is 350000010000005.
 */
const imei = (type: number, unit: number) => `${35_000_000 + type}${String(unit).padStart(7, "0")}`;

const SHOP: readonly Row[] = [
  { name: "Galaxy A15", color: "Black", barcode: BLACK, serial: imei(1, 1), sku: imei(1, 1) },
  { name: "Galaxy A15", color: "Black", serial: imei(1, 2) },
  { name: "Redmi 13", barcode: BLUE },
  { name: "Charger", barcode: CHARGER },
  { name: "Vivo", serial: imei(2, 1) },
  { name: "Galaxy A25", barcode: A25, serial: imei(3, 1) },
  { name: "ThinkPad", barcode: "1953480000010", serial: "PF3AAAAA" },
];

// Each case has a title, the codes in their order and the rows expected. In the second, the number
// opens a row for its known type, and the first barcode only confirms that row. The next barcode
// therefore belongs to another box and makes the row ask, so it takes imei(9, 6) although the shop
// has no phone of that type.
test.each<[string, readonly string[], readonly string[]]>([
  ["a barcode and its number", [BLACK, imei(1, 5)], [`Galaxy A15: ${imei(1, 5)}`]],
  [
    "a number and its barcode, and the next box",
    [imei(1, 5), BLACK, BLACK, imei(9, 6)],
    [`Galaxy A15: ${imei(1, 5)} ${imei(9, 6)}`],
  ],
  ["numbers alone, of a type that is known", [imei(1, 5), imei(1, 6)], [`Galaxy A15: ${imei(1, 5)} ${imei(1, 6)}`]],
  ["a number that nobody knows", [imei(7, 1)], [`${imei(7, 1)}: ${imei(7, 1)}`]],
  [
    "the barcode of one that came by quantity",
    [imei(7, 1), BLUE, BLUE, imei(7, 2)],
    [`Redmi 13: ${imei(7, 1)} ${imei(7, 2)}`],
  ],
  [
    "a colour that nobody knows",
    [UNKNOWN, imei(1, 7), UNKNOWN, imei(1, 8)],
    [`${UNKNOWN}: ${imei(1, 7)} ${imei(1, 8)}`],
  ],
  [
    "chargers, and a phone that is known",
    [CHARGER, imei(1, 5), BLACK, CHARGER],
    ["2 × Charger", `Galaxy A15: ${imei(1, 5)}`],
  ],
  [
    "several chargers, and a phone that isn't",
    [CHARGER, CHARGER, imei(7, 1), UNKNOWN],
    ["2 × Charger", `${UNKNOWN}: ${imei(7, 1)}`],
  ],
  ["a number again, for the box that asks", [imei(1, 5), UNKNOWN, imei(1, 5)], [`${UNKNOWN}: ${imei(1, 5)}`]],
  [
    "a phone that comes back, and new ones behind it",
    [imei(1, 2), imei(1, 5), imei(1, 6)],
    ["1 × Galaxy A15", `Galaxy A15: ${imei(1, 5)} ${imei(1, 6)}`],
  ],
  ["the barcode of a phone that comes back", [BLACK, imei(1, 2)], ["1 × Galaxy A15"]],
  [
    "phones that came in under another model, one of them twice",
    [A25, imei(1, 2), A25, imei(1, 1), A25, imei(1, 2)],
    [`Galaxy A25: ${imei(1, 2)} ${imei(1, 1)}`],
  ],
  [
    "one that came in under another model, and one that didn't",
    [A25, imei(1, 2), imei(1, 1)],
    [`Galaxy A25: ${imei(1, 2)}`, "1 × Galaxy A15"],
  ],
  ["laptops", ["1953480000010", "PF3BBBBB", "PF3CCCCC"], ["ThinkPad: PF3BBBBB PF3CCCCC"]],
  ["labels that nobody knows", ["AB-12", UNKNOWN, "AB-13"], ["1 × AB-12", `1 × ${UNKNOWN}`, "1 × AB-13"]],
  ["a known phone whose barcode nobody has entered", [imei(2, 5), UNKNOWN], [`Vivo: ${imei(2, 5)}`]],
])("%s", (_, codes, expected) => {
  const { items } = scanned(codes, goodsOf(SHOP));
  // Each number in serials has a space behind it, hence the trim.
  const texts = items.map(({ serials, qty, name }) =>
    serials === undefined ? `${qty} × ${name}` : `${name}: ${serials.trim()}`,
  );
  expect(texts).toEqual(expected);
});

test("a phone that was missing in a saved delivery takes the place of none in it, and one of a wrong model leaves its row", () => {
  // The id 2 is that of the second row in SHOP, a single phone with its own serial. rowFor passes
  // over such a row while it has no serials, so new numbers must open another one.
  const saved = { ...emptyLine(), productId: 2, name: "Galaxy A15", sku: imei(1, 2) };
  for (const codes of [
    [imei(7, 1), BLACK],
    [BLACK, imei(7, 1)],
    [imei(1, 5), BLACK],
  ]) {
    const { items } = scanned(codes, goodsOf(SHOP), "Received", [saved]);
    expect(items.map(numbersOf)).toEqual([[], codes.filter((code) => code !== BLACK)]);
  }
  // Here the number is that of the saved phone itself, scanned behind the barcode of an A25.
  // withKnownUnit drops the phone's own row and puts the number into the one that asks, so a
  // single row is left.
  const { items } = scanned([A25, imei(1, 2)], goodsOf(SHOP), "Received", [saved]);
  expect(items.map(({ name, serials }) => [name, serials])).toEqual([["Galaxy A25", `${imei(1, 2)} `]]);
});

test("in a grocery, a delivery is scanned as an order is: by the piece", () => {
  const goods = goodsOf([
    { name: "Lux", barcode: BLACK },
    { name: "Tea", barcode: "1001" },
  ]);
  const { pick } = dice(5);
  const codes = Array.from({ length: 200 }, () => pick([BLACK, "1001", UNKNOWN, "AB-12", "8806090000042"]));
  // Pending codes go straight to withPiece, received ones first through the search for numbers and
  // barcodes. Where no goods have serials both must end alike, also for unknown codes. Keys are
  // left out of the comparison.
  const lines = (status: "Received" | "Pending") => scanned(codes, goods, status).items.map(({ key, ...line }) => line);
  expect(lines("Received")).toEqual(lines("Pending"));
});

interface Model {
  name: string;
  barcode: string;
  /** The first digits of its IMEIs. */
  types: readonly number[];
  rows: readonly Row[];
}

/** Phones with numbers in the catalogue, with or without their barcode, by quantity so far, or not there at all. */
function randomModels({ below, chance }: Dice, haveSameTypes: boolean): Model[] {
  return Array.from({ length: 2 + below(4) }, (_, place) => {
    const barcode = `880609000${place}000`;
    // With types of their own, the model at place 1 has 2 and perhaps 3, and the one at place 2
    // has 4 and perhaps 5, so none overlap. Otherwise several models can draw the same type, and
    // an IMEI alone can't tell them apart.
    const type = haveSameTypes ? below(2) : place * 2;
    const types = [type, ...(chance(0.3) ? [type + 1] : [])];
    const name = `Phone ${place}`;
    // Units stay below 100, while the boxes scanned later count from 101, so no scanned number is
    // that of a phone already in the catalogue.
    const units = Array.from({ length: 1 + below(3) }, (_, unit) => ({ name, serial: imei(type, place * 10 + unit) }));
    const [first, ...others] = units;
    const kinds: readonly (readonly Row[])[] = [
      [{ ...first, name, barcode }, ...others],
      haveSameTypes ? [] : units,
      [{ name, barcode }],
      [{ name, barcode }, ...units],
      [],
    ];
    return { name, barcode, types, rows: kinds[below(kinds.length)] ?? [] };
  });
}

test.each([
  ["both codes of a box are scanned, and nobody looks at the screen", { scansBoth: true, looks: false }],
  ["the second code is scanned when it is asked for", { scansBoth: false, looks: true }],
  [
    "several models have the same type, and the number is scanned again when it is asked for",
    { scansBoth: true, looks: true },
  ],
])("phones come to their model, whichever code is seen first: %s", (_, { scansBoth, looks }) => {
  for (let seed = 1; seed <= 4_000; seed += 1) {
    const throws = dice(seed);
    const { below, chance, pick } = throws;
    const models = randomModels(throws, scansBoth && looks);
    const goods = goodsOf([...models.flatMap(({ rows }) => rows), { name: "Charger", barcode: CHARGER }]);
    const codes: string[] = [];
    const brought = new Map<string, Model>();
    let chargers = 0;
    let after = scanned([], goods);
    const scan = (code: string) => {
      codes.push(code);
      after = withScan({ items: after.items, status: "Received" }, after, code, goods);
    };
    // The row of a model that the catalogue doesn't know is named by its barcode.
    const isOf = (line: EntryLine | undefined, { barcode, name }: Model) =>
      line?.name === barcode || line?.name === name;

    for (let box = 1 + below(12); box > 0; box -= 1) {
      if (chance(0.2)) {
        scan(CHARGER);
        chargers += 1;
        continue;
      }
      const model = pick(models);
      const number = imei(pick(model.types), 100 + box);
      brought.set(number, model);
      // Behind the barcode of a charger, a number that nobody knows is taken for one of its own.
      const isBarcodeFirst = codes.at(-1) === CHARGER || chance(0.5);
      const [first, second] = isBarcodeFirst ? [model.barcode, number] : [number, model.barcode];
      scan(first);
      if (scansBoth) scan(second);
      if (!looks) continue;
      // One answer can lead to another question, so there are up to three rounds. A row whose
      // model is open gets the barcode, and one of this model that asks gets the number again.
      // Where one code is scanned per box, hasNumber means that the barcode was taken for the box
      // before, so this box's number is still due.
      for (let more = 3; more > 0; more -= 1) {
        const asking = after.items.find((line) => isAsking(line, after));
        const isOpen = after.items.some((line) => isModelOpen(line) && numbersOf(line).includes(number));
        if (isOpen) scan(model.barcode);
        else if (isOf(asking, model) || (!scansBoth && after.hasNumber)) scan(number);
      }
    }
    const wrong = [...brought].flatMap(([number, model]) => {
      const line = after.items.find((each) => numbersOf(each).includes(number));
      return isOf(line, model) ? [] : `${number}, ${model.name}: ${line?.name}`;
    });
    const numbers = after.items.flatMap(numbersOf);
    const counted = after.items.filter(({ name }) => name === "Charger").reduce((sum, { qty }) => sum + qty, 0);
    // The counts catch numbers that are lost or stand in two rows, and chargers miscounted. Seed
    // and codes stand on both sides, so a failure prints them.
    expect([seed, codes, wrong, numbers.length, counted]).toEqual([seed, codes, [], brought.size, chargers]);
  }
});
