// @vitest-environment jsdom
import { act } from "react";
import { expect, onTestFinished, test } from "vitest";
import { type Auth, AuthContext } from "../../core/auth";
import { getPrinterSettings } from "../../core/settings";
import { openRealShop } from "../../core/testing/realShop";
import { renderHook } from "../../core/testing/renderHook";
import { guessPrinterKind } from "./guessPrinterKind";
import { usePrinterSettings } from "./usePrinterSettings";

// Some names sit on a border. "HP Receipt" fits both lists, and thermal is tried first; "Deposit
// desk" holds "pos" inside a word; "L80" has one digit too few for the sheet pattern that takes
// "L805".
test.each([
  [
    "thermal",
    ["EPSON TM-T20II", "XP-80C", "HP Receipt", "POS-58", "Star Micronics TSP 100", "ZDesigner ZD220", "GP-5890X"],
  ],
  ["sheet", ["EPSON L3110 Series", "HP LaserJet Pro M404", "Microsoft Print to PDF", "Brother DCP-T510W", "L805"]],
  ["unknown", ["Default Printer", "", "Office", "Deposit desk", "L80"]],
] as const)("%s printers are known by their names", (kind, names) => {
  // The name is part of the compared pair, so a failure shows which one was misjudged.
  for (const name of names) expect([name, guessPrinterKind(name)]).toEqual([name, kind]);
});

test("what is saved fits the printers and the receipt's design", async () => {
  window.posDesktop = { listPrinters: async () => [{ name: "HP LaserJet" }] };
  // Runs even when an expectation fails, so the fake bridge does not reach other tests.
  onTestFinished(() => {
    delete window.posDesktop;
  });
  const shop = await openRealShop({ printer_paper_size: "58mm (Thermal)", printer_receipt: "XP-80C" });
  // `canFeature` reads this object at each call, so the right can be granted midway without
  // rendering anew.
  const rights = { mayEdit: false };
  const auth = { canFeature: () => rights.mayEdit } as unknown as Auth;
  const form = await renderHook(usePrinterSettings, (screen) => <AuthContext value={auth}>{screen}</AuthContext>);
  expect(form.current.printers).toEqual([{ name: "HP LaserJet" }]);

  await act(async () => form.current.chooseLabelPrinter("HP LaserJet"));
  expect(form.current).toMatchObject({ isEdited: true, values: { labelPrinter: "HP LaserJet", labelPaper: "a4" } });
  await act(() => form.current.save());
  // Without the right, nothing is stored and the edit stays in the form.
  expect([form.current.isEdited, shop.text("printer_label")]).toEqual([true, null]);

  rights.mayEdit = true;
  await act(() => form.current.save());
  expect(form.current).toMatchObject({ isEdited: false, isSaved: true });
  // The shop's design needs the wide roll.
  const stored = { receiptPrinter: "XP-80C", labelPaper: "a4", paperSize: "80mm (Thermal)" };
  // The paper was stored as 58mm; saving replaces it with 80mm.
  expect(getPrinterSettings()).toMatchObject(stored);
  expect(shop.text("printer_label_asked")).toBe("true");
});
