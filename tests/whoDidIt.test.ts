/*
 * Lets three PCs of one shop do their work and checks that the owner's activity log tells each
 * deed once, with the right person and place. The PCs work through requests to the server and
 * through the sales screen, once with the network cut. reads then polls the log until each
 * description fits exactly one row. Finally the main PC is stopped and a new one started from the
 * backup, and the log is read again.
 */
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { testPort } from "../host/shopServer/testPort";
import { localDay } from "../shared/day/businessDay";
import type { LedgerEntry } from "../shared/records/ledger";
import type { ProductHeader, Variant } from "../shared/records/product";
import { stopHost, temporaryFolder } from "./helper/host";
import { open, sell, stored } from "./helper/screens";
import { addProduct, ask, cutNetwork, openCounter, openServer, submit } from "./helper/sharedShop";
import { openShop } from "./helper/shop";

const SOAP = { barcode: "8961014001230", price: 140, stock: 50 };
/**
 * The backup is made with this password, and the new main PC needs the same one to open it.
 */
const PASSWORD = "kept-apart";

/** Whoever has done it, where, and what it was, as often as the owner reads it. */
async function reads(owner: Page, texts: Record<string, readonly (string | RegExp)[]>): Promise<void> {
  await open(owner, "Activity Log");
  const table = owner.getByRole("table", { name: "Recent activity" });
  const counts = async () => {
    // As the screen does by itself every half minute.
    await owner.evaluate(() => window.dispatchEvent(new Event("pos-activity-updated")));
    const rows = await table.getByRole("row").allInnerTexts();
    // A row counts when all its texts are found in it. search takes a string as a pattern too, so
    // a text with a character such as "(" or "." would need escaping.
    const isRead = (row: string, each: readonly (string | RegExp)[]) => each.every((text) => row.search(text) >= 0);
    return Object.fromEntries(
      Object.entries(texts).map(([name, each]) => [name, rows.filter((row) => isRead(row, each)).length]),
    );
  };
  // Exactly one row each is asked for, so a deed logged twice fails just as a missing one does.
  // The long timeout leaves room for entries that reach the server late.
  await expect
    .poll(counts, { timeout: 60_000 })
    .toEqual(Object.fromEntries(Object.keys(texts).map((name) => [name, 1])));
}

/**
 * Sends the whole product with its one variant, as an edit replaces the record. Prices are in
 * paisa: 15,000 is Rs. 150. The revisions just read go along as the expected ones, tying the edit
 * to that state of the records.
 */
async function changePrice(owner: Page, pricePaisa: number): Promise<void> {
  const [product] = await stored<(ProductHeader & { serverRevision: number })[]>(owner, "pos_products");
  const [pack] = await stored<(Variant & { serverRevision: number })[]>(owner, "pos_variants");
  if (!product || !pack) throw new Error("The shop has no product.");
  const source = { id: String(product.id), expectedRevision: product.serverRevision };
  await ask(owner, "editCatalogue", {
    ...{ requestId: crypto.randomUUID(), sourceProduct: source, imageData: "", supplierName: "" },
    product: {
      ...{ ...source, name: product.name, category: "", brand: "", description: "" },
      ...{ taxRateBasisPoints: null, attributes: {}, active: true },
    },
    variants: [
      {
        record: {
          ...{ id: String(pack.id), productId: source.id, expectedRevision: pack.serverRevision, name: product.name },
          ...{ barcode: pack.barcode, pricePaisa, costPaisa: 11_200, discountPaisa: 0, lowStockMilli: 0 },
          ...{ quantityStepMilli: 1_000, attributes: {}, active: true },
        },
        ...{ openingStockMilli: 0, archived: false },
      },
    ],
  });
}

test("the owner reads once what was done at each of three PCs, and by whom, also after a restored copy", async () => {
  const url = `https://127.0.0.1:${testPort()}`;
  const folder = await temporaryFolder();
  const dialogs = join(folder, "answer");
  // The file holds the path with which a file dialog is answered. Both runs of the main PC get it,
  // so the copy that the first one saves is the one the second opens.
  await writeFile(dialogs, join(folder, "shop.kvrodb"));
  const onServer = { as: "admin", entries: { pos_tax_enabled: false, backup_path: folder }, dialogs } as const;
  const onCounter = { isNew: true, entries: { backup_path: await temporaryFolder() } };
  const [main, one, two] = await Promise.all([openShop(onServer), openShop(onCounter), openShop(onCounter)]);
  const [owner, first, second] = [main.page, one.page, two.page];
  await openServer(main, url);
  await addProduct(owner, "Lux Soap", SOAP);
  const permissions = { canCompleteSale: true, canReceivePayment: true };
  await submit(owner, { kind: "cashierPolicy", expectedRevision: null, permissions });
  await openCounter(first, "Counter 1", url, owner);
  await openCounter(second, "Counter 2", url, owner);

  const profile = { name: "Bilal", phone: "", address: "", city: "", status: "Active", creditLimit: 0 };
  const opening = { amount: 0, side: "due", date: "" };
  const { customerId } = await submit(first, {
    ...{ kind: "profile", localId: null, expectedRevision: null, profile, opening },
  });
  const payment = { amount: 500, date: localDay(Date.now()), method: "cash", refNo: "", description: "" };
  await submit(first, { kind: "receive", localId: Number(customerId), ...payment });
  // The order matters: the customer and the payment are in this copy, the cancelling, the sale and
  // the new price come after it.
  await ask(owner, "server", { op: "backup", password: PASSWORD });
  const [receipt] = await stored<(LedgerEntry & { serverReceiptRevision: number })[]>(first, "pos_ledger_txns");
  await submit(first, {
    ...{ kind: "cancelReceipt", receiptId: receipt?.id, expectedRevision: receipt?.serverReceiptRevision },
  });
  await open(second, "POS Sales");
  // The sale is made while the counter can't reach the server, and is handed over after the
  // network is back. It must still appear under counter 2, and once.
  const mend = cutNetwork(main);
  await sell(second, SOAP.barcode);
  mend();
  await changePrice(owner, 15_000);

  const atFirst = [/at counter 1/i, "Cashier · Counter 1"];
  // These three must be readable before and after the restoring, even the sale, which is later
  // than the copy; both counters keep running meanwhile. The payment's pattern is tied to the
  // start of a line, so that the row "Deleted · Amount: 500" doesn't count as a second payment.
  const kept = {
    customer: [...atFirst, "Customers · Bilal"],
    payment: [...atFirst, "Cash txns", /^Amount: 500/m],
    sale: [/at counter 2/i, "Cashier · Counter 2", "Completed orders", "Total: 140"],
  };
  await reads(owner, {
    ...kept,
    cancelling: [...atFirst, "Cash txns", "Deleted · Amount: 500"],
    price: ["owner", "Admin · Main PC", "Lux Soap", "140 → 150"],
  });

  // The old server has to be gone first, since the new one opens at the same address.
  await stopHost(main.host);
  const next = await openShop(onServer);
  await openServer(next, url, PASSWORD);
  await reads(next.page, { ...kept, copy: ["Amina Khan", "Whole shop brought back"] });
}, 240_000);
