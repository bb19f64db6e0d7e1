/*
 * Checks which keys of a backup file `planAllDataImport` takes over, how it counts them, and when
 * it refuses. The plan is worked out from plain objects of texts, so nothing is stored. Merging
 * and replacing are tested apart because they choose keys by different rules.
 */
import { expect, test } from "vitest";
import { isForAdministrator } from "../records/storageKeys";
import { planAllDataImport } from "./allDataImport";

const isForAll = (key: string) => !isForAdministrator(key);

/**
 * A backup holds each value as JSON text; plain texts such as `biz_name` are put in beside these.
 */
const json = (values: Record<string, unknown>) =>
  Object.fromEntries(Object.entries(values).map(([key, value]) => [key, JSON.stringify(value)]));
const outcome = (key: string, imported: number, skipped: number) => ({ key, imported, skipped, failed: 0 });

test("a merge adds the records that the shop lacks, and leaves its settings and what only the host writes", () => {
  const shop = json({ pos_expenses: [{ id: 1 }, { id: "2" }], pos_account_heads: ["Rent"], users_list: [] });
  const file = {
    ...json({
      pos_expenses: [{ id: 2 }, { id: 3 }, { id: 3 }],
      pos_account_heads: ["Rent", "rent"],
      users_list: [{ id: "u1" }],
      pos_shortcuts: [["pay", "F12"]],
      pos_fbr_queue: [{ id: "f1" }],
      pos_theme: "dark",
    }),
    biz_name: "[Corner] Store",
    other: "1",
  };
  // Expense 2 matches the shop's "2" because ids compare as text, and the repeated 3 is added
  // once: 1 imported, 2 skipped. Names compare exactly, so "rent" is new beside "Rent". A key that
  // isn't taken counts as one skipped, whatever it holds. The bracket that opens `biz_name` must
  // not make it pass for a broken list.
  expect(planAllDataImport(shop, file, "merge", isForAll)).toEqual({
    entries: json({ pos_expenses: [{ id: 1 }, { id: "2" }, { id: 3 }], pos_account_heads: ["Rent", "rent"] }),
    results: [
      outcome("pos_expenses", 1, 2),
      outcome("pos_account_heads", 1, 1),
      outcome("users_list", 0, 1),
      outcome("pos_shortcuts", 0, 1),
      outcome("pos_fbr_queue", 0, 1),
      outcome("pos_theme", 0, 1),
      outcome("biz_name", 0, 1),
      outcome("other", 0, 1),
    ],
  });
});

test("replacing takes the file's texts, but neither this PC's own nor a way back into the setup", () => {
  const file: Record<string, string> = {
    biz_type: "garments",
    pos_setup_complete: "false",
    pos_admin_email: "thief@example.com",
    backup_path: "D:\\",
    invoice_prefix: "INV-",
    ...json({ pos_customers: [{ id: 1 }, { id: 2 }], pos_setup_admin: { id: "x" } }),
  };
  const { entries, results } = planAllDataImport({ biz_type: "garments" }, file, "replace", isForAll);
  expect(entries).toEqual({ biz_type: "garments", invoice_prefix: "INV-", pos_customers: file.pos_customers });
  // In the order of the file's keys: a list counts its rows, a plain text counts as 1, and a
  // refused key as 0.
  expect(results.map(({ imported }) => imported)).toEqual([1, 0, 0, 0, 1, 2, 0]);
});

// The third case has no bracket in the file's text; the shop's own list shows that one was
// expected. In the last, a shared id with two names would put one customer's debt on another's
// account.
test.each([
  ["To add products, use Data Import", {}, { pos_variants: "[]" }],
  ["Invalid pos_cash_txns. Nothing", {}, { pos_cash_txns: '[{"id":1' }],
  ["Invalid pos_cash_txns. Nothing", { pos_cash_txns: "[]" }, { pos_cash_txns: "none" }],
  ["Invalid existing pos_cash_txns", { pos_cash_txns: "{}" }, { pos_cash_txns: "[]" }],
  ["Invalid pos_cash_txns record", {}, { pos_cash_txns: "[null]" }],
  [
    'The customer with ID 1 is "Bilal" in this file and "Ali" in this shop.',
    json({ pos_customers: [{ id: 1, name: "Ali" }] }),
    json({ pos_customers: [{ id: 1, name: "Bilal" }], pos_ledger_txns: [{ id: "l", partyId: "1", debit: 900 }] }),
  ],
])("%s: nothing is merged", (sentence, shop, file) => {
  expect(() => planAllDataImport(shop, file, "merge", () => true)).toThrow(sentence);
});

test("nothing is replaced by a backup of another trade", () => {
  // A file that names no trade at all is refused as well.
  expect(() => planAllDataImport({ biz_type: "garments" }, {}, "replace", () => true)).toThrow("must match this shop");
});
