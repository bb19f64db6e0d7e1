import { expect, test } from "vitest";
import type { CashEntry } from "../../../shared/records/cash";
import type { SaleReturn } from "../../../shared/records/saleReturn";
import { readChanges, recordsIn } from "../engine/changes";
import { openTestShop } from "../testShop";
import { family, type RecordTable } from "./family";

test("a misspelt key, an unknown table and the record of another list don't compile", () => {
  const changes = readChanges({ pos_returns: { upsert: ['{"id":"R1"}'] } });
  const returns: SaleReturn[] = recordsIn(changes, "pos_returns");
  expect(returns).toEqual([{ id: "R1" }]);
  // @ts-expect-error
  expect(recordsIn(changes, "pos_retruns")).toEqual([]);
  // @ts-expect-error
  const cash: CashEntry[] = recordsIn(changes, "pos_returns");
  // Only the type was wrong: at run time both names hold the same records.
  expect(cash).toEqual(returns);

  // @ts-expect-error
  expect(openTestShop().get("biz_nmae")).toBeNull();

  // Empty columns are enough, since no row is written.
  const expenses: RecordTable = { name: "expenses", columns: () => ({}) };
  family({ expenses }, { pos_expenses: { table: "expenses" } });
  // @ts-expect-error
  family({ expenses }, { pos_expense: { table: "expenses" } });
  // @ts-expect-error
  family({ expenses }, { pos_expenses: { table: "expense" } });
});
