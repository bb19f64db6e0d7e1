// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from "vitest";
import { claimSupplierScheme } from "../../../../shared/events/supplierScheme";
import type { LedgerEntry } from "../../../../shared/records/ledger";
import { AGRI_DEFAULTS } from "../../../../shared/settings/agriSetting";
import type { SchemeProgress } from "../../../agri";
import { performEvent } from "../../../core/store/performEvent";
import { openRealShop } from "../../../core/testing/realShop";
import { claimOf } from "./schemeClaim";
import { newScheme, schemeOf, schemeProblems, schemeSeasons } from "./schemeFields";

/**
 * The spaces around the name are there to be trimmed. `newScheme` also brings buy "10" and free
 * "1", which a rebate must not keep.
 */
const fields = { ...newScheme("rabi-2025"), name: " DAP rebate ", type: "rebate" as const, percent: "1.5" };
const scheme = { ...schemeOf(fields, "7"), id: "ab12cd34", createdAt: "2025-10-01" };

/**
 * Sets the clock to ten minutes before midnight at UTC+5, which is 18:50 UTC on the same date.
 * Only `Date` is faked, so timers that the store may wait on still run. The real clock returns
 * when the test ends.
 */
function setDay(day: string): void {
  vi.useFakeTimers({ now: Date.parse(`${day}T23:50:00+05:00`), toFake: ["Date"] });
  onTestFinished(() => void vi.useRealTimers());
}

test("a scheme is claimed once a day, and never more of it than it has earned", async () => {
  setDay("2025-11-20");
  const shop = await openRealShop({ pos_ledger_txns: [], pos_suppliers: [{ id: 7, name: "Engro" }] });
  // Without a second amount, all that is earned is still claimable. The cast is enough because
  // `claimOf` reads just these two fields.
  const earned = (earned: number, claimable = earned) =>
    claimOf({ scheme, progress: { earned, claimable } as SchemeProgress }, "Amina");
  const claim = (...amounts: [number, number?]) => performEvent(claimSupplierScheme, earned(...amounts));

  // Two equal claims at once both resolve but leave one ledger row, as the check of `rows` shows.
  // A claim of another amount on that day is refused.
  await Promise.all([claim(500), claim(500)]);
  await expect(claim(900, 400)).rejects.toThrow("This scheme was already claimed today.");
  setDay("2025-11-21");
  // On the next day the same 500 is refused because it has all been posted. With 900 earned, 900 -
  // 500 = 400 is left, and that claim goes through.
  await expect(claim(500)).rejects.toThrow("already claimed");
  await claim(900, 400);

  const rows = shop.value("pos_ledger_txns") as LedgerEntry[];
  // The id is made of the scheme and the day, so a scheme can have just one claim row a day.
  const id = `SCHEME-${scheme.id}-20251120`;
  const known = { id, refNo: id, documentId: id, party: "supplier", partyId: "7", date: "2025-11-20" };
  const description = "Scheme claim: DAP rebate (1.5% season rebate, Rabi 2025-26) by Amina";
  // Matching an array also fixes its length, so this proves that there are exactly two rows.
  expect(rows).toMatchObject([{ ...known, type: "adjustment", debit: 500, credit: 0, description }, { debit: 400 }]);

  const entry = { kind: "entry", localId: 7, type: "adjustment", side: "debit", amount: 500, date: "2025-11-21" };
  // Builds the shop server's command from a given ledger without sending it. An empty ledger gives
  // a request; one that holds the claim of the 21st makes it throw.
  const command = (ledger: LedgerEntry[]) => claimSupplierScheme.inShop?.command(earned(500), { ledger });
  expect(command([])).toMatchObject({
    request: { action: { ...entry, refNo: `SCHEME-${scheme.id}-20251121` } },
  });
  expect(() => command(rows)).toThrow("claimed today");
});

// `toEqual` fails on extra keys with a value, so a leftover `buy` or `free` would show up here.
test("a scheme keeps the numbers of its type alone", () => {
  expect(scheme).toEqual({
    id: "ab12cd34",
    supplierId: "7",
    season: "rabi-2025",
    name: "DAP rebate",
    type: "rebate",
    basis: "purchases",
    categories: "",
    percent: 1.5,
    createdAt: "2025-10-01",
  });
});

// Each case changes the valid rebate above. A target with a rate of "5" therefore lacks only its
// target.
test.each([
  [{}, []],
  [{ name: " " }, ["name"]],
  [{ type: "free", buy: "0", free: "1.5" }, ["buy", "free"]],
  [{ type: "perBag" }, ["rate"]],
  [{ type: "target", rate: "5" }, ["target"]],
  [{ percent: "101" }, ["percent"]],
] as const)("a scheme with %o has these wrong: %j", (changes, wrong) => {
  const problems = schemeProblems({ ...fields, ...changes });
  // Collects the names that have a message, in the order `schemeProblems` returns them; the
  // expected lists must follow that order.
  expect(Object.entries(problems).flatMap(([name, problem]) => (problem ? [name] : []))).toEqual(wrong);
});

// The February case shows that a rabi season keeps its starting year after the new year.
test.each([
  ["2025-11-05", ["Kharif 2026", "Rabi 2025-26", "Kharif 2025"]],
  ["2026-02-05", ["Kharif 2026", "Rabi 2025-26", "Kharif 2025"]],
  ["2025-06-05", ["Rabi 2025-26", "Kharif 2025", "Rabi 2024-25"]],
])("on %s a scheme can be for %j", (today, labels) => {
  expect(schemeSeasons(today, AGRI_DEFAULTS).map(({ label }) => label)).toEqual(labels);
});
