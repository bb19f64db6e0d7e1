import { chmod, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { temporaryFolder } from "./helper/host";
import { scan } from "./helper/scanner";
import { openShop } from "./helper/shop";

const SOAP = "8961014001230";
const ENTRIES = {
  pos_products: [{ id: 1, name: "Lux Soap", category: "Personal", status: "Active" }],
  pos_variants: [{ id: 1, productId: 1, sku: "LS", barcode: SOAP, price: 140, cost: 118, stock: 12, attributes: {} }],
  printer_cash_drawer: "true",
};
/** Takes the place of the printing system: there is a printer, but what is sent to it never ends. */
const PROGRAMS = { lpstat: '[ "$1" = -e ] && echo Till; exit 0', lp: "exec sleep 60" };

test("a printer that doesn't answer keeps nobody from selling", async () => {
  const folder = await temporaryFolder();
  for (const [name, script] of Object.entries(PROGRAMS)) {
    await writeFile(join(folder, name), `#!/bin/sh\n${script}\n`);
    await chmod(join(folder, name), 0o755);
  }
  vi.stubEnv("PATH", `${folder}:${process.env.PATH}`);
  const { page } = await openShop({ as: "cashier", entries: ENTRIES });
  vi.unstubAllEnvs();

  await page.getByRole("navigation", { name: "Pages" }).getByRole("button", { name: "POS Sales" }).click();
  await page.getByText("Cart is empty").waitFor();
  // Each sale asks for a receipt and for the drawer.
  for (let sale = 1; sale <= 5; sale += 1) {
    await scan(page, SOAP);
    await page.getByLabel("Cart item Lux Soap").waitFor();
    const start = Date.now();
    await page.keyboard.press("F12");
    await page.getByRole("dialog", { name: "Sale invoice" }).waitFor();
    expect(Date.now() - start).toBeLessThan(15_000);
    await page.keyboard.press("Escape");
    // A press so soon after a sale counts as the first one's.
    await page.waitForTimeout(700);
  }
});
