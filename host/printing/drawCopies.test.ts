/*
 * Prints labels through drawCopies with a real renderer, closed after the last test. Each page is
 * known by its share of black, so the list of shares shows both order and repeats.
 */
import { afterAll, expect, test } from "vitest";
import { createPageRenderer } from "../desktop/pagesToPaper";
import { pdfPaper } from "../desktop/pdfPaper";
import { pdfPictures } from "../desktop/windows/pdfPictures";
import { drawCopies } from "./drawCopies";

const renderer = createPageRenderer();
afterAll(() => renderer.close());

const paper = { width: 40, height: 20 };
const style = `<style>@page { size: 40mm 20mm; margin: 0 } * { margin: 0 } section { height: 20mm; break-after: page }
section:last-of-type { break-after: auto }</style>`;

/** How much of each printed page is black, in percent. */
async function blackness(pages: [black: number, copies: number][]): Promise<number[]> {
  const sections = pages.map(
    ([black, copies]) =>
      `<section data-copies="${copies}"><div style="background:#000;width:${black}%;height:20mm"></div></section>`,
  );
  // The script stands behind the last section, so drawCopies has to take it off the last page and
  // end each part with it.
  const html = `<!doctype html><title>x</title>${style}<body>${sections.join("")}<script>/* repeats them */</script></body>`;
  const pdf = await drawCopies(renderer, html, paper);
  expect(Math.round(pdfPaper(pdf).width)).toBe(paper.width);
  const found: number[] = [];
  for await (const { bits } of pdfPictures(pdf, 72)) {
    // Rounded to the nearest ten, so 19.6 percent counts as 20.
    found.push(Math.round((100 * bits.filter((byte) => byte === 0).length) / bits.length / 10) * 10);
  }
  return found;
}

test("each page is printed as often as it says, in its order, however many there are", async () => {
  expect(
    await blackness([
      [20, 2],
      [80, 1],
      [50, 3],
    ]),
  ).toEqual([20, 20, 80, 50, 50, 50]);
  // 510 pages make two parts of 255 where at least three processors are available, otherwise one;
  // the shares must run on across the seam.
  const many = Array.from({ length: 510 }, (_, index): [number, number] => [10 * (index % 10), 1]);
  expect(await blackness(many)).toEqual(many.map(([black]) => black));
});
