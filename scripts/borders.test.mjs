/*
 * Checks the rules for which folder may import from which, and that no two modules share a name
 * but for capitals. Both tables hand brokenBorders a file's path with one line of source and count
 * the findings. The first covers static imports, the second import() calls, for which some pairs
 * get another answer. The last test gives sameOnWindows plain lists of paths.
 */
import { expect, test } from "vitest";
import { brokenBorders, sameOnWindows } from "./borders.mjs";

// The name is relative to the importing file's folder: from frontend/brandnew/parts, "../../kit"
// is frontend/kit and passes, while "../../kit/Button" reaches inside that folder and is refused.
test.each([
  ["frontend/brandnew/Screen.tsx", "../core/store/storeClient", true],
  ["frontend/brandnew/Screen.tsx", "../core/store/rowPatches", false],
  ["frontend/core/store/performEvent.ts", "./rowPatches", true],
  ["frontend/brandnew/parts/Row.tsx", "../../kit", true],
  ["frontend/brandnew/parts/Row.tsx", "../Screen", true],
  ["frontend/brandnew/parts/Row.tsx", "../../kit/Button", false],
  ["frontend/brandnew/Screen.tsx", "../../host/main", false],
  ["frontend/brandnew/Screen.tsx", "../customers", true],
  ["frontend/brandnew/parts/Row.tsx", "../../customers/CustomerForm", false],
  ["frontend/brandnew/Screen.tsx", "../frame/house/screens", false],
  ["frontend/brandnew/Screen.tsx", "node:fs", false],
  ["frontend/core/settings/tax.ts", "../../kit", false],
  ["frontend/kit/lists/DataTable.tsx", "../../frame/house/Sidebar", false],
  ["frontend/frame/house/screens.tsx", "../../customers/Customers", false],
  ["host/reports/deep/rule.ts", "../../../frontend/core/auth", false],
  ["host/reports/deep/rule.ts", "../../../shared/money/money", true],
  ["host/reports/deep/rule.ts", "../../counter/counter", true],
  ["host/reports/deep/rule.ts", "../../serverPc/usersWork", false],
  ["host/reports/deep/rule.ts", "../../context", true],
  ["host/reports/deep/rule.ts", "../../shop", false],
  ["host/reports/testMailServer.ts", "../bridge/server", true],
  ["host/import/importerMethods.ts", "../printing/printMethods", false],
  ["host/desktop/secretFile.ts", "../access", false],
  ["host/context.ts", "./database/engine/types", true],
  ["host/context.ts", "./counter/counter", false],
  ["host/main.ts", "./bridge/server", true],
  ["host/brandnew/rule.ts", "../../shared/money/money", false],
  ["shared/brandnew/rule.ts", "../../host/context", false],
  ["shared/brandnew/rule.ts", "react", false],
])("%s may import %s: %s", (file, name, isAllowed) => {
  // The text holds a single import, so a refused one must give exactly one finding; the same
  // import reported twice would fail too.
  expect(brokenBorders(file, `import { x } from "${name}";`)).toHaveLength(isAllowed ? 0 : 1);
});

// screens.tsx may not import ../../customers/Customers statically, as the table above shows, but
// may load it here. The other files gain no such right to that screen.
test.each([
  ["frontend/frame/house/screens.tsx", "../../customers/Customers", true],
  ["frontend/frame/house/screens.tsx", "../../customers/accounts", false],
  ["frontend/core/settings/tax.ts", "../../customers/Customers", false],
  ["frontend/brandnew/parts/Row.tsx", "../../customers/Customers", false],
  ["frontend/brandnew/parts/Row.tsx", "../../printing/runtime/printPage", true],
  ["frontend/brandnew/parts/Row.tsx", "../parts/Column", true],
])("%s may load %s on first use: %s", (file, name, isAllowed) => {
  expect(brokenBorders(file, `import("${name}").then((area) => area)`)).toHaveLength(isAllowed ? 0 : 1);
});

test("no module may differ from another in capitals alone", () => {
  // None of these clash: bills has a letter more, host/b is another folder, and Bill.css beside
  // bill.ts doesn't count.
  const apart = ["host/a/Bill.tsx", "host/a/bills.ts", "host/b/bill.ts", "host/b/bill.test.ts", "host/b/Bill.css"];
  expect(sameOnWindows(apart)).toEqual([]);
  // Extensions don't tell modules apart: bill.ts meets Bill.tsx.
  expect(sameOnWindows([...apart, "host/a/bill.ts"])).toHaveLength(1);
  // An index file goes by its folder's name, so this one is host/a/bill and meets Bill.tsx as
  // well.
  expect(sameOnWindows([...apart, "host/a/bill/index.ts"])).toHaveLength(1);
});
