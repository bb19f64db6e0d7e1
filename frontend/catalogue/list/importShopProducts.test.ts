// @vitest-environment jsdom
import { afterEach, expect, test } from "vitest";
import type { CounterAnswer } from "../../../shared/bridge/counterChannel";
import { getBusinessType } from "../../../shared/catalogue/businessTypes";
import type { ProductCommand } from "../../../shared/events/productCommand";
import type { Variant } from "../../../shared/records/product";
import { parseCSV } from "../../printing";
import { importShopProducts } from "./importShopProducts";
import { shopProductCsv } from "./shopProductCsv";

/**
 * The header is row 1 of the file, so the first line that a test adds is "Row 2" in the messages.
 */
const HEADER = "Barcode,Name,Brand,Sale Price,Stock Qty,Status,Product Group ID,Size\n";
/**
 * Goes through the real CSV parser and row reader, so a test can be written as plain file text. It
 * can throw by itself, before any import starts.
 */
const read = (csv: string) => {
  const { headers, rows } = parseCSV(HEADER + csv);
  return shopProductCsv(headers, rows, getBusinessType("garments"), {});
};
/**
 * Saved in capitals, while a file below writes "a1": the two must still be found equal.
 */
const saved = [{ id: 1, sku: "A1", barcode: "A1" }] as Variant[];

/** A shop server that gives these answers, then accepts everything. */
function shopServer(...answers: (CounterAnswer | Error)[]) {
  const sent: ProductCommand[] = [];
  const addProducts = async (commands: readonly ProductCommand[]) => {
    // The index doubles as the number of commands accepted before this one, which is what a partly
    // accepted piece has to report.
    for (const [saved, command] of commands.entries()) {
      sent.push(command);
      // Answers are used up one for each command, across calls. An Error loses the reply to the
      // whole call, though the commands up to there are already noted in sent.
      const answer = answers.shift() ?? { ok: true, data: null };
      if (answer instanceof Error) throw answer;
      if (!answer.ok) return { ok: true, data: { saved, refused: answer } };
    }
    return { ok: true, data: { saved: commands.length } };
  };
  window.posCounter = { addProducts } as unknown as typeof window.posCounter;
  return sent;
}
// The fake server hangs on the window and would otherwise still answer in the next test.
afterEach(() => {
  delete window.posCounter;
});

test("rows of one group become one product, and what the shop has already is skipped", async () => {
  const sent = shopServer();
  // The lines B1 and B2 share the group g and make one Belt. 250.50 becomes 25050 paisa and a
  // stock of 2.5 becomes 2500 milli. B1 is a draft, but B2 is active, so the product is active;
  // Cap has only its draft line and is not.
  const rows = read("a1,Polo,,,,,,\nB1,Belt,Indus,250.50,2.5,draft,g,S\nB2,Belt,Indus,300,,,g,M\nC1,Cap,,,,DRAFT,,");
  // Rows are counted, not products: B1, B2 and C1 make 3, though only two commands are sent.
  expect(await importShopProducts(rows, saved)).toEqual({ imported: 3, skipped: 1 });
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

/**
 * Lines with the barcodes G0, G1 and so on, all in group g. A length of 101 is one more than a
 * product may have.
 */
const group = (length: number) => Array.from({ length }, (_, index) => `G${index},Polo,,,,,g,`).join("\n");
// Where C1 stands first, it is a faultless product, so an empty sent shows that later groups are
// checked before it leaves. The last case expects row 3, the line with the wrong price, and not
// row 2, where its group begins.
test.each([
  ["Row 4: Product Group ID has conflicting product details.", "C1,Cap,,,,,,\nB1,Belt,A,,,,g,\nB2,Belt,B,,,,g,"],
  ["Row 2: A product has more than 100 variants.", group(101)],
  ["Row 3: Some variants of this product already exist.", "C1,Cap,,,,,,\nA1,Belt,,,,,g,\nA2,Belt,,,,,g,"],
  ["Row 3: Use at most two decimal places", "B1,Belt,,10,,,g,\nB2,Belt,,10.555,,,g,"],
])("%s: nothing is sent", async (sentence, csv) => {
  const sent = shopServer();
  const { imported, failure } = await importShopProducts(read(csv), saved);
  expect(String(failure)).toContain(sentence);
  expect([imported, sent.length]).toEqual([0, 0]);
});

// The reader throws this, so importShopProducts isn't even called.
test("a row without a barcode stops the file", () => {
  expect(() => read("B1,Belt,,,,,,\n,Cap,,,,,,")).toThrow("Row 3: Barcode is required for shop-server import.");
});

test("a lost answer is asked for once more with the same command; a refusal ends the import", async () => {
  const taken = { ok: false, error: "Barcode in use.", code: "BARCODE_IN_USE" } as const;
  const refused = { ok: false, error: "Not today.", code: "CLOSED" } as const;
  // B1 is lost and the piece is sent again: B1 is accepted, B2 is taken already and skipped. The
  // next piece starts with B3, which is refused, so B4 is never sent. That makes four commands: B1
  // twice, B2 and B3.
  const sent = shopServer(new Error("Connection lost."), { ok: true, data: null }, taken, refused);
  const outcome = await importShopProducts(read("B1,Belt,,,,,,\nB2,Cap,,,,,,\nB3,Tie,,,,,,\nB4,Bag,,,,,,"), []);
  expect(outcome).toMatchObject({ imported: 1, skipped: 1, failure: { message: "Not today." } });
  // The very same object, and so the same requestId too.
  expect(sent[1]).toBe(sent[0]);
  expect(sent).toHaveLength(4);
});
