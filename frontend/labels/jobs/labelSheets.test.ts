/*
 * Lays out a full job in a real browser and measures where its labels land, since the places
 * result from the grid's styles and from the page's own script that repeats labels.
 */
import { expect, onTestFinished, test } from "vitest";
import { openBrowser } from "../../core/testing/openBrowser";
import { labelDocument } from "./labelDocument";
import { sheetPages } from "./labelSheets";

const A4 = { width: 210, height: 297 };

test("labels stand in their places on A4 sheets, from the first to the last", async () => {
  const browser = await openBrowser();
  // Registered right after opening, so the browser is closed even when an expectation fails.
  onTestFinished(() => browser.close());
  const page = await browser.newPage();
  // Two sheets of 24, each written with a single label that the page copies 23 times.
  const sheets = sheetPages([{ html: "Polo", qty: 48 }], { width: 50, height: 30 }, A4);
  await page.setContent(labelDocument(sheets, { title: "Labels", paper: A4 }));

  const places = await page.evaluate(() =>
    [...document.querySelectorAll("section")].map((sheet) => {
      // Measured from the corner of its own sheet, so both sheets give the same figures.
      const corner = sheet.getBoundingClientRect();
      // CSS counts 96 pixels to an inch of 25.4 mm; the result is rounded to a tenth of a
      // millimetre.
      const inMm = (pixels: number) => Math.round((pixels * 254) / 96) / 10;
      return [...sheet.querySelectorAll(".label")].map((label) => {
        const { left, top, width, height } = label.getBoundingClientRect();
        return [left - corner.left, top - corner.top, width, height].map(inMm);
      });
    }),
  );
  // In three columns of eight, 8 mm from the edges of the paper and 2 mm from each other.
  const [first, last] = [
    [8, 8, 50, 30],
    [8 + 2 * 52, 8 + 7 * 32, 50, 30],
  ];
  expect(places.map((labels) => [labels.length, labels[0], labels.at(-1)])).toEqual(Array(2).fill([24, first, last]));
});
