// @vitest-environment jsdom
import { afterEach, expect, test } from "vitest";
import { setTax } from "../../../shared/events/taxSetting";
import { FBR_DEFAULTS } from "../../../shared/sale/fbrSettings";
import { AGRI_DEFAULTS } from "../../../shared/settings/agriSetting";
import { performEvent } from "../store/performEvent";
import { openRealShop, type StoredForTest } from "../testing/realShop";
import * as settings from ".";

afterEach(() => {
  // Some settings below are written straight into this storage, which the tests of a file share;
  // left there, they could be read by a later test.
  localStorage.clear();
});

test("an emptied or unreadable setting reads as its default", async () => {
  // No shop name is stored, so the profile shows the app's own. The phone is stored without spaces
  // and grouped only when read.
  await openRealShop({ invoice_footer: "", printer_label_paper: "A4", agri_settings: "{", biz_phone: "+923001234567" });
  expect(settings.getInvoiceSettings()).toMatchObject({ prefix: "INV-", footer: "Thank you for your business!" });
  expect(settings.getLabelPaper()).toBe("roll");
  expect(settings.getAgriSettings()).toEqual(AGRI_DEFAULTS);
  expect(settings.getShopProfile()).toMatchObject({ name: "Kavro POS", phone: "+92 300 1234567", currency: "PKR" });
  expect(settings.getPrinterSettings()).toMatchObject({ autoPrint: true, cashDrawer: false });
});

// Each row gives the switch and the rate as entered, then both as stored afterwards; null stands
// for a refusal. The bounds 0 and 100 are accepted themselves. With the tax off, "abc" is not
// refused, but the earlier rate of 5 stays.
test.each([
  [true, "101", null, "5"],
  [true, " ", null, "5"],
  [true, "100", true, "100"],
  [true, "0", true, "0"],
  [false, "abc", false, "5"],
])("tax %j at %j", async (enabled, rate, storedEnabled, storedRate) => {
  const store = await openRealShop({ pos_tax_rate: "5" });
  // Not awaited yet, so that the same promise can be checked for a refusal or for success.
  const saved = performEvent(setTax, { isCharged: enabled, rate, revision: null });
  if (storedEnabled === null) await expect(saved).rejects.toThrow("Enter a tax rate between 0 and 100.");
  else await saved;
  // After a refusal the switch is still unset and the rate still 5: neither half of the change was
  // written.
  expect(store.value("pos_tax_enabled")).toBe(storedEnabled);
  expect(settings.getTaxRateText()).toBe(storedRate);
});

test("the business type is chosen once", async () => {
  await openRealShop();
  // The check throws at once instead of returning a promise, so the call is wrapped in a function.
  expect(() => settings.checkBusinessType("bakery")).toThrow("Choose a valid business type.");
  settings.checkBusinessType("grocery");
  // With a type already stored, the same one still passes and only a different one is refused.
  await openRealShop({ biz_type: "agri" });
  settings.checkBusinessType("agri");
  expect(() => settings.checkBusinessType("grocery")).toThrow("Business type is locked after setup");
});

test("a shop profile saves what it is given", async () => {
  const store = await openRealShop({ biz_owner: "Aslam" });
  // The owner is not given and stays as stored, while the empty address is a given value and is
  // written.
  await settings.saveShopProfile({ name: "Madina Store", address: "" });
  expect([store.text("biz_owner"), store.text("biz_name"), store.text("biz_address")]).toEqual([
    "Aslam",
    "Madina Store",
    "",
  ]);
});

test("the item discount's switch counts once it was saved", async () => {
  // The switch has no mark beside it, "3" is a text and not a number, {} is not a list, and `old`
  // is no option: nothing of this layout survives, and the plain defaults come back.
  await openRealShop({ invoice_layout: { showItemDiscount: false, rowPadding: "3", headerOrder: {}, old: 1 } });
  expect(settings.getReceiptOptions()).toEqual(settings.RECEIPT_OPTION_DEFAULTS);
  // The same false counts this time, because saving puts the mark beside it.
  const options = { ...settings.getReceiptOptions(), showItemDiscount: false, rowPadding: 4 };
  await settings.saveInvoiceSettings({ ...settings.getInvoiceSettings(), options });
  expect(settings.getReceiptOptions()).toMatchObject({ showItemDiscount: false, rowPadding: 4 });
});

// A stored theme goes before the dark switch; the switch alone gives indigo, and an empty store
// gives blue.
test.each<[StoredForTest, string]>([
  [{}, "blue"],
  [{ pos_dark: "true" }, "indigo"],
  [{ pos_dark: "true", pos_theme: "amber" }, "amber"],
])("a PC that has stored %j opens in %s", async (texts, theme) => {
  await openRealShop(texts);
  expect(settings.getSavedTheme()).toBe(theme);
});

test("a forgotten login leaves nothing", async () => {
  const store = await openRealShop();
  await settings.saveRememberedLogin(true, "ali", "cashier");
  expect(settings.getRememberedLogin("cashier")).toEqual({ remember: true, username: "ali" });
  // Without a role, the cashier's remembered name is left alone.
  await settings.saveRememberedLogin(false, "", undefined);
  expect(store.text("pos_remembered_username_cashier")).toBe("ali");
  await settings.saveRememberedLogin(false, "", "cashier");
  const keys = ["pos_remember_me_cashier", "pos_remembered_username_cashier"];
  // Looks at the keys themselves, since an emptied value would still leave its key behind.
  expect(store.database.keys().filter((key) => keys.includes(key))).toEqual([]);
});

test("backup times and counts are held to what the schedule can do", async () => {
  const store = await openRealShop({
    backup_keep_count: "7",
    backup_daily_enabled: "true",
    backup_weekly_enabled: "true",
    backup_daily_times: '["09:00","09:00","25:00","08:30","12:00","18:00"]',
    backup_weekly_times: "[]",
    backup_weekly_time: "21:00",
  });
  // The stored count of 7 is not taken over: it reads as 3.
  expect(settings.getBackupRetention()).toEqual({ keepCount: "3", encrypt: false });
  const schedule = settings.getBackupSchedule();
  // Daily goes before weekly when both are switched on. Of the six daily times, the second 09:00
  // is a duplicate and 25:00 is no time of day; at most three are kept, in order, so 18:00 is left
  // out. The empty weekly list falls back to the single weekly time.
  expect(schedule).toMatchObject({
    mode: "daily",
    dailyTimes: ["08:30", "09:00", "12:00"],
    weeklyTimes: ["21:00"],
    weeklyDays: ["Monday"],
    monthlyDate: "1",
  });
  await settings.saveBackupSchedule({ ...schedule, mode: "monthly" });
  // The earliest daily time is also stored under the key for a single time. Choosing another mode
  // keeps the daily times.
  expect(store.text("backup_daily_time")).toBe("08:30");
  expect(settings.getBackupSchedule()).toMatchObject({ mode: "monthly", dailyTimes: schedule.dailyTimes });
});

// On the left what is stored, as a record or as pairs; on the right only what differs from the
// usual keys. A chosen key pushes out a usual one on the same screen: with F12 for `returnScan`,
// `returnReview` gets none, while `orderReturn` keeps F12 in its own scope. Unknown actions and
// keys that are not texts are skipped.
test.each([
  [[], {}],
  [{ return: "F8" }, { return: "F11", cartView: "F8" }],
  [[["hold", "F2"]], { hold: "", findCart: "F2" }],
  [[["returnScan", "F12"]], { returnScan: "F12", returnReview: "", ordersSearch: "F1", returnSearch: "F1" }],
  [[["split", "F7"]], { split: "F7", clearCart: "" }],
  [
    [
      ["discount", "F4"],
      ["unknown", "F4"],
      ["search", 5],
    ],
    { discount: "F4", search: "F1" },
  ],
  // One key for two actions of a screen: the first one keeps it.
  [
    [
      ["split", "F7"],
      ["clearCart", "F7"],
    ],
    { split: "F7", clearCart: "" },
  ],
])("sale keys stored as %j", async (stored, expected) => {
  await openRealShop({ pos_shortcuts: stored });
  const keys = settings.getPosShortcuts();
  expect(keys).toEqual({ ...settings.DEFAULT_POS_SHORTCUTS, ...expected });
  await settings.savePosShortcuts(keys);
  // An action left without a key is saved with an empty one. That counts as chosen, so its usual
  // key does not come back on the second reading.
  expect(settings.getPosShortcuts()).toEqual(keys);
});

// In the first row each value is just outside its range or calendar and gives way to its default.
// The second shows what is accepted: 0 days, February 29, and 2.346 rounded to 2.35; the text
// "true" is no boolean. In the third, 2.5 bags become 0, the licence is cut to 60 characters and
// month 13 reads as empty.
test.each([
  [{ bagLimit: 10_001, returnAlertDays: 400, rabiDue: "02-30", lateChargePercent: 12 }, AGRI_DEFAULTS],
  [
    { bagLimit: 5, returnAlertDays: 0, rabiDue: "02-29", lateChargePercent: 2.346, kissanCard: "true" },
    { bagLimit: 5, returnAlertDays: 0, rabiDue: "02-29", lateChargePercent: 2.35, kissanCard: false },
  ],
  [
    { bagLimit: 2.5, bagLimitCategories: "", seedLicence: "x".repeat(80), seedLicenceExpiry: "2025-13-01" },
    { bagLimit: 0, bagLimitCategories: "", seedLicence: "x".repeat(60), seedLicenceExpiry: "" },
  ],
])("agri settings stored as %j", async (stored, expected) => {
  await openRealShop({ agri_settings: stored });
  expect(settings.getAgriSettings()).toMatchObject(expected);
});

test("only an agri shop has licences that expire", async () => {
  await openRealShop({ biz_type: "agri" });
  // Nothing was entered for this shop, yet it has 90 days and three licences: the defaults count
  // as soon as the type is agri.
  expect([settings.agriReturnDays(), settings.agriLicences().length]).toEqual([90, 3]);
  await openRealShop({ biz_type: "grocery" });
  expect([settings.agriReturnDays(), settings.agriLicences().length]).toEqual([0, 0]);
});

test("a tax authority's token never reaches a screen, nor the preview's store", async () => {
  localStorage.setItem("pos_fbr_settings", '{"enabled":true,"token":"secret","sellerNTN":"1"}');
  // `toEqual` compares the whole record, so a token that came through would fail here.
  expect(settings.getFbrSettings()).toEqual({ ...FBR_DEFAULTS, enabled: true, sellerNTN: "1" });
  // A token is refused with an error instead of being dropped silently; the settings without one
  // are saved below.
  await expect(settings.saveFbrSettings({ ...FBR_DEFAULTS, token: "secret" })).rejects.toThrow("Browser preview");
  await expect(settings.requireFbrService()).rejects.toThrow("FBR invoicing requires the desktop POS.");
  await settings.saveFbrSettings(FBR_DEFAULTS);
  // The settings began as enabled, so false shows that the last save replaced them.
  expect(settings.isFbrEnabled()).toBe(false);
});
