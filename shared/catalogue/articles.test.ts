/*
 * Checks how stock rows of one product are grouped into the articles a shop sells. Each case lists
 * rows, which become catalogue items under a shared header, are grouped as of a fixed day and are
 * reduced to title, stock, limit and next row to sell. The expected lists are compared with those
 * tuples.
 */
import { expect, test } from "vitest";
import type { ProductHeader, Variant } from "../records/product";
import { articlesOf, articleTitle, soldNext } from "./articles";
import { catalogueItem } from "./catalogueItem";

/**
 * Fixed, so expiry doesn't depend on the clock: a batch marked "2026-02" is past, while "2026-03"
 * still counts on the 14th.
 */
const TODAY = "2026-03-14";
/**
 * The unit shows up in titles: a `pack_size` of "5" gives "Rice (5 kg)".
 */
const header = { id: 1, name: "Rice", status: "Active", attributes: { unit: "kg" } } as unknown as ProductHeader;

type Row = [stock: number, attributes: Record<string, string>, more?: Partial<Variant>];

/** What the shop has of each article: its name, its pieces, their limit, and which row is sold next. */
function articles(rows: readonly Row[]) {
  // Ids are places counted from 1, so the last number of an expected tuple names a row. `more` is
  // spread last to override the defaults, such as the limit of 5.
  const items = rows.map(([stock, attributes, more], place) =>
    catalogueItem(header, { id: place + 1, productId: 1, stock, lowStockLimit: 5, attributes, ...more } as Variant, {
      packName: "",
    }),
  );
  return articlesOf(items, TODAY).map((article) => [
    articleTitle(article),
    article.stock,
    article.lowStockLimit,
    soldNext(article, TODAY).id,
  ]);
}

const phone = (serial_imei: string, color = "Black") => ({ serial_imei, color });
const batch = (batch_no: string, expiry_date: string) => ({ batch_no, expiry_date });

// In the batches case, 8 + 1.1 + 0 gives 9.1 and the highest limit is 10. Row 3 expires first but
// is empty, so row 2 is sold next.
test.each<[string, Row[], unknown[]]>([
  [
    "phones by model and colour, whichever were sold",
    [
      [0, phone("1")],
      [1, phone("2")],
      [1, phone("3")],
      [1, phone("4", "Blue")],
    ],
    [
      ["Rice (Black)", 2, 5, 2],
      ["Rice (Blue)", 1, 5, 4],
    ],
  ],
  [
    "phones that are all sold",
    [
      [0, phone("1")],
      [0, phone("2")],
    ],
    [["Rice (Black)", 0, 5, 1]],
  ],
  [
    "batches together, against the highest limit, the first to expire sold next",
    [
      [8, batch("B", "2027-06"), { lowStockLimit: 10 }],
      [1.1, batch("A", "2026-06")],
      [0, batch("C", "2026-04")],
    ],
    [["Rice", 9.1, 10, 2]],
  ],
  [
    "an expired batch counts for nothing",
    [
      [9, batch("A", "2026-02")],
      [2, batch("B", "2026-03")],
    ],
    [["Rice", 2, 5, 2]],
  ],
  ["nor does it where there is no other", [[9, batch("A", "2026-02")]], [["Rice", 0, 5, 1]]],
  [
    "goods from before the first batch",
    [
      [3, {}],
      [4, batch("A", "2027-01")],
    ],
    [["Rice", 7, 5, 2]],
  ],
  [
    "packs and sizes apart",
    [
      [2, { pack_size: "5" }],
      [3, { pack_size: "10" }],
      [4, { size: "XL" }],
    ],
    [
      ["Rice (5 kg)", 2, 5, 1],
      ["Rice (10 kg)", 3, 5, 2],
      ["Rice (XL)", 4, 5, 3],
    ],
  ],
  [
    "two of one name that nothing tells apart",
    [
      [0, {}],
      [8, {}],
    ],
    [
      ["Rice", 0, 5, 1],
      ["Rice", 8, 5, 2],
    ],
  ],
  [
    "what is removed or off sale beside the others",
    [
      [6, batch("A", "2027-01"), { status: "Inactive" }],
      [1, batch("B", "2027-02")],
      [3, phone("1", ""), { deletedAt: TODAY }],
    ],
    [["Rice", 1, 5, 2]],
  ],
  ["what is off sale altogether", [[6, {}, { status: "Inactive" }]], [["Rice", 6, 5, 1]]],
])("articles: %s", (_, rows, expected) => {
  // The order of the articles counts too.
  expect(articles(rows)).toEqual(expected);
});
