/*
 * Measures the black bars of a receipt after rollToPdf, first on one long page, then divided, to
 * see that no line is cut.
 */
import { afterAll, expect, test } from "vitest";
import { createPageRenderer } from "../desktop/pagesToPaper";
import { standInDesktop } from "../desktop/standIn";
import { pdfPictures } from "../desktop/windows/pdfPictures";
import { rollToPdf } from "./rollToPdf";

const pages = createPageRenderer();
afterAll(() => pages.close());

/** A receipt of 350 mm, each line of it a black bar of 6 mm. */
const lines = "<tr><td><p></p></td></tr>".repeat(34);
/**
 * 34 lines of 6 + 4 mm and twice 5 mm of padding give the 350 mm.
 */
const receipt = `<!doctype html><title>Receipt 7</title><style>
  @page { size: 80mm 350mm; margin: 0 }
  body { margin: 0; padding: 5mm }
  table { border-collapse: collapse } td { padding: 0 0 4mm }
  p { margin: 0; width: 70mm; height: 6mm; background: #000; print-color-adjust: exact }
</style><table>${lines}</table>`;

/** The heights of the black bars on each page, in millimetres. */
async function barsOf(pdf: Buffer): Promise<number[][]> {
  const found: number[][] = [];
  for await (const { width, height, bits } of pdfPictures(pdf, 254)) {
    const row = bits.length / height;
    // Looks only at the middle column, 40 mm from the left, which each bar crosses; a pixel has
    // three bytes.
    const isBlack = (y: number) => bits[y * row + Math.round(width / 2) * 3] === 0;
    const bars: number[] = [];
    for (let y = 0; y < height; y++) {
      if (!isBlack(y)) continue;
      if (y === 0 || !isBlack(y - 1)) bars.push(0);
      // 254 dots per inch are 10 to the millimetre, so 60 black rows add up to 6.
      bars[bars.length - 1] = (bars.at(-1) ?? 0) + 0.1;
    }
    found.push(bars.map(Math.round));
  }
  return found;
}

test("a receipt that is longer than the printer's paper is divided between its lines", async () => {
  const desktop = { ...standInDesktop(), pages };
  const whole = await barsOf(await rollToPdf(desktop, receipt, null));
  expect(whole).toEqual([Array(34).fill(6)]);

  // Less the padding, 210 mm leave room for at most 20 lines, so 34 need two pages.
  desktop.printers.heldHeight = async () => 210;
  const divided = await barsOf(await rollToPdf(desktop, receipt, null));
  expect(divided).toHaveLength(2);
  // A bar cut in two would appear as two shorter ones.
  expect(divided.flat()).toEqual(whole.flat());
});
