import { readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { Refusal } from "../../shared/refusal";
import { asAdmin, asCashier, openTestShop } from "../access/testShop";
import { sessionMethods } from "../signIn/session";
import { printMethods } from "./printMethods";

const ledger = { html: "<p>Ledger</p>", title: "Customer Ledger - A/C: Noor", page: "Customers" } as const;

test("a PDF is written where the person says", async () => {
  const { context } = await openTestShop();
  const file = join(context.dataFolder, "ledger.pdf");
  const names: string[] = [];
  await sessionMethods.login(context, asAdmin);
  // The stand-in's dialogs are closed without a choice.
  expect(await printMethods.exportPdf(context, ledger)).toEqual({ canceled: true });

  context.desktop.dialogs.chooseSaveFile = async (_title, name) => {
    names.push(name);
    return file;
  };
  expect(await printMethods.exportPdf(context, ledger)).toEqual({ canceled: false });
  expect(readFileSync(file, "latin1")).toMatch(/^%PDF-/);
  // Slash and colon can't stand in a file name: "A/C: Noor" becomes "A-C- Noor".
  expect(names).toEqual(["Customer Ledger - A-C- Noor.pdf"]);
});

test("a role exports only what its rights allow", async () => {
  const { context } = await openTestShop();
  context.database.set("pos_cashier_features", JSON.stringify({ "Customers:export": false }));
  // Nobody has signed in yet, and that is refused as well.
  await expect(printMethods.exportPdf(context, ledger)).rejects.toThrow(Refusal);
  await sessionMethods.login(context, asCashier);
  await expect(printMethods.exportPdf(context, ledger)).rejects.toThrow("Your role cannot export on Customers.");
});

test("a page goes to the printer with its title, and the drawer opens there", async () => {
  const { context } = await openTestShop();
  const { printers, pages } = context.desktop;
  const print = (printer: string) => printMethods.printHtml(context, "<title>Return &amp; Exchange 7</title>", printer);
  await expect(print("Default Printer")).rejects.toThrow("Please sign in first.");

  await sessionMethods.login(context, asCashier);
  const asked: unknown[] = [];
  printers.printPdf = async (printer, _pdf, title) => void asked.push([printer, title]);
  printers.sendRaw = async (printer, code) => void asked.push([printer, ...code]);
  // Awaited one after the other, so that the order of the entries is certain.
  expect([await print("Default Printer"), await print("XP-80C")]).toEqual([{ ok: true }, { ok: true }]);
  await printMethods.openCashDrawer(context, "XP-80C");
  const title = "Return & Exchange 7";
  // The default printer is passed on as null, and the title has its entity turned back into a
  // plain ampersand.
  expect(asked).toEqual([
    [null, title],
    ["XP-80C", title],
    ["XP-80C", 0x1b, 0x70, 0, 25, 250],
  ]);

  // A Refusal becomes an answer: its full stop goes and its first letter turns small, to fit into
  // another sentence.
  printers.printPdf = () => Promise.reject(new Refusal("The printer is paused."));
  expect(await print("XP-80C")).toEqual({ ok: false, reason: "the printer is paused" });
  // Another kind of error is passed on to the caller instead of becoming an answer.
  pages.toPdf = () => Promise.reject(new Error("crashed"));
  await expect(print("XP-80C")).rejects.toThrow("crashed");
});
