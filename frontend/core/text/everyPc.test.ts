/*
 * Bundles a small program around the formatters in memory, runs it in a new Node process for each
 * language, and compares the JSON it prints with one fixed list. A formatter that leans on the
 * PC's own locale would print something else in at least one of them.
 */
import { execFileSync } from "node:child_process";
import { buildSync } from "esbuild";
import { expect, test } from "vitest";

/**
 * Months count from 0, so 2 is March. The time is built from local parts, so the PC's time zone
 * does not shift it.
 */
const FORMS = `
  import { formatQty } from "../../../shared/money/quantities";
  import { balanceText, fmtDate } from "../../../shared/staff/staffText";
  import { formatDate, formatDateTime, formatLongDay, formatTime } from "./format";
  import { formatMoney, formatUnitPrice, rupees, tightRupees } from "./rupees";

  const time = new Date(2025, 2, 5, 21, 7);
  console.log(JSON.stringify([
    rupees(1234567.5), tightRupees(-1234567.5), formatMoney(1234567.5), formatUnitPrice(1234567.5, { unit: "Kg" }),
    balanceText(-1234567.5), formatQty(1234567.125, "Kg"),
    formatDate(time), formatDateTime(time), formatTime(time), formatLongDay("2025-03-05"), fmtDate("2025-03-05"),
  ]));
`;

test("amounts, quantities and dates look alike on every PC", () => {
  // The program is a string without a path of its own, so resolveDir gives its relative imports a
  // starting folder.
  const stdin = { contents: FORMS, resolveDir: import.meta.dirname, loader: "ts" } as const;
  const program = buildSync({ stdin, bundle: true, write: false, format: "cjs" }).outputFiles[0]?.text ?? "";
  // The default locale is settled when Node starts, which is why each language needs its own
  // process.
  const writtenOn = (language: string): string[] =>
    JSON.parse(
      execFileSync(process.execPath, ["-e", program], { env: { ...process.env, LC_ALL: language } }).toString(),
    );
  const expected = [
    "Rs. 1,234,567.5",
    "-Rs.1,234,567.5",
    "Rs. 1,234,568",
    "Rs. 1,234,567.50/kg",
    "-Rs 1,234,567.5",
    "1,234,567.125 kg",
    "5 Mar 2025",
    "5 Mar 2025, 9:07 PM",
    "09:07 PM",
    "Wednesday, 5 March 2025",
    "05-Mar-2025",
  ];
  // English as India writes it has 12,34,567.5; German has 1.234.567,5.
  for (const language of ["en_IN", "en_US", "de_DE"]) expect(writtenOn(language), language).toEqual(expected);
});
