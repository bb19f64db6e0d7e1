// @vitest-environment jsdom
import { afterEach, expect, test } from "vitest";
import type { CounterAnswer } from "../../../shared/bridge/counterChannel";
import type { ProductCommand } from "../../../shared/events/productCommand";
import { csvSheet } from "../../../shared/import/csvSheet";
import { matchSheet } from "../../../shared/import/modules";
import { withPackDates } from "../../../shared/import/packDates";
import { atOnce } from "../../../shared/piecewise";
import type { ProductHeader, Variant } from "../../../shared/records/product";
import { importShopProducts } from "./importShopProducts";
import { plannedProducts } from "./plannedProducts";

const HEADER = "Barcode,Name,Brand,Sale Price,Stock Qty,Status,Product Group ID,Size\n";
const saved = [{ id: 1, productId: 1, sku: "A1", barcode: "A1" }] as Variant[];
const read = (csv: string, variants = saved, products: ProductHeader[] = []) => {
  const sheet = csvSheet("", HEADER + csv);
  const mapping = matchSheet(sheet, "Products", "garments");
  return atOnce(plannedProducts(sheet, { mapping, businessTypeId: "garments", products, variants }));
};

test("goods whose barcodes have lost their zeros in a spreadsheet are in the catalogue already", () => {
  const pepsi = { id: 1, productId: 1, sku: "012000161155", barcode: "012000161155" } as Variant;
  const rows = "12000161155,Pepsi,,50,30,,,\n12000161155,Fanta,,50,30,,,";
  const { products, problems } = read(rows, [pepsi], [{ id: 1, name: "Pepsi" } as ProductHeader]);
  expect(products).toMatchObject([{ isKnown: true, count: 1 }]);
  expect(problems).toEqual([expect.stringMatching(/^Row 3: Barcode 12000161155 can be 012000161155 of "Pepsi"/)]);
});

test("a code that another article has here is named, and nothing of its row is sent", () => {
  const haldi = { id: 1, name: "Haldi" } as ProductHeader;
  const { products, notes } = read("A1,Sugar,,150,25,,,\nB1,Tea,,50,5,,,", saved, [haldi]);
  expect(notes).toContain('Row 2: barcode A1 is "Haldi" here, and "Sugar" in the file. It stays out.');
  expect(products.map(({ isKnown }) => isKnown)).toEqual([true, false]);
});

test("a distributor's list needs no barcodes, and a new batch of what the shop has comes with its purchase", () => {
  const sheet = csvSheet(
    "",
    "Name,Batch,Exp,Qty\nPanadol,P1,05/28,5\nPanadol,P2,06/28,7\nBrufen,B2,05/28,9\nBrufen,B1,05/28,9",
  );
  const brufen = { id: 1, productId: 1, sku: "1001", barcode: "1001", attributes: { batch_no: "B1" } };
  const { products, problems } = atOnce(
    plannedProducts(withPackDates(sheet, matchSheet(sheet, "Products", "pharmacy")), {
      ...{ mapping: matchSheet(sheet, "Products", "pharmacy"), businessTypeId: "pharmacy" },
      ...{ products: [{ id: 1, name: "Brufen" } as ProductHeader], variants: [brufen as unknown as Variant] },
    }),
  );
  expect(problems).toEqual([
    'Row 4: The shop has "Brufen". Enter its new batch or unit in Purchases, with what has come.',
  ]);
  expect(products).toMatchObject([
    {
      isKnown: false,
      command: { variants: [5, 7].map((qty) => ({ record: { barcode: null }, openingStockMilli: qty * 1000 })) },
    },
    { isKnown: true },
  ]);
});

test("goods whose size is written otherwise are in the catalogue already, and a second wholesaler's numbers are told", () => {
  const sheet = csvSheet("", "Code,Name,Pack Size,Rate\n,Ketchup,190g,250\n,Ketchup,1 KG,900\n101,Soap,,50");
  const mapping = matchSheet(sheet, "Products", "grocery");
  const goods = [
    { id: 1, productId: 1, sku: "1001", price: 240, attributes: { pack_size: "190 gm" } },
    { id: 2, productId: 2, sku: "101", price: 40, attributes: {} },
  ] as unknown as Variant[];
  const names = ["Ketchup", "Tea"].map((name, place) => ({ id: place + 1, name }) as ProductHeader);
  const { products, notes } = atOnce(
    plannedProducts(sheet, { mapping, businessTypeId: "grocery", products: names, variants: goods }),
  );
  expect(products.map(({ isKnown }) => isKnown)).toEqual([true, false, true]);
  expect(notes).toContainEqual(
    expect.stringMatching(/^1 row would stay out: .* take the column with these numbers out/),
  );
});

test("a price list is told that the shop keeps its prices", () => {
  const haldi = { id: 1, name: "Haldi" } as ProductHeader;
  const priced = saved.map((variant) => ({ ...variant, price: 50 }));
  const told = (price: number) =>
    read(`A1,Haldi,,${price},5,,,`, priced, [haldi]).notes.filter((note) => note.includes("keeps its price"));
  expect([told(50).length, told(60).length]).toEqual([0, 1]);
});

test("goods that were deleted here stay out while the shop has others of the list", () => {
  const gone = { id: 2, productId: 1, sku: "B1", barcode: "B1", deletedAt: "2026-12-01" } as Variant;
  const haldi = { id: 1, name: "Haldi" } as ProductHeader;
  const planned = (csv: string) => {
    const { products, notes } = read(csv, [...saved, gone], [haldi]);
    return [products.map(({ command }) => command.product.name), notes.filter((note) => note.startsWith("Row"))];
  };
  const stays = 'Row 3: this "Haldi" was deleted here. It stays out.';
  expect(planned("A1,Haldi,,150,25,,,\nB1,Haldi,,50,5,,,\nC1,Tea,,50,5,,,")).toEqual([["Haldi", "Tea"], [stays]]);
  expect(planned("B1,Haldi,,50,5,,,\nC1,Tea,,50,5,,,")).toEqual([["Haldi", "Tea"], []]);
});

/** A shop server that gives these answers, then accepts everything. */
function shopServer(...answers: (CounterAnswer | Error)[]) {
  const sent: ProductCommand[] = [];
  const addProducts = async (commands: readonly ProductCommand[]) => {
    for (const [saved, command] of commands.entries()) {
      sent.push(command);
      const answer = answers.shift() ?? { ok: true, data: null };
      if (answer instanceof Error) throw answer;
      if (!answer.ok) return { ok: true, data: { saved, refused: answer } };
    }
    return { ok: true, data: { saved: commands.length } };
  };
  window.posCounter = { addProducts } as unknown as typeof window.posCounter;
  return sent;
}
afterEach(() => {
  delete window.posCounter;
});

test("rows of one group become one product, and what the shop has already is skipped", async () => {
  const sent = shopServer();
  const rows = read("a1,Polo,,,,,,\nB1,Belt,Indus,250.50,2.5,draft,g,S\nB2,Belt,Indus,300,,,g,M\nC1,Cap,,,,DRAFT,,");
  expect(await importShopProducts(rows.products)).toEqual({ imported: 3, skipped: 1 });
  expect(sent).toMatchObject([
    {
      product: { name: "Belt", category: "General", brand: "Indus", active: true },
      variants: [
        {
          record: { barcode: "B1", pricePaisa: 25050, active: false, attributes: { size: "S" } },
          openingStockMilli: 2500,
        },
        { record: { barcode: "B2", active: true } },
      ],
    },
    { product: { name: "Cap", active: false } },
  ]);
});

const group = (length: number) => Array.from({ length }, (_, index) => `G${index},Polo,,,,,g,`).join("\n");
test.each([
  ['Row 4: Product Group ID "g" has conflicting product details', "C1,Cap,,,,,,\nB1,Belt,A,,,,g,\nB2,Belt,B,,,,g,"],
  ["Row 2: A product has more than 100 variants.", `${group(101)}\nC1,Cap,,,,,,`],
  ["Row 3: Some variants of this product already exist.", "C1,Cap,,,,,,\nA1,Belt,,,,,g,\nA2,Belt,,,,,g,"],
  ["Row 3: Use at most two decimal places", "B1,Belt,,10,,,g,\nB2,Belt,,10.555,,,g,\nC1,Cap,,,,,,"],
  ['Row 4: "Sale Price" must be a number', "C1,Cap,,,,,,\nB1,Belt,,10,,,g,\nB2,Belt,,#N/A1,,,g,"],
])("%s: its product is left out with all sizes", (sentence, csv) => {
  const { products, problems } = read(csv);
  expect(problems).toEqual([expect.stringContaining(sentence)]);
  expect(products.map(({ command }) => command.product.name)).toEqual(["Cap"]);
});

test("a lost answer is asked for once more with the same command; a refusal ends the import", async () => {
  const taken = { ok: false, error: "Barcode in use.", code: "BARCODE_IN_USE" } as const;
  const refused = { ok: false, error: "Not today.", code: "CLOSED" } as const;
  const sent = shopServer(new Error("Connection lost."), { ok: true, data: null }, taken, refused);
  const { products } = read("B1,Belt,,,,,,\nB2,Cap,,,,,,\nB3,Tie,,,,,,\nB4,Bag,,,,,,");
  const outcome = await importShopProducts(products);
  expect(outcome).toMatchObject({ imported: 1, skipped: 1, failure: { message: "Not today." } });
  expect(sent[1]).toBe(sent[0]);
  expect(sent).toHaveLength(4);
});
