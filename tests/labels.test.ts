import { readdirSync, readFileSync, writeFileSync } from "node:fs";
import { delimiter, join } from "node:path";
import { beforeEach, expect, test } from "vitest";
import { localDay } from "../shared/day/businessDay";
import { temporaryFolder } from "./helper/host";
import { openShop } from "./helper/shop";

/**
 * It is set anew before each test. The scripts below carry this path in their text, so it has to
 * be known before they are written.
 */
let queue = "";

/** A label printer: whatever it gets lies in the queue's folder. */
beforeEach(async () => {
  const programs = await temporaryFolder();
  queue = await temporaryFolder();
  // A file is named after the number of files that lie there already, which the shell counts
  // before it creates the new one: the first document is 0.pdf, the second 1.pdf.
  const scripts = {
    lp: `cat > "${queue}/$(ls "${queue}" | wc -l).pdf"; echo "request id is Zebra-1 (1 file(s))"`,
    lpstat: 'if [ "$1" = "-e" ]; then echo Zebra; fi',
  };
  for (const [name, script] of Object.entries(scripts)) {
    writeFileSync(join(programs, name), `#!/bin/sh\n${script}\n`, { mode: 0o755 });
  }
  // The folder goes in front, so that these two are found before commands of the same name that
  // the system has.
  process.env.PATH = programs + delimiter + process.env.PATH;
});

/** The printed documents, the oldest first, without their names and times and where these lie in the file. */
const printed = () =>
  readdirSync(queue).map((_, index) => {
    // In latin1 each byte becomes one character, so compressed parts of the file can be compared
    // as text without loss.
    const pdf = readFileSync(join(queue, `${index}.pdf`), "latin1");
    return pdf.slice(0, pdf.lastIndexOf("\nxref")).replace(/\/(Title|CreationDate|ModDate) ?\(.*?\)/gs, "");
  });
/**
 * The word boundary leaves out the /Pages node, which would count as one page too many. Without a
 * match the result is undefined, not 0.
 */
const pagesOf = (pdf = "") => pdf.match(/\/Type ?\/Page\b/g)?.length;

/**
 * The delivery has 1 + id % 3 pieces of each. From 1 to 40 the remainder is 1 for fourteen numbers
 * and 2 for thirteen, so there are 40 + 14 + 26 = 80 labels.
 */
const ARTICLES = Array.from({ length: 40 }, (_, index) => index + 1);

const shop = {
  biz_type: "garments",
  printer_label: "Zebra",
  pos_products: [
    { id: 1, name: "Lawn Suit 3-Piece", status: "Active", attributes: {} },
    ...ARTICLES.map((id) => ({ id: 100 + id, name: `Kurta ${id}`, status: "Active", attributes: {} })),
  ],
  pos_variants: [
    {
      id: 1,
      productId: 1,
      sku: "MED-1001-BLK",
      barcode: "MED-1001-BLK",
      price: 4200,
      status: "Active",
      attributes: { size: "M", color: "Black" },
    },
    ...ARTICLES.map((id) => ({
      id: 100 + id,
      productId: 100 + id,
      sku: `LRG-${2000 + id}-WHT`,
      barcode: `LRG-${2000 + id}-WHT`,
      price: 1500 + id,
      status: "Active",
      attributes: { size: "L", color: "White" },
    })),
  ],
  pos_purchases: [
    {
      id: "delivery",
      supplierId: 7,
      supplier: "Madina Traders",
      invoice: "1",
      date: localDay(Date.now()),
      status: "Received",
      items: ARTICLES.map((id) => ({ productId: 100 + id, name: "", sku: "", qty: 1 + (id % 3), cost: 900 })),
    },
  ],
};

test("a delivery gets its labels, and the designer's label is the one that is printed", async () => {
  const { page } = await openShop({ as: "admin", entries: shop });
  const press = (name: string) => page.getByRole("button", { name, exact: true }).first().click();
  await press("Remind me at next sign-in");
  await press("Print Labels");
  const start = Date.now();
  await page.getByRole("tablist", { name: "Label printing views" }).getByRole("tab").first().press("ArrowRight");
  await press("Add to selected items");
  await page.getByText("80 total labels").waitFor();
  await page.keyboard.press("F9");
  await page.getByText("80 labels sent to the printer").waitFor();
  expect(Date.now() - start).toBeLessThan(60_000);
  expect(pagesOf(printed()[0])).toBe(80);

  // The suit isn't in the delivery, so its one label can't be left over from there. It is typed in
  // small letters though its barcode has capitals.
  await page.keyboard.press("F1");
  await page.keyboard.type("med-1001-blk");
  await page.keyboard.press("Enter");
  await page.getByText("1 total label").waitFor();
  await page.getByTitle(/Settings → Barcode changes it/).click();
  await press("Redesign this label");
  await press("Make editable copy");
  await page.getByRole("spinbutton", { name: "Label width in millimetres" }).fill("70");
  await page.getByRole("button", { name: "Barcode Text settings" }).press("Alt+ArrowUp");
  await page.getByRole("switch", { name: "Print Color" }).click();
  await press("Test Print");
  // No message is waited for after the test print, so the queue is asked until the second document
  // lies there.
  await expect.poll(() => printed().length).toBe(2);
  await press("Save copy");
  await page.keyboard.type("Eid tags");
  await page.keyboard.press("Enter");
  await page.getByRole("group", { name: "Actions for Eid tags" }).waitFor();

  await press("Back to settings");
  await page.getByRole("option", { name: /Eid tags/ }).click();
  await press("Save Changes");
  await page.getByText("Saved. Print Labels and stock labels use this design.").waitFor();
  await press("Print Labels");
  await page.getByRole("link", { name: "Eid tags" }).waitFor();
  await page.keyboard.press("F9");
  await page.getByText("1 label sent to the printer").waitFor();
  const [, fromDesigner, fromList] = printed();
  // The comparison is made first and its result is checked, so a difference doesn't pour two whole
  // PDFs into the report.
  expect(fromList === fromDesigner).toBe(true);
});
