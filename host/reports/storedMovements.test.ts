/*
 * Checks the stock movements that the figure desk reads from the database file against the same
 * page worked out in memory from all records. Both tests start from openYear, which fills a shop
 * with a made-up year and gives back expectAll, the comparison of the two ways. The first test
 * varies the filters; the second changes the records step by step and compares again after each
 * change.
 */
import { expect, test } from "vitest";
import type { MovementPage, MovementsAsked } from "../../shared/bridge/figureMethods";
import type { SaleOrder } from "../../shared/records/sale";
import type { StockMove } from "../../shared/records/stock";
import { movementsAtHand } from "../../shared/reports/movements/stockMovement";
import { reportedItems } from "../../shared/reports/reportedItems";
import { madeUpYear } from "../../shared/reports/testing/madeUpYear";
import { openTestShop, readList } from "../database/testShop";
import { openFigureDesk } from "./figureDesk";
import type { Answer } from "./figureQuestions";

const NOW = Date.parse("2026-01-05");
const EVERYTHING: MovementsAsked = { product: "", type: "", from: "", to: "", search: "", page: 1, pageSize: 5_000 };

function openYear() {
  const database = openTestShop({ clock: () => NOW });
  const made = madeUpYear(5);
  // Places 0, 3, 6 and so on get the customer's name. The first sale is among them, which the
  // search for "raza" together with its article relies on.
  const named = made.pos_completed_orders.map((sale, place) =>
    place % 3 ? sale : { ...sale, customerName: "Ali Raza" },
  );
  const year = { ...made, pos_completed_orders: named };
  database.setMany(Object.fromEntries(Object.entries(year).map(([key, rows]) => [key, JSON.stringify(rows)])));
  let answer: Answer | undefined;
  /** How many questions come while the desk is at work. */
  const meanwhile = { questions: 0 };
  const question = (asked: object) => ({ number: 0, now: NOW, name: "stockMovement", asked }) as const;
  // The desk is called directly and has answered by the time the call returns. Its second argument
  // is asked for newer questions: with questions at 2 it gives two, then none, as the count stays
  // at zero or below until it is set again.
  const take = openFigureDesk(
    database.file,
    () => (meanwhile.questions-- > 0 ? question(EVERYTHING) : undefined),
    (given) => {
      answer = given;
    },
  );
  /** The shop as it is now, from all of its records. */
  function atHand(asked: MovementsAsked): Omit<MovementPage, "isEmpty"> {
    const read = <Row>(key: Parameters<typeof readList>[1]) => readList(database, key) as Row[];
    const articles = reportedItems(read("pos_products"), read("pos_variants"));
    const records = { orders: read<SaleOrder>("pos_completed_orders"), returns: readList(database, "pos_returns") };
    const { list } = movementsAtHand({ ...records, moves: read("pos_stock_moves"), articles } as never);
    return list.page(asked, (name) => articles.some((article) => article.name === name));
  }
  // Row ids and the order of the other names may differ between the two ways, so they don't count.
  // The order of the rows does.
  const alike = ({ rows, otherNames, ...page }: Omit<MovementPage, "isEmpty">) => ({
    ...page,
    rows: rows.map(({ id: _, ...row }) => row),
    otherNames: otherNames.toSorted(),
  });
  return {
    database,
    year,
    meanwhile,
    expectAll(changes: Partial<MovementsAsked> = {}): void {
      const asked = { ...EVERYTHING, ...changes };
      take(question(asked));
      // An answer without a value is a failure, and its content becomes the message of the error.
      if (!answer || !("value" in answer)) throw new Error(JSON.stringify(answer));
      const { isEmpty, ...page } = answer.value as MovementPage;
      const expected = atHand(asked);
      // Two empty pages would be equal too, so a filter that finds nothing must not pass.
      expect(expected.count).toBeGreaterThan(0);
      expect(isEmpty).toBe(false);
      expect(alike(page)).toEqual(alike(expected));
    },
  };
}

test("the thread finds what all records together tell", () => {
  const { expectAll, year } = openYear();
  for (const asked of [{ from: "2025-12-01" }, {}, { from: "2025-03-01", to: "2025-04-30" }, { type: "Return" }]) {
    expectAll(asked);
  }
  const [line] = year.pos_completed_orders[0]?.items ?? [];
  expectAll({ product: line?.name });
  expectAll({ search: `raza ${line?.name}` });
  // Without its first letter the name is only found inside a word, as "ea" in "Tea". The small
  // page size also tests where the second page begins.
  expectAll({ search: line?.name.slice(1), page: 2, pageSize: 2 });
});

test("whatever happens while somebody looks is there at once", () => {
  const { database, year, expectAll, meanwhile } = openYear();
  const upsert = (...records: object[]) => ({ upsert: records.map((record) => JSON.stringify(record)), front: true });
  const [sale] = year.pos_completed_orders as [SaleOrder];
  const [line] = sale.items;
  const move = { ...year.pos_stock_moves[0], type: "adjustment", qty: 3 } as StockMove;
  const [product] = year.pos_products;
  // The desk answers once before anything changes, so whatever it keeps from this answer has to
  // follow the changes below.
  expectAll();
  // The order matters: M-1 can only be removed after it was added, and each change stays for the
  // comparisons that follow.
  const changes: (() => void)[] = [
    () => database.patch({ pos_completed_orders: upsert({ ...sale, id: "NEW-1" }) }),
    () => database.patch({ pos_stock_moves: upsert({ ...move, id: "M-1" }, { ...move, id: "M-2" }) }),
    () => database.patch({ pos_stock_moves: { remove: ["M-1"] } }),
    () =>
      database.patch({ pos_returns: upsert({ ...year.pos_returns[0], id: "RTN-NEW", returnId: "RTN-NEW" }) }, {}, true),
    () => database.patch({ pos_products: upsert({ ...product, name: "Called anew" }) }),
    // Another article at the same price.
    () => {
      const swapped = { ...sale, items: [{ ...line, name: "Swapped" }] };
      // The list is built from the made-up year, with the first sale found by identity and its
      // lines replaced by a single renamed one.
      const sales = year.pos_completed_orders.map((each) => (each === sale ? swapped : each));
      const { importConnection } = database;
      importConnection.transaction(() =>
        database.restoreImport({ pos_completed_orders: JSON.stringify(sales) }, () => {}),
      )();
      database.patch({ pos_stock_moves: upsert({ ...move, id: "BE-1", type: "sale", reason: `Edit ${sale.id}` }) });
    },
  ];
  for (const change of changes) {
    change();
    // A question that is given up leaves nothing twice.
    meanwhile.questions = 2;
    // The questions that come in between ask for everything, just as this one does, so the last
    // answer fits whichever of them it belongs to.
    expectAll();
  }
});
