/*
 * Checks finished receipts in a real browser, because overlaps, page breaks and figure sizes exist
 * only after layout. beforeAll bundles the renderer and loads it into one page, the workshop,
 * which the tests share. Most tests have openReceipt write a receipt into a popup and then measure
 * that page or the PDF printed from it; the legibility test draws its receipts in a frame of the
 * workshop instead. Functions handed to evaluate run in the browser: they can use their argument
 * and the globals there, but no variable of this module.
 */
import { join } from "node:path";
import type { Browser, Page } from "playwright-core";
import { build } from "vite";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { ReceiptOptions } from "../../../shared/records/receipt";
import { RECEIPT_OPTION_DEFAULTS } from "../../core/settings/receiptOptions";
import { openBrowser } from "../../core/testing/openBrowser";
import { RECEIPT_TEMPLATES } from "../designs/catalogue";
import { receiptPapersFor } from "../designs/papers";
import { defaultItemColumns } from "../receipt/itemColumns";
import type { ReceiptData, ReceiptLine } from "../receipt/receiptData";

type Input = Parameters<typeof import("./renderReceiptDocument").renderReceiptDocument>[0];
/**
 * A global that the bundle defines in the workshop; it must match the name in the build options.
 * In Node it does not exist, so it can be used only inside evaluate.
 */
declare const receipts: typeof import("./renderReceiptDocument");

let browser: Browser;
/** Has the renderer as the application ships it: the page's scripts are functions of the built and shortened program. */
let workshop: Page;

beforeAll(async () => {
  browser = await openBrowser();
  const entry = join(import.meta.dirname, "renderReceiptDocument.ts");
  // Shortening matters to the tests: layoutScript sends functions as their source text, and one
  // that leans on a name outside itself fails once it runs in a receipt's page. Nothing is written
  // to disk.
  const built = await build({
    configFile: false,
    logLevel: "error",
    define: { "process.env.NODE_ENV": '"production"' },
    build: { write: false, minify: true, target: "chrome120", lib: { entry, name: "receipts", formats: ["iife"] } },
  });
  // Vite returns a library build as a list with an entry for each format, here one.
  const [bundle] = Array.isArray(built) ? built : [];
  // Times are printed in the browser's zone. With this one the bill's 13:05+05:00 is 13:05 there
  // too, on whatever machine the tests run.
  workshop = await browser.newPage({ timezoneId: "Asia/Karachi" });
  // The two checkers go in as source text and become globals beside receipts, so they must not use
  // anything else from this module.
  await workshop.addScriptTag({ content: `${bundle?.output[0].code}\n${faultsOf}\n${cutNamesOf}` });
});
afterAll(() => browser?.close());

/** The workshop writes the page itself: with its fonts it is too long to be sent to and fro. */
async function openReceipt(input: Input): Promise<Page> {
  // Listens before the popup is opened; an event that came earlier would be missed.
  const opened = workshop.waitForEvent("popup");
  await workshop.evaluate((given) => {
    const page = window.open()?.document;
    page?.write(receipts.renderReceiptDocument(given));
    page?.close();
  }, input);
  const page = await opened;
  // Evaluates to the promise that layoutScript sets, and waits for it. Before that the columns are
  // not fitted and a sheet invoice is not yet divided into pages.
  await page.evaluate("receiptLayoutReady");
  return page;
}

/**
 * The fields in more come last and can replace any other, the total included. Otherwise the total
 * is quantity times price, with no discount taken off: 3 × 14,200.5 = 42,601.5 for the first of
 * LINES.
 */
const line = (name: string, qty: number, price: number, more: Partial<ReceiptLine> = {}): ReceiptLine => ({
  name,
  qty,
  price,
  discount: 0,
  total: qty * price,
  sku: "8964000123456",
  ...more,
});

/**
 * Each line strains the layout in its own way: a long name, Urdu text, a fraction with a unit and
 * a returned part, and a large amount with a long size. Tests pick them by index or from the
 * start, so their order matters.
 */
const LINES = [
  line("Lawn Suit 3-Piece Embroidered Unstitched Winter Collection", 3, 14_200.5, { size: "M / Black", discount: 300 }),
  line("چائے پتی دانے دار", 1, 1480, { size: "950 گرام" }),
  line("Chana Daal", 1.375, 420, { unit: "Kg", returnedQty: 0.5 }),
  line("Samsung Galaxy A15", 12, 152_000, { size: "IMEI 351234567894417 / Warranty till 29-09-2027" }),
];

/**
 * The sums fit LINES: 42,601.5 + 1,480 + 577.5 + 1,824,000 = 1,868,659; less 500 and plus 4,950
 * makes 1,873,109. After 20,000 paid, 1,853,109 goes on account, and with the previous 152,000 the
 * balance is 2,005,109. They stay as they are when a test passes other lines, since no test here
 * checks a sum.
 */
const bill = (lines: ReceiptLine[], more: Partial<ReceiptData> = {}): ReceiptData => ({
  kind: "sale",
  shop: {
    name: "Al-Madina Kiryana & General Store",
    address: "Shop 14, Main Bazaar, near Jamia Masjid, Karachi",
    phone: "0321 4567890",
    ntn: "1234567-8",
    logo: "",
  },
  number: "INV-1042",
  time: "2026-03-14T13:05:00+05:00",
  cashier: "Bilal Ahmed",
  lines,
  subtotal: 1_868_659,
  discount: 500,
  tax: 4950,
  taxPercent: 5,
  total: 1_873_109,
  payment: "Credit",
  customer: "محمد عبداللہ خان",
  cnic: "42101-1234567-1",
  village: "Chak 42 NB near the old canal rest house, Tehsil Bhalwal, District Sargodha",
  account: { previous: 152_000, paid: 20_000, onAccount: 1_853_109, markup: 0, balance: 2_005_109 },
  saved: 1400,
  footer: "Thank you for your business!\nخریداری کا شکریہ",
  ...more,
});
const EVERYTHING: Partial<ReceiptOptions> = { showBarcode: true, showNTN: true, showCashier: true };

/** Sentences about Urdu shop names that run into what stands above or below them: what is drawn reaches beyond its line. */
function cutNamesOf(document: Document): string[] {
  const pen = document.createElement("canvas").getContext("2d") as CanvasRenderingContext2D;
  return Array.from(document.querySelectorAll<HTMLElement>(".shop .urdu")).flatMap((name) => {
    const place = name.closest(".shop")?.getBoundingClientRect();
    // A name in the hidden source of a sheet invoice has a box without height; only the copies on
    // the pages are judged.
    if (!place?.height) return [];
    const text = name.textContent ?? "";
    pen.font = getComputedStyle(name).font;
    const drawn = pen.measureText(text);
    // An empty inline-block stands with its bottom on the baseline, which gives the height from
    // which the ascent and descent of the ink are counted. It is removed at once, so that the page
    // stays as it was.
    const mark = document.createElement("span");
    mark.style.display = "inline-block";
    name.append(mark);
    const line = mark.getBoundingClientRect().bottom;
    mark.remove();
    // With the baseline at 40 and an ascent of 22 the ink begins at 18: a box whose top is at 20
    // cuts it off.
    const isWhole =
      line - drawn.actualBoundingBoxAscent >= place.top && line + drawn.actualBoundingBoxDescent <= place.bottom;
    return isWhole ? [] : [`"${text}" is cut off`];
  });
}

/** Sentences about texts that lie on each other, leave their page or are broken where they must not be. */
function faultsOf(document: Document): string[] {
  const faults: string[] = [];
  // One entry for each drawn line, so a wrapped text has several boxes with the same node.
  const letters: { text: string; node: Node; box: DOMRect }[] = [];
  const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  for (let node = walker.nextNode(); node; node = walker.nextNode()) {
    const parent = node.parentElement;
    const text = node.textContent?.trim() ?? "";
    // Lines of stars run over the edge on purpose.
    if (!parent || !text || parent.closest("script, .stars")) continue;
    const range = document.createRange();
    range.selectNodeContents(node);
    // Hidden text has no rectangles, so the long source behind the sheets adds nothing here.
    const lines = Array.from(range.getClientRects());
    // A text's rectangle is as high as its font asks, which is more than most letters fill. A band
    // of 0.6 of the font size, centred in it, stands for the letters: at 10 pixels in a rectangle
    // of 18, it is 6 high and begins 6 below the top. Otherwise tightly set lines would count as
    // lying on each other.
    const height = Number.parseFloat(getComputedStyle(parent).fontSize) * 0.6;
    const paper = (parent.closest(".receipt-sheet-page") ?? document.body).getBoundingClientRect();
    for (const { left, top, width, height: room } of lines) {
      const box = new DOMRect(left, top + (room - height) / 2, width, height);
      letters.push({ text, node, box });
      const isOnPaper = box.left >= paper.left && box.right <= paper.right && box.bottom <= paper.bottom;
      if (!isOnPaper) faults.push(`"${text}" leaves the paper`);
    }
    const isFigure = parent.matches('.amount, [data-item-field="price"], [data-item-field="total"]');
    // Counts different tops instead of rectangles, since one line can be drawn in several pieces.
    if (isFigure && new Set(lines.map(({ top }) => top)).size > 1) faults.push(`"${text}" is broken`);
  }
  letters.forEach((a, index) => {
    for (const b of letters.slice(index + 1)) {
      // Negative when the boxes stand apart. One from 10 to 50 and another from 48 to 90 share 2
      // pixels across, which is a fault only if they also share more than one downwards.
      const across = Math.min(a.box.right, b.box.right) - Math.max(a.box.left, b.box.left);
      const down = Math.min(a.box.bottom, b.box.bottom) - Math.max(a.box.top, b.box.top);
      if (a.node !== b.node && across > 1 && down > 1) faults.push(`"${a.text}" lies on "${b.text}"`);
    }
  });
  return faults;
}

test("every design is legible on the smallest of its papers", async () => {
  const inputs = RECEIPT_TEMPLATES.map(({ id: templateId }) => {
    // Takes the first paper as the smallest, so the test relies on the order in which
    // receiptPapersFor lists them.
    const [paper] = receiptPapersFor(templateId);
    return { data: bill(LINES), templateId, paper, options: EVERYTHING };
  });
  const shop = { ...bill([]).shop, name: "مصطفیٰ پنجاب ٹیکسٹائل" };
  // Walks over a copy, because the loop adds to inputs and would otherwise never reach its end.
  // The added bills have an Urdu shop name, which is what cutNamesOf looks for.
  for (const { paper, templateId } of [...inputs]) {
    inputs.push({ data: bill(LINES.slice(0, 1), { shop }), templateId, paper, options: EVERYTHING });
  }
  const arranged = { ...EVERYTHING, compactItems: true };
  inputs.push({ data: bill(LINES), templateId: "columns", paper: "80mm", options: arranged });
  inputs.push({ data: bill(LINES), templateId: "urdu-trade", paper: "A5", options: arranged });
  const faults = await workshop.evaluate(async (given) => {
    const frame = document.body.appendChild(document.createElement("iframe"));
    frame.style.width = "900px";
    frame.srcdoc = "<!doctype html>";
    // The document of srcdoc replaces the frame's first blank one, so contentDocument is read only
    // after this load.
    await new Promise((done) => frame.addEventListener("load", done));
    const page = frame.contentDocument as Document;
    const view = frame.contentWindow as Window & typeof globalThis & { receiptLayoutReady: Promise<void> };
    // Nearly all of a page is its Urdu font, and takes the time to read. One frame reads it once for all of them.
    const fonts = /@font-face \{[^}]*\}/g;
    // Made with the frame's own constructor, since a document does not accept a sheet constructed
    // in another. As it belongs to the document and not to its markup, it outlasts each change of
    // innerHTML below.
    const sheet = new view.CSSStyleSheet();
    page.adoptedStyleSheets = [sheet];

    const found: string[] = [];
    for (const input of given) {
      const html = receipts.renderReceiptDocument(input);
      // Filled from the first receipt alone, which relies on all designs having the same fonts.
      if (sheet.cssRules.length === 0) sheet.replaceSync((html.match(fonts) ?? []).join(""));
      page.documentElement.innerHTML = html.replaceAll(fonts, "");
      // Scripts that arrive through innerHTML do not run, but new elements with the same text do.
      // The list is copied first because page.scripts is live and grows with each one appended.
      for (const { nonce, text } of Array.from(page.scripts)) {
        page.body.append(Object.assign(page.createElement("script"), { nonce, text }));
      }
      // The scripts just added have set a new promise. The next receipt replaces the whole page,
      // so this one must be final and measured first.
      await view.receiptLayoutReady;
      found.push(
        ...[...faultsOf(page), ...cutNamesOf(page)].map((fault) => `${input.templateId} on ${input.paper}: ${fault}`),
      );
    }
    return found;
  }, inputs);
  // Compared with an empty list instead of a count, so that a failure prints the sentences.
  expect(faults).toEqual([]);
});

test("on the 80 mm roll everything lies where common heads print, a return's barcode too, and short names make room for large amounts", async () => {
  const data = bill([line("Gold Bangle", 3, 1_452_000.5), line("Tea", 1, 95)], {
    kind: "return",
    number: "RTN-1773480300000-k3f9a2",
  });
  const page = await openReceipt({ data, templateId: "stars", paper: "80mm", options: EVERYTHING });
  const found = await page.evaluate(() => {
    const paper = document.body.getBoundingClientRect();
    // 4 mm in CSS pixels, about 15.1. The comparisons below allow one pixel for rounding.
    const margin = (4 * 96) / 25.4;
    const pieces = Array.from(document.body.querySelectorAll("div, table, svg"), (piece) =>
      piece.getBoundingClientRect(),
    );
    const table = document.querySelector<HTMLElement>(".receipt-items");
    return {
      isPrinted: pieces.every(
        (piece) => piece.left > paper.left + margin - 1 && piece.right < paper.right - margin + 1,
      ),
      hasBarcode: document.querySelector(".barcode svg") !== null,
      figureSize: table?.style.getPropertyValue("--figure-size"),
    };
  });
  // An empty figure size means that fitReceiptColumns set none: even 3 × 1,452,000.5 = 4,356,001.5
  // fits at full size, in the room that the short names leave. Had the table not been found, it
  // would be undefined.
  expect(found).toEqual({ isPrinted: true, hasBarcode: true, figureSize: "" });
  await page.close();
});

/** The paper of each page of a PDF in millimetres. */
async function printed(page: Page): Promise<[width: number, height: number][]> {
  const pdf = await page.pdf({ preferCSSPageSize: true, printBackground: true });
  // Latin-1 turns each byte into one character, so the binary file can be searched as text.
  const boxes = pdf.toString("latin1").matchAll(/\/MediaBox ?\[0 0 ([\d.]+) ([\d.]+)\]/g);
  // A point is 1/72 inch: 226.77 points are 80 mm.
  const millimetres = (points?: string) => (Number(points) / 72) * 25.4;
  return [...boxes].map(([, width, height]) => [millimetres(width), millimetres(height)]);
}

test.each([
  ["stars", "80mm", 1],
  ["compact", "58mm", 120],
  ["grocery-roll", "80mm", 120],
] as const)("%s on %s with %i lines is one page as long as the receipt", async (templateId, paper, count) => {
  const lines = Array.from({ length: count }, () => LINES[2] as ReceiptLine);
  const page = await openReceipt({ data: bill(lines), templateId, paper, options: {} });
  const height = await page.evaluate(() => (document.body.getBoundingClientRect().height / 96) * 25.4);
  const pages = await printed(page);
  expect(pages).toHaveLength(1);
  expect(pages[0]?.[0]).toBeCloseTo(Number.parseInt(paper, 10), 0);
  // setRollLength rounds the height up to whole pixels and adds one, so the paper is at most two
  // pixels, about 0.53 mm, longer than the receipt. The upper limit holds only for receipts longer
  // than wide, as shorter ones get the width plus 1 mm.
  expect(pages[0]?.[1]).toBeGreaterThanOrEqual(height - 0.2);
  expect(pages[0]?.[1]).toBeLessThan(height + 1);
  await page.close();
});

test("a long invoice goes over several sheets, each with its head, the last with the closing part", async () => {
  const lines = Array.from({ length: 120 }, (_, index) => line(`Item ${index + 1}`, 1, 95));
  const returnedLines = [line("Returned shirt", 1, 500)];
  const exchange = { returnId: "RTN-1", orderId: "INV-9", amount: 500, replacementTotal: 900, returnedLines };
  const page = await openReceipt({
    data: bill(lines, { exchange }),
    templateId: "urdu-trade",
    paper: "A5",
    options: {},
  });
  const read = () =>
    page.evaluate(() =>
      Array.from(document.querySelectorAll<HTMLElement>(".receipt-sheet-page"), (sheet) => ({
        number: sheet.querySelector(".receipt-page-number")?.textContent,
        rows: Array.from(sheet.querySelectorAll("tbody tr"), (row) => row.querySelector("td")?.textContent),
        hasHead: sheet.textContent.includes("INV-1042") && sheet.querySelectorAll("thead").length > 0,
        isClosed: sheet.querySelectorAll(".invoice-sign").length === 1,
        isRightToLeft: sheet.dir === "rtl",
      })),
    );
  const sheets = await read();
  // No row is lost, doubled or moved at a page break. The last "1" is the returned shirt, whose
  // own table counts from the start again.
  expect(sheets.flatMap(({ rows }) => rows)).toEqual([...lines.map((_, index) => String(index + 1)), "1"]);
  sheets.forEach((sheet, index) => {
    const number = `${index + 1} / ${sheets.length}`;
    expect(sheet).toMatchObject({ number, hasHead: true, isRightToLeft: true, isClosed: index === sheets.length - 1 });
  });
  const papers = await printed(page);
  // A sheet that ran over its paper would add a page to the PDF and break this match.
  expect(papers).toHaveLength(sheets.length);
  expect(papers.every(([width, height]) => Math.round(width) === 148 && Math.round(height) === 210)).toBe(true);
  await page.close();
});

test.each([
  [3, [["1", "2"], ["3"]]],
  [1, [["1"]]],
])("terms longer than a sheet leave %i items in place", async (count, rows) => {
  // Seventy lines do not fit below the items. With three items the closing part moves to a new
  // sheet and takes the last row along, hence 1 and 2, then 3. A single item stays, because its
  // sheet would be left with a head and nothing below it.
  const footer = "Exchange within 7 days.\n".repeat(70);
  const data = bill(LINES.slice(0, count), { footer });
  const page = await openReceipt({ data, templateId: "register", paper: "A5", options: {} });
  const sheets = await page.evaluate(() =>
    Array.from(document.querySelectorAll<HTMLElement>(".receipt-sheet-page"), (sheet) => ({
      rows: Array.from(sheet.querySelectorAll("tbody tr"), (row) => row.querySelector("td")?.textContent),
      isClosed: sheet.textContent.includes("Authorized signature"),
    })),
  );
  expect(sheets.map((sheet) => sheet.rows)).toEqual(rows);
  // The last sheet without signatures is the one before the end: index 0 of two sheets, or -1,
  // meaning none, when there is only one.
  expect(sheets.map(({ isClosed }) => isClosed).lastIndexOf(false)).toBe(rows.length - 2);
  await page.close();
});

test("nothing that the shop has stored runs in a receipt's page", async () => {
  // Ends a quoted attribute, a style, a title and a script in turn, then brings an image and a
  // script that would each set hacked on the window.
  const attack = `"'></style></title></script><img src=x onerror="hacked=1"><script>hacked=1</script>`;
  const isKey = (name: string) => name === "kind" || name === "key";
  /** With the attack in place of every text and figure. */
  const poisoned = <Record>(record: Record): Record =>
    JSON.parse(
      JSON.stringify(record, (name, value) => {
        // stringify calls this for nested properties and list entries too. Booleans pass
        // unchanged, so the switches in the options keep their setting.
        return (typeof value === "string" || typeof value === "number") && !isKey(name) ? attack : value;
      }),
    );
  const returnedLines = LINES.slice(0, 1);
  // The empty texts and zeros are only places for poisoned to fill. What counts is that the
  // optional parts are there, so that a design which prints them has something to print.
  const data = bill(LINES.slice(0, 1), {
    shop: { name: "", address: "", phone: "", ntn: "", logo: "" },
    exchange: { returnId: "", orderId: "", amount: 0, replacementTotal: 0, returnedLines },
    installment: { months: 1, markupPercent: 1, markup: 1, advance: 0, financed: 0, monthly: 0, schedule: [] },
    prescription: { patient: "", doctor: "", ref: "" },
    licences: [""],
    oldNumber: "",
    businessDate: "",
  });
  const layout = { ...RECEIPT_OPTION_DEFAULTS, ...EVERYTHING, showLogo: true, itemColumns: defaultItemColumns() };
  for (const templateId of ["savings", "compact", "urdu-agri"]) {
    const options = poisoned({ ...layout, compactItems: templateId === "savings" });
    const page = await openReceipt({ data: poisoned(data), templateId, options });
    // Counts elements that the data could have created, then logos, then looks for the mark of a
    // script that ran. At least one logo has to be there, or the first count would say nothing
    // about a replaced logo.
    const found = await page.evaluate(() => [
      document.querySelectorAll("[onerror], img:not(.logo), script:not([nonce])").length,
      document.querySelectorAll(".logo").length,
      "hacked" in window,
    ]);
    expect(found[0], templateId).toBe(0);
    expect(found[1], templateId).toBeGreaterThan(0);
    expect(found[2], templateId).toBe(false);
    await page.close();
  }
});
