/*
 * Checks the way of a backup from its text to a restore: what is refused when it is parsed, what
 * the summary shows, and which entries replace those of the shop. Stored values are themselves
 * JSON texts inside the document's JSON, so the fixtures are encoded twice where a list matters.
 */
import { expect, test } from "vitest";
import { assertSameBusiness, backupRows, count, parseShopBackup, summarizeBackup } from "./backupDocument";
import { settingsRestoreEntries } from "./restoreEntries";

const ADMIN = JSON.stringify({ id: "setup-admin-1", username: "nadia" });
/**
 * The version is compared strictly: the number 1 passes, the text "1" doesn't.
 */
const document = (data: unknown, version: unknown = 1) => JSON.stringify({ version, exportedAt: "2026-03-14", data });

test.each([
  ["another version", document({}, "1")],
  ["a list of keys", document([])],
  ["a value that is no text", document({ biz_name: "Corner", pos_tax_rate: 17 })],
  ["no data", document(null)],
  ["no record", "null"],
])("refuses a document with %s", (_, text) => {
  // The text null gets this sentence too, because it is wrapped into an empty object before its
  // version is read.
  expect(() => parseShopBackup(text)).toThrow("Choose a valid Kavro POS backup.");
});

test("sums up what a backup would make of a PC, long histories included", () => {
  const data = {
    users_list: "[]",
    pos_setup_admin: ADMIN,
    pos_products: '[{},{},{"deletedAt":"2027-01-11T04:30:23Z"}]',
    pos_completed_orders: '{"inFile":"a1","rows":330000}',
    pos_customers: "damaged",
  };
  // The deleted product is left out, the sales come from the row count that stands in place of the
  // list, and a text that can't be parsed counts as 0.
  expect(summarizeBackup(document(data), "shop.json", "/home/nadia")).toMatchObject({
    source: "shop.json",
    folder: "/home/nadia",
    shopName: "Unnamed shop",
    owner: "",
    products: 2,
    sales: 330_000,
    customers: 0,
  });
  expect(summarizeBackup(document({ users_list: "[]" }), "shop.json")).toContain("no administrator account");
  expect(summarizeBackup("{", "shop.json")).toContain("make sure this is a valid POS backup");
  expect([count(undefined), count('{"a":1}')]).toEqual([0, 0]);
});

test("lists are lists of records", () => {
  expect(backupRows({}, "pos_customers")).toEqual([]);
  // An array is an object too, so a list inside the list needs a check of its own.
  for (const text of ["{}", "[null]", "[[]]"]) {
    expect(() => backupRows({ pos_customers: text }, "pos_customers")).toThrow(
      "Invalid pos_customers records in backup.",
    );
  }
});

test("a restore leaves or replaces this shop's details and people", () => {
  const shop = { biz_type: "grocery", biz_name: "Corner", users_list: "[1]", pos_daily_email: "{}" };
  const backup = { biz_type: "grocery", biz_name: "Old", biz_email: "a@b", users_list: "[2]", pos_products: "[]" };
  // With true, the email that the shop itself lacks isn't filled in from the backup either.
  expect(settingsRestoreEntries(shop, backup, true)).toEqual({
    ...shop,
    pos_products: "[]",
    pos_setup_complete: "true",
  });
  expect(settingsRestoreEntries(shop, backup, false)).toEqual({ ...backup, pos_setup_complete: "true" });
  // The types are compared exactly, capitals included.
  expect(() => assertSameBusiness({ biz_type: "grocery" }, { biz_type: "Grocery" })).toThrow("must match this shop");
  // Two missing types are equal, yet they don't count as a match.
  expect(() => settingsRestoreEntries({}, {}, true)).toThrow("must match this shop");
});
