// @vitest-environment jsdom
import { afterEach, expect, test } from "vitest";
import { checkRows } from "../../../shared/catalogue/import/readRows";
import type { ProductCommand } from "../../../shared/events/productCommand";
import { csvSheet } from "../../../shared/import/csvSheet";
import { matchSheet } from "../../../shared/import/modules";
import { withPackDates } from "../../../shared/import/packDates";
import { atOnce } from "../../../shared/piecewise";
import type { ProductHeader, Variant } from "../../../shared/records/product";
import { changedProducts } from "./changedProducts";
import { importShopProducts, type ShopImport } from "./importShopProducts";
import { plannedProducts } from "./plannedProducts";

/**
 * One variant in the shop. `more` overrides the defaults that `planned` gives it, such as its
 * attributes or `deletedAt`.
 */
type Goods = [name: string, code: string, more?: Partial<Variant>];

/** Reads a list in a shop that has these goods. Those with one name are one product. */
function planned(csv: string, goods: readonly Goods[] = [], type = "garments") {
  // A product's id is its place in this list, and variants find their product by the same place:
  // two goods named "Polo" both get that one's `productId`.
  const names = [...new Set(goods.map(([name]) => name))];
  // Ids as the server's goods carry them here: the first product is `mc:p0`, and the commands
  // further down name it `p0`, with revision 3 as the one they expect.
  const ofServer = (id: string) => ({ externalId: `mc:${id}`, serverRevision: 3, status: "Active" });
  const products = names.map((name, id) => ({
    ...{ id, name, category: "", brand: "", description: "", image: "", attributes: {}, supplierId: null },
    ...ofServer(`p${id}`),
  })) as unknown as ProductHeader[];
  // Each starts at price 50, cost 40 and stock 9, so a file that says 50 changes no price. `more`
  // is spread last, or the defaults would win over it.
  const variants = goods.map(([name, code, more], id) => ({
    ...{ id, productId: names.indexOf(name), sku: code, barcode: code, price: 50, cost: 40, discount: 0, stock: 9 },
    ...{ lowStockLimit: 0, attributes: {}, ...ofServer(`v${id}`), ...more },
  })) as unknown as Variant[];
  const read = csvSheet("", csv);
  const mapping = matchSheet(read, "Products", type);
  const sheet = withPackDates(read, mapping);
  const context = { mapping, businessTypeId: type, products, variants };
  // Checking comes first, since the plan takes its good rows and its problems. `atOnce` runs both
  // piecewise steps to their end, so the tests get the result without waiting.
  const plan = atOnce(plannedProducts(sheet, atOnce(checkRows(sheet.rows, context)), context));
  // `news` names the new products in the order they would be sent. `said` puts the row number of
  // the sheet before each problem: the header is row 1, so the first goods stand in row 2. The
  // lines are sorted as text, which would put "10:" before "2:".
  return {
    ...plan,
    news: plan.commands.map(({ product: { name } }) => name),
    said: Array.from(plan.problems, ([place, issue]) => `${sheet.rowNumbers[place]}: ${issue}`).sort(),
  };
}

const GROUPED = "Barcode,Name,Brand,Sale Price,Product Group ID,Size";
/**
 * Rows of one product in group g, with codes from G0 up. 101 of them are one more than a product
 * may have.
 */
const group = (length: number) => Array.from({ length }, (_, index) => `G${index},Polo,,,g,`).join("\n");

// Each case gives its title, the file, what the shop has and a part of each expected problem, in
// sorted order. In the grouped cases one bad row keeps its whole product out, and the good rows
// name the bad one's number.
test.each<[string, string, Goods[], string[]]>([
  ["another article's barcode", "Barcode,Name\nA1,Sugar", [["Haldi", "A1"]], ['2: Barcode A1 belongs to "Haldi"']],
  [
    "goods that were deleted",
    "Barcode,Name\nA1,Haldi\nB1,Salt",
    [
      ["Haldi", "A1"],
      ["Salt", "B1", { deletedAt: "2026-12-01" }],
    ],
    ['3: "Salt" was deleted in this shop'],
  ],
  [
    "an article's second line",
    "Barcode,Name,Qty\nB1,Belt,5\nB1,Belt,7",
    [],
    ["3: Barcode B1 appears more than once in this file: only its first row counts"],
  ],
  [
    "a new size of the shop's goods",
    `${GROUPED}\nA1,Polo,,60,g,S\nA2,Polo,,60,g,M`,
    [["Polo", "A1", { attributes: { size: "S" } }]],
    ['3: The shop has "Polo". Add its new size in Products'],
  ],
  ["more than 100 variants", `${GROUPED}\n${group(101)}`, [], Array(101).fill("A product can't have more than 100")],
  [
    "one bad row, all of its product",
    `${GROUPED}\nB1,Belt,,10,g,S\nB2,Belt,,#N/A,g,M\nB3,Belt,,10,g,L`,
    [],
    [
      "2: A product comes in with all its rows, and row 3 has a problem",
      '3: "Sale Price" holds #N/A',
      "4: A product comes in with all its rows, and row 3 has a problem",
    ],
  ],
  [
    "two products in one group",
    `${GROUPED}\nB1,Belt,A,,g,\nB2,Belt,B,,g,`,
    [],
    ["2: A product comes in with all its rows, and row 3 has a problem", '3: Product Group ID "g" has conflicting'],
  ],
])("what stays out of the shop server is said by its row: %s", (_, csv, goods, expected) => {
  // A sound product is added to each file: whatever stays out must not hold it back.
  const { said, news } = planned(`${csv}\nC1,Cap`, goods);
  // Lengths are compared as well, so a problem that no case expects fails the test.
  expect(said).toEqual(expected.map((each) => expect.stringContaining(each)));
  expect(news).toContain("Cap");
});

test("a new batch of what the shop has comes with its purchase, and a new medicine with all of its batches", () => {
  // Rows 2 and 3 are a medicine the shop lacks, row 4 a new batch of its Brufen, and row 5 the
  // batch B1 it has already.
  const list = "Name,Batch,Exp,Qty\nPanadol,P1,05/28,5\nPanadol,P2,06/28,7\nBrufen,B2,05/28,9\nBrufen,B1,05/28,9";
  const { commands, said, replaced } = planned(
    list,
    [["Brufen", "1001", { attributes: { batch_no: "B1" } }]],
    "pharmacy",
  );
  expect(said).toEqual(['4: The shop has "Brufen". Enter its new batch or unit in Purchases, with what has come']);
  // Row 5 is the one match. Its quantity of 9 brings no stock, since the plan sets `newStock` to
  // 0.
  expect(replaced).toMatchObject({ count: 1, newStock: 0 });
  // Both batches of Panadol go in one command with their opening stock in thousandths: 5 becomes
  // 5000. Brufen has no command.
  expect(commands).toMatchObject([
    { variants: [5, 7].map((qty) => ({ record: { barcode: null }, openingStockMilli: qty * 1000 })) },
  ]);
});

test("goods without a code come after those of the file, whose codes they would be given", () => {
  // Sorting looks only at whether a code is missing, and a stable sort leaves Haldi before Salt as
  // in the file.
  expect(planned("Barcode,Name\n,Haldi\n1001,Belt\n,Salt").news).toEqual(["Belt", "Haldi", "Salt"]);
});

test("what a formula has worked out is rounded, and the rows of one group become one product", () => {
  const { commands } = planned(
    "Barcode,Name,Brand,Sale Price,Stock Qty,Status,Product Group ID,Size\nB1,Belt,Indus,206.0417,2.5,draft,g,S\nB2,Belt,Indus,300,,,g,M",
  );
  // 206.0417 becomes 20604 paisa, and 2.5 becomes 2500 thousandths. The draft size is inactive,
  // but the product is active because its other size is. Without a category column it goes to
  // "General".
  expect(commands).toMatchObject([
    {
      product: { name: "Belt", category: "General", brand: "Indus", active: true },
      variants: [
        {
          record: { barcode: "B1", pricePaisa: 20604, active: false, attributes: { size: "S" } },
          openingStockMilli: 2500,
        },
        { record: { barcode: "B2", active: true } },
      ],
    },
  ]);
});

test("new prices go to what the shop has by its revision, with a cost that came since, and nothing else", () => {
  const plan = planned("Barcode,Name,Rate,Qty\nA1,Haldi,65,70\nB1,Salt,50,70", [
    ["Haldi", "A1"],
    ["Salt", "B1"],
  ]);
  // Both quantities differ from the stored 9, yet stock is no column to replace: the plan filters
  // it out.
  expect(plan.replaced.columns.map(({ field }) => field)).toEqual(["price"]);
  // The cost rises from 40 to 45 after the plan was made. The edit has to carry 4500 paisa, or a
  // change of price would put the old cost back.
  const newest = plan.variants.map((variant) => ({ ...variant, cost: 45 }));
  const edits = atOnce(changedProducts(plan, { newest, suppliers: [] }, new Set(["price"])));
  // Salt costs 50 in the file and in the shop, so Haldi's is the one edit.
  expect(edits).toMatchObject([
    {
      sourceProduct: { id: "p0", expectedRevision: 3 },
      variants: [
        { record: { id: "v0", expectedRevision: 3, pricePaisa: 6500, costPaisa: 4500 }, openingStockMilli: 0 },
      ],
    },
  ]);
});

type Refused = { error: string; code?: string };

/** A shop server that gives these answers, one for each product, then accepts everything. */
function shopServer(...answers: (Refused | Error | undefined)[]) {
  // The caller gets this same array and sees it fill. A command is noted before its answer, so
  // lost and refused ones are in it too.
  const sent: ProductCommand[] = [];
  const addProducts = async (commands: readonly ProductCommand[]) => {
    // The index of a command is also the number accepted before it, which is what `saved` reports
    // on a refusal. The commands after a refused one are not reached.
    for (const [saved, command] of commands.entries()) {
      sent.push(command);
      // An `undefined` answer accepts the product, and so does a list that has run out.
      const refused = answers.shift();
      if (refused instanceof Error) throw refused;
      if (refused) return { ok: true, data: { saved, refused } };
    }
    return { ok: true, data: { saved: commands.length } };
  };
  window.posCounter = { addProducts } as unknown as typeof window.posCounter;
  return sent;
}
// The bridge hangs on the shared `window`, so without this a test could meet the answers left by
// the one before.
afterEach(() => {
  delete window.posCounter;
});

test("one refused product holds up no other; where the server is away, the same commands go again", async () => {
  const { commands } = planned("Barcode,Name\nB1,Belt\nB2,Cap\nB3,Tie\nB4,Bag");
  const taken = { error: "Barcode B2 is on Hat.", code: "BARCODE_IN_USE" };
  // In order: Belt is lost, Belt is taken on the second try, Cap is refused by its barcode, Tie is
  // taken, and Bag meets a refusal that isn't about one product, which stops the import.
  const sent = shopServer(new Error("Lost."), undefined, taken, undefined, { error: "Not now.", code: "NO_ANSWER" });
  let reached: ShopImport = { left: commands, saved: [], refused: [] };
  // Each call starts from what the last progress left. Progress is told before the import stops,
  // so `reached` then holds Bag alone as left.
  const send = () => importShopProducts(reached, (now) => (reached = now));
  await expect(send()).rejects.toThrow("Import stopped after 2 products. Not now. Press Import");
  // Belt went twice as the same command, so its id lets the server take it once.
  expect(sent[1]).toEqual(sent[0]);
  const again = shopServer({ error: "Changed.", code: "REVISION_CONFLICT" });
  expect(await send()).toMatchObject({
    left: [],
    saved: [{ product: { name: "Belt" } }, { product: { name: "Tie" } }],
    refused: ['"Cap" stays out: Barcode B2 is on Hat.', expect.stringContaining('"Bag" stays out: it was changed')],
  });
  // The second run sends Bag alone, under the id it had from the plan. Belt and Tie are not sent
  // again.
  expect(again.map(({ requestId }) => requestId)).toEqual([commands[3]?.requestId]);
});

test("a picture that can't be sent keeps the new price of its own product back, and no other", async () => {
  const plan = planned("Barcode,Name,Rate\nA1,Haldi,65\nB1,Salt,60\nC1,Tea,70", [
    ["Haldi", "A1"],
    ["Salt", "B1"],
    ["Tea", "C1"],
  ]);
  // Salt alone gets a picture by its address, which can't be sent on to the server. The edits
  // below are made from these products.
  const products = plan.products.map((product, at) =>
    at === 1 ? { ...product, image: "https://old.shop/1.png" } : product,
  );
  const stored = { newest: plan.variants, suppliers: [] };
  const left = atOnce(changedProducts({ ...plan, products }, stored, new Set(["price"])));
  shopServer();
  // Haldi goes by itself, because the piece breaks off before Salt. The next piece begins with
  // Salt and is refused without being sent, and Tea follows in a third.
  expect(await importShopProducts({ left, saved: [], refused: [] }, () => undefined)).toMatchObject({
    saved: [{ product: { name: "Haldi" } }, { product: { name: "Tea" } }],
    refused: ['"Salt" stays as it was: Select the product image again to share it with the counters.'],
  });
});
