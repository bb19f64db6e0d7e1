/*
 * Runs the figure desk against a real test database filled with a made-up year, without any
 * thread: questions are handed to it directly and its answers gathered in a list. The tests cover
 * how a newer question displaces an older one, how changed records reach the tables that are held,
 * and how a file comes in pieces.
 */
import { expect, test } from "vitest";
import type { FilePiece, ReportPage } from "../../shared/bridge/figureMethods";
import type { StockMove } from "../../shared/records/stock";
import { madeUpYear } from "../../shared/reports/testing/madeUpYear";
import { openTestShop } from "../database/testShop";
import { openFigureDesk } from "./figureDesk";
import type { Answer, Question } from "./figureQuestions";

/**
 * Empty ends leave the period open, so every sale of the year counts.
 */
const EVER = { from: "", to: "" };

function openDesk() {
  const database = openTestShop();
  const year = madeUpYear(5);
  database.setMany(Object.fromEntries(Object.entries(year).map(([key, rows]) => [key, JSON.stringify(rows)])));
  /** What is asked while the desk is at work. */
  const meanwhile: Question[] = [];
  const answers: Answer[] = [];
  // The desk opens the same file with a connection of its own, so what a test writes through
  // `database` reaches it as another connection's change.
  const take = openFigureDesk(
    database.file,
    () => meanwhile.shift(),
    (answer) => answers.push(answer),
  );
  const question = (number: number, name: Question["name"], asked: object): Question => {
    return { number, now: Date.parse("2026-01-05"), name, asked };
  };
  // Works without waiting because `take` answers before it returns. The answer is popped, so none
  // is left for the next question, and a refusal is thrown with its text for `toThrow` to find.
  function ask<Value>(name: Question["name"], asked: object): Value {
    take(question(0, name, asked));
    const answer = answers.pop();
    if (!answer || !("value" in answer)) throw new Error(JSON.stringify(answer));
    return answer.value as Value;
  }
  return { database, year, meanwhile, answers, take, question, ask };
}

test("a newer question ends the one before", () => {
  const { meanwhile, answers, take, question } = openDesk();
  const page = { ...EVER, page: 1, pageSize: 5 };
  // The second question has to wait before the first is taken, for `take` doesn't return until
  // both are answered.
  meanwhile.push(question(2, "report", { ...page, name: "Returns Register" }));
  take(question(1, "report", { ...page, name: "Sales Register" }));
  expect(answers).toEqual([
    { number: 1, refusal: "These figures were asked for anew." },
    { number: 2, value: expect.objectContaining({ columns: expect.arrayContaining(["Refund"]) }) },
  ]);
});

test("a report is read page by page and searched, and knows of a new sale at once", () => {
  const { database, year, ask } = openDesk();
  const asked = { ...EVER, name: "Sales Register", pageSize: 20 };
  const count = year.pos_completed_orders.length;
  // A page far beyond the end gives the last one. That has the remainder of the rows, or a full 20
  // when the count divides evenly.
  const last = ask<ReportPage>("report", { ...asked, page: 99 });
  expect(last).toMatchObject({ count, total: count });
  expect(last.rows).toHaveLength(count % 20 || 20);
  const found = ask<ReportPage>("report", { ...asked, page: 1, search: "KISSAN" });
  // The search is in capitals and the stored method isn't, so this also shows that case doesn't
  // matter. `total` stays that of the unsearched report.
  const withCard = year.pos_completed_orders.filter(({ paymentMethod }) => paymentMethod === "Kissan Card");
  expect(found).toMatchObject({ count: withCard.length, total: count });

  const [sale] = year.pos_completed_orders;
  // The report is held from the questions before; the new first row shows that it was made again.
  database.patch({ pos_completed_orders: { upsert: [JSON.stringify({ ...sale, id: "INV-NEW" })], front: true } });
  const { rows, total } = ask<ReportPage>("report", { ...asked, page: 1 });
  expect([rows[0]?.[1], total]).toEqual(["INV-NEW", count + 1]);
});

test("a file has every row as it was when it was begun", () => {
  const { database, ask } = openDesk();
  const move = (id: string) => ({ id, date: "2025-05-05", productId: 11, type: "sale", qty: 1 }) as StockMove;
  // With 5,000 rows to a piece these make two: one of 5,000 and one of 100.
  const moves = Array.from({ length: 5_100 }, (_, index) => move(`M${index}`));
  database.setMany({ pos_stock_moves: JSON.stringify(moves) });
  const begun = ask<FilePiece>("file", { from: "2025-05-01", to: "", name: "Stock Movement" });
  expect(begun).toMatchObject({
    filename: "stock-movement-2025-05-01-latest.csv",
    title: "Stock Movement 2025-05-01 to latest",
  });
  // Written between the two pieces, this move must not appear in the second.
  database.patch({ pos_stock_moves: { upsert: [JSON.stringify(move("later"))], front: true } });
  const { rows, next } = ask<FilePiece>("file", { next: begun.next });
  expect([begun.rows.length + rows.length, next]).toEqual([5_100, undefined]);
  // The last piece closed the file, so the same place can't be read again.
  expect(() => ask("file", { next: begun.next })).toThrow("Export this one again.");
});
