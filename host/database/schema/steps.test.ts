import { expect, test } from "vitest";
import { openTestShop, temporaryFolder } from "../testShop";

test("a shop from before the steps keeps what its tables hold", () => {
  const folder = temporaryFolder();
  const older = openTestShop({}, folder);
  older.queries.recoveryStates.keep("pc-1", "{}");
  older.importConnection.exec("DROP TABLE report_letters; PRAGMA user_version = 0");
  older.close();

  const { queries } = openTestShop({}, folder);
  expect(queries.recoveryStates.find("pc-1")).toBe("{}");
  expect(queries.reportLetters.waiting()).toEqual([]);
});
