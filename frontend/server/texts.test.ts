/*
 * Checks the texts that people read during an upgrade or import: amounts, labels, counts and
 * closing messages. The expected strings are written out in full, so a changed word, space or
 * order fails here.
 */
import { expect, test } from "vitest";
import { ARCHIVED_LISTS, MOVED_LISTS } from "../../host/shopServer/moving/movedLists";
import { countsText, entityLabel, importedText } from "./setup/legacyText";
import { keptHere } from "./upgrade/keptHere";
import { formatUnits, rightLabel, sumLines } from "./upgrade/upgradeSteps";

test.each([
  [1_234_567, 2, "12,345.67"],
  ["1234567", 3, "1,234.567"],
  [-5, 3, "-0.005"],
  [0, 2, "0.00"],
  ["900719925474099301", 2, "9,007,199,254,740,993.01"],
])("%j with %i decimals", (units, places, text) => {
  // The last case lies beyond the whole numbers that a JavaScript number holds exactly, so it is
  // given as text and must keep each digit.
  expect(formatUnits(units, places)).toBe(text);
});

test("people read no name from the code of what moves into the shared shop", () => {
  const names = Object.keys({ ...MOVED_LISTS, ...ARCHIVED_LISTS });
  // A capital letter betrays a code such as "dayCloses" that came back without a label.
  expect(names.map(entityLabel).filter((label) => /[A-Z]/.test(label))).toEqual([]);
});

test("sums, rights and counts as people read them", () => {
  // The same digits read differently by unit: 2500 milli become 2.500, and 14,000 paisa become
  // 140.00.
  const sums = { stockMilli: 2500, godownMilli: 0, salesPaisa: 14_000, customersPaisa: -5, suppliersPaisa: 0 };
  expect(sumLines(sums).slice(0, 4)).toEqual([
    ["Stock quantity", "2.500"],
    ["Of which in the godown", "0.000"],
    ["Sales total", "PKR 140.00"],
    ["Customer balance", "PKR -0.05"],
  ]);
  // Four codes give three phrases, and not in the order of the input.
  expect(keptHere(["pos_activity_log", "invoice_footer", "pos_cart_layout", "invoice_layout"])).toBe(
    "receipt designs, the activity log, settings of its screens",
  );
  expect(rightLabel("canHoldOrder")).toBe("Hold Order");
  // The toString key proves that inherited names are not taken for labels.
  expect(countsText({ products: 5, customers: 0, ledger: 2, toString: 1 })).toBe(
    "5 products, 2 ledger entries, 1 toString",
  );
  expect([countsText({ customers: 0 }), countsText()]).toEqual(["nothing", "nothing"]);
  // Without a path and without isPutAside, the message falls back to "saved first".
  expect(importedText({ imported: { sales: 3 }, archived: [{ entity: "stockMoves", count: 4 }] })).toBe(
    "Import completed: 3 sales. 4 old rows were kept in the import archive. Encrypted recovery copy: saved first",
  );
});
