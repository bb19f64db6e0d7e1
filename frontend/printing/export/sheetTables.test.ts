/*
 * Lays out the tables of `sheetTables` in a real browser and measures them there, since widths and
 * line breaks exist only after layout. One browser serves all the cases, and each case opens and
 * closes a page of its own.
 */
import type { Browser } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openBrowser } from "../../core/testing/openBrowser";
import { SHEET_STYLE, type SheetCell, sheetTables } from "./sheetTables";

let browser: Browser;
beforeAll(async () => {
  browser = await openBrowser();
});
// When the browser failed to open, there is nothing to close.
afterAll(() => browser?.close());

const DATES = ["2026-03-14", "05 May 2026, 09:07 pm", "14/03/2026"];
const FIGURES = ["12345.67", "-12,345,678.5", "Rs. 1,234,567.25", "17.5%", "8964000123456", "0300 1234567"];
const NAME = "Golden Leaf Basmati Rice, extra long grain, in the bag of ten kilograms";
const names = (count: number) => Array.from({ length: count }, (_, place) => `Name ${place}`);

// Each row needs as many cells as headings; in the last case 1 + 3 + 3 × 6 = 22.
test.each<[string, string[], SheetCell[]]>([
  ["few columns", ["Date", "Description", "Amount"], ["2026-03-14", NAME, 12345.67]],
  ["a name without a blank", ["Product", "Price"], ["x".repeat(400), { text: "-12.5", color: "red" }]],
  ["more figures than a sheet has room for", names(22), [NAME, ...DATES, ...FIGURES, ...FIGURES, ...FIGURES]],
])("figures and dates stay whole, and nothing runs off the sheet: %s", async (_case, headings, row) => {
  const page = await browser.newPage({ viewport: { width: 1031, height: 700 } });
  const tables = sheetTables(headings, Array(450).fill(row), 12);
  await page.setContent(`<style>${SHEET_STYLE} body { margin: 0; font: 12px Arial }</style>${tables}`);
  // Runs inside the page: it can use nothing from this file and must return plain values.
  const seen = await page.evaluate(() => {
    const cells = [...document.querySelectorAll<HTMLElement>("td, th")];
    // Counts the different tops of the text's rectangles, rounded so that fractions of a pixel
    // don't pass for another line.
    const lines = (cell: HTMLElement) => {
      const range = document.createRange();
      range.selectNodeContents(cell);
      return new Set([...range.getClientRects()].map(({ top }) => Math.round(top))).size;
    };
    return {
      pageWidth: document.documentElement.scrollWidth,
      overflowing: cells.filter(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth).length,
      broken: cells.filter((cell) => /^[\dR+-]/.test(cell.textContent) && lines(cell) > 1).length,
      tables: [...document.querySelectorAll("table")].map((table) => [
        table.tBodies[0]?.rows.length,
        [...(table.tHead?.rows[0]?.cells ?? [])].map((cell) => cell.getBoundingClientRect().width).join(),
      ]),
    };
  });
  // The first table sets the measure: 450 rows split into 200, 200 and 50, and columns must be
  // equally wide in all three, whatever that width is.
  const widths = seen.tables[0]?.[1];
  expect(seen).toEqual({
    ...{ pageWidth: 1031, overflowing: 0, broken: 0 },
    tables: [
      [200, widths],
      [200, widths],
      [50, widths],
    ],
  });
  await page.close();
});
