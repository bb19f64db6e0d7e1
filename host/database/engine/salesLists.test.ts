/*
 * Exercises the store's sales lists on a handful of bills held in a test shop: text search,
 * filtered pages, sums, and the search rows behind them. The search test takes its expected
 * answers from the matcher imported from the frontend, so the SQL search and the search box have
 * to agree. The other tests compare with ids and sums worked out by hand from the fixtures, so a
 * changed bill, date or total shifts several expectations at once.
 */
import { expect, test } from "vitest";
import { matchesRecordSearch } from "../../../frontend/core/text/searchMatching";
import type { SalesFilter } from "../../../shared/bridge/storeChannel";
import { mobileSearches } from "../../../shared/phoneKey";
import type { SaleOrder } from "../../../shared/records/sale";
import { billSearchValues, buyerSearchValues } from "../../../shared/sale/billSearch";
import { anyOf } from "../../../shared/searchText";
import { openTestShop, temporaryFolder } from "../testShop";

const KEY = "pos_completed_orders";
/**
 * The double space in the name matters: searches such as "basmati rice" type it with one, so they
 * depend on both sides being normalised.
 */
const rice = { cartId: "1", productId: 1, name: "Basmati  Rice", sku: "R-1", barcode: "8961", quantity: 1, price: 100 };
const soap = { cartId: "2", productId: 2, name: "صابن ۱۲", sku: "S=1", quantity: 1, price: 100 };

/**
 * Day numbers become UTC dates in January 2024, so a higher day is a newer bill. Whatever a test
 * passes in `more` replaces the defaults, including the total of 100 that the sums rely on.
 */
const bill = (id: string, day: number, more: Partial<SaleOrder> & { invoiceNo?: number } = {}) => ({
  id,
  time: new Date(Date.UTC(2024, 0, day)).toISOString(),
  total: 100,
  tax: 10,
  discount: 5,
  status: "completed",
  paymentMethod: "Cash",
  items: [rice],
  ...more,
});
/**
 * Deliberately not in order of time, so a list sorted by time differs from the saved order. The
 * text 815 is the id of one bill and the invoice number of another, and "Rice" begins a product
 * name in one bill but a customer's name in INV-1.
 */
const BILLS = [
  bill("INV-4", 4, { items: [soap], total: 1250.5, paymentMethod: "Credit", customerName: "Ali Raza" }),
  bill("INV-1", 1, { status: "partially_returned", customerName: "Rice Mills", customerPhone: "0300-1" }),
  bill("INV-3", 3, {
    status: "fully_returned",
    notifiedOverride: { by: "Ali", lines: [{ name: "Urea", price: 100, notified: 90 }] },
  }),
  bill("INV-2", 2, { externalId: "candela:tblSales:9", invoiceNo: 815, items: [rice, soap], paymentMethod: "" }),
  bill("815", 5, { items: [{ ...rice, name: "Rice" }] }),
];

function openShop() {
  const shop = openTestShop();
  shop.setMany({ [KEY]: JSON.stringify(BILLS) });
  return shop;
}

const idsOf = (text: string) => (JSON.parse(text) as { id: string }[]).map(({ id }) => id);

test("a search in the store finds what every search box finds", () => {
  const shop = openShop();
  // Mixes beginnings, words in another order, whole words after "=", any place after "*", other
  // digits and lone signs. "rice 0300" needs a product and a phone number, so it depends on buyers
  // being searched.
  const searches = [
    ...["i", "INV-4", "inv 4", "=inv-4", "=inv", "*4", "*", "=", "815", "=815", "125", "1250.5", "=100", "zzz"],
    ...["rice", "basmati rice", "rice basmati", "ri ba", "=rice =basmati", "=ric basmati", "*ati *ic", "smati rice"],
    ...["صابن", "صابن 12", "12", "s=1", "=s=1", "\n", " Ali  RAZA ", "raza ali", "rice 0300", "ali 8961", "r-1 815"],
    ...[anyOf(["=inv-4", "rice basmati"]), anyOf(["zzz", "=815"]), anyOf(["zzz", "=in"])],
  ];
  // The ids are joined in the order in which they come, so the comparison below covers the order
  // of the answer as well as its members.
  const found = (search: string, searchesBuyers: boolean) =>
    idsOf(shop.querySales(KEY, { search, searchesBuyers })).join();
  const matching = (search: string, searchesBuyers: boolean) =>
    BILLS.filter((each) => {
      const values = [...billSearchValues(each), ...(searchesBuyers ? buyerSearchValues(each) : [])];
      return matchesRecordSearch(search, ...values);
    })
      .map(({ id }) => id)
      .join();
  for (const searchesBuyers of [false, true]) {
    const answers = searches.map((search) => [search, found(search, searchesBuyers)]);
    expect(answers).toEqual(searches.map((search) => [search, matching(search, searchesBuyers)]));
    // Two sides that both found nothing would also be equal. More than eight different answers
    // show that the searches really tell the bills apart.
    expect(new Set(answers.map(([, ids]) => ids)).size).toBeGreaterThan(8);
  }
});

test("a mobile number finds the bills on which it was written in another way", () => {
  const shop = openTestShop();
  // The first four are one mobile number in different spellings. The fifth differs in its last
  // digit and the sixth is a landline, so neither may turn up.
  const written = ["03017654321", "0301-7654321", "+92 301 7654321", "3017654321", "0301 7654322", "042-35761234"];
  const bills = written.map((customerPhone, place) => bill(`INV-${place + 1}`, place + 1, { customerPhone }));
  shop.setMany({ [KEY]: JSON.stringify(bills) });
  const find = (typed: string) =>
    idsOf(shop.querySales(KEY, { search: anyOf([typed, ...mobileSearches(typed)]), searchesBuyers: true })).sort();
  for (const typed of written.slice(0, 4)) expect(find(typed)).toEqual(["INV-1", "INV-2", "INV-3", "INV-4"]);
  // A landline, an incomplete number and a number inside a bill's id give no further spellings, so
  // such searches stay as typed.
  expect(["042-35761234", "0301", "INV-3017654321"].map(mobileSearches)).toEqual([[], [], []]);
});

test.each<[SalesFilter, string[]]>([
  [{}, ["815", "INV-4", "INV-3", "INV-2", "INV-1"]],
  [{ businessFrom: "2024-01-02", businessTo: "2024-01-03" }, ["INV-3", "INV-2"]],
  [{ statuses: ["completed", "partially_returned"] }, ["815", "INV-4", "INV-2", "INV-1"]],
  [{ paymentMethod: "Cash", search: "soap" }, []],
  [{ paymentMethod: "Cash" }, ["815", "INV-3", "INV-2", "INV-1"]],
  [{ isAboveRate: true }, ["INV-3"]],
])("a list of %j is read page by page, the newest first", (filter, ids) => {
  const shop = openShop();
  const page = (number: number) => shop.salesPage(KEY, { ...filter, page: number, pageSize: 2 });
  // Five ids at two a page make ceil(5 / 2) = 3 pages. An empty result still reads one page, which
  // has to come back empty with a count of 0.
  const pages = [1, 2, 3].slice(0, Math.max(1, Math.ceil(ids.length / 2))).map(page);
  expect(pages.flatMap(({ sales }) => idsOf(sales))).toEqual(ids);
  expect(pages.map(({ count }) => count)).toEqual(pages.map(() => ids.length));
  // A list that has become shorter shows its last page.
  expect(page(9)).toEqual(pages.at(-1));
});

// "rice" gives 815 alone, as its product name begins with it; INV-1 has it at the start only in
// the buyer's name, which is not searched here. From 3 to 4 January 815 drops out, so the search
// widens and reaches "Basmati  Rice" in INV-3.
test.each<[string, string, string[], SalesFilter?]>([
  ["of two words", "asmati ri", ["INV-1", "INV-2", "INV-3"]],
  ["what begins with it comes alone", "rice", ["815"]],
  ["among bills that fit the rest", "rice", ["INV-3"], { businessFrom: "2024-01-03", businessTo: "2024-01-04" }],
  ["a whole name stays one", "=ric", []],
])("where nothing begins with a text, it is found anywhere inside: %s", (_, search, ids, days) => {
  const shop = openShop();
  const filter = { ...days, search, orWithin: true };
  // List, count and sums must widen alike. Each bill expected here has a total of 100, which makes
  // the sum a second count.
  expect(idsOf(shop.querySales(KEY, filter)).sort()).toEqual(ids);
  expect(shop.salesPage(KEY, { ...filter, page: 1, pageSize: 1 }).count).toBe(ids.length);
  expect(shop.salesSums(KEY, filter).total).toBe(ids.length * 100);
});

test("what a list shows follows every change of a bill", () => {
  const shop = openShop();
  const cheaper = bill("INV-4", 4, { items: [{ ...rice, name: "Flour" }], total: 70 });
  shop.patch({ [KEY]: { upsert: [JSON.stringify(cheaper)], remove: ["INV-1"] } }, {}, true);
  expect(idsOf(shop.querySales(KEY, { search: "flour" }))).toEqual(["INV-4"]);
  expect(idsOf(shop.querySales(KEY, { search: "1250" }))).toEqual([]);
  expect(shop.salesPage(KEY, { page: 1, pageSize: 9 }).count).toBe(4);
  // Four bills are left: 70 + 3 × 100 = 370, with tax 4 × 10 and discounts 4 × 5. INV-3 is the one
  // returned bill, since INV-1 went with the patch.
  expect(shop.salesSums(KEY, {})).toEqual({ total: 370, tax: 40, discounts: 20, returned: 1 });
});

test("the sales of an older version are made searchable once", () => {
  const folder = temporaryFolder();
  const clock = () => Date.UTC(2024, 1);
  const shop = openTestShop({ clock }, folder);
  shop.setMany({ [KEY]: JSON.stringify(BILLS.slice(3)) });
  // An import keeps the lines of its sales only in rows of their own.
  const entries = { [KEY]: JSON.stringify(BILLS) };
  shop.importConnection.transaction(() => shop.restoreImport(entries, () => undefined, { auditRows: false }))();
  const rows = (database = shop) => database.importConnection.prepare("SELECT * FROM sale_search ORDER BY id").all();
  const before = rows();
  expect(before).toHaveLength(BILLS.length);
  // Without the table and the record of its migration, the folder looks like one that never had
  // search rows. Opening it again has to rebuild them equal to those written before, for saved and
  // imported bills alike.
  shop.importConnection.exec("DROP TABLE sale_search; DELETE FROM storage_migrations WHERE id = 'sale_search_v1'");
  shop.close();
  expect(rows(openTestShop({ clock }, folder))).toEqual(before);
});
