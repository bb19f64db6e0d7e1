/*
 * Checks that settings come out complete from whatever is stored: first `readSetting` on single
 * stored texts, then an event made by `shopEvent`, whose plan and shop command must both see the
 * same filled-in values.
 */
import { expect, test } from "vitest";
import { shopEvent } from "../events/event";
import { AGRI_DEFAULTS } from "./agriSetting";
import { readSetting } from "./settingOf";

// Each row is a key, the text stored under it and the setting expected. "[]" counts as an empty
// record, "{" as nothing stored, and the text "true" isn't a boolean, so `enabled` stays false.
test.each([
  ["pos_tax_enabled", null, true],
  ["pos_tax_enabled", "false", false],
  ["pos_tax_rate", "", "5"],
  ["pos_tax_rate", "17.50", "17.50"],
  ["pos_trade_discount_mode", "pkr", "pkr"],
  ["pos_trade_discount_mode", '"percent"', "percent"],
  ["pos_customer_sales_settings", '{"creditSales":false}', { customerSelection: true, creditSales: false }],
  ["pos_customer_sales_settings", "[]", { customerSelection: true, creditSales: true }],
  ["godown_settings", '{"enabled":"true","name":" "}', { enabled: false, name: "Godown" }],
  ["scale_barcode", '{"enabled":true,"prefix":null}', { enabled: true, prefix: "21", value: "weight" }],
  ["agri_settings", '{"bagLimit":3}', { ...AGRI_DEFAULTS, bagLimit: 3 }],
  ["agri_settings", "{", AGRI_DEFAULTS],
  // A counter that isn't up to date yet hands on what it doesn't know.
  ["godown_settings", '{"enabled":true,"keeper":"Omar"}', { enabled: true, name: "Godown", keeper: "Omar" }],
] as const)("%s stored as %j", (key, text, setting) => {
  expect(readSetting(key, () => text)).toEqual(setting);
});

test("an event sees every setting with its usual values, whoever has read it", () => {
  const event = shopEvent({
    asks: () => ({ agri: "agri_settings", rate: { text: "pos_tax_rate" }, chosen: { text: "agri_settings" } }),
    // Both handlers hand back the settings they were given, so the results show what each has
    // seen.
    plan: (_request: null, stored) => ({ answer: stored }),
    inShop: { command: (_request, stored) => stored as never, answer: () => null as never },
  });
  const read = { agri: { bagLimit: 3 }, rate: undefined, chosen: undefined } as never;
  // The missing `rate` becomes "5", but `chosen` stays undefined: it asks for the text of a
  // setting that is stored as JSON, which has no usual text.
  const seen = { agri: { ...AGRI_DEFAULTS, bagLimit: 3 }, rate: "5", chosen: undefined };
  expect([event.plan(null, read, new Date()).answer, event.inShop?.command(null, read)]).toEqual([seen, seen]);
});
