/*
 * Runs the picture code in a real browser page, where pictures can be decoded, drawn and encoded.
 * Before the tests, `images.ts` is bundled in memory into one script that leaves its exports in
 * the global `images`, and the `helpers` are added beside it. Callbacks given to `page.evaluate`
 * run in that page and send back plain values, which are then checked here in Node. The two
 * functions that only calculate are imported and called directly.
 */
import { fileURLToPath } from "node:url";
import { build } from "esbuild";
import type { Browser, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openBrowser } from "../testing/openBrowser";
import { fitWithin, pictureAddress } from "./images";

/**
 * Types only: the value exists in the page, so `images` can be used inside `page.evaluate` and
 * nowhere else in this file.
 */
declare const images: typeof import("./images");

let browser: Browser;
let page: Page;
beforeAll(async () => {
  const entry = fileURLToPath(new URL("./images.ts", import.meta.url));
  const built = await build({ entryPoints: [entry], bundle: true, write: false, format: "iife", globalName: "images" });
  browser = await openBrowser();
  page = await browser.newPage();
  await page.addScriptTag({ content: built.outputFiles[0]?.text });
  await page.addScriptTag({ content: `(${helpers})()` });
});
// When the setup fails before a browser is open, there is nothing to close.
afterAll(() => browser?.close());

declare function picture(width: number, height: number, type: string, noise?: boolean): Promise<Blob>;
declare function look(address: string): Promise<{ type: string; width: number; height: number; bytes: number }>;

/**
 * Travels to the page as source text, so its body can use browser globals and its own variables,
 * but nothing imported or declared in this file.
 */
function helpers() {
  Object.assign(globalThis, {
    /** Plain colour packs to almost nothing, noise to nearly its full size. */
    async picture(width: number, height: number, type: string, noise = false) {
      const canvas = new OffscreenCanvas(width, height);
      const surface = canvas.getContext("2d") as OffscreenCanvasRenderingContext2D;
      const pixels = surface.createImageData(width, height);
      let random = 1;
      for (let at = 0; at < pixels.data.length; at++) {
        // A fixed start gives the same noise in each run. `Math.imul` keeps the product within 32
        // bits, and the top eight become the colour: the first step gives 1103527590, whose top
        // byte is 65.
        random = Math.imul(random, 1103515245) + 12345;
        pixels.data[at] = at % 4 === 3 ? 255 : noise ? random >>> 24 : 90;
      }
      surface.putImageData(pixels, 0, 0);
      return canvas.convertToBlob({ type });
    },
    async look(address: string) {
      const file = await (await fetch(address)).blob();
      const { width, height } = await createImageBitmap(file);
      return { type: file.type, width, height, bytes: file.size };
    },
  });
}

// The last row would scale its short side to 1 × 600 / 10000 = 0.06, which rounds to 0; a side
// never falls below 1.
test.each([
  [600, 300, [600, 300]],
  [1200, 300, [600, 150]],
  [10000, 1, [600, 1]],
])("a picture of %i × %i fits as %j", (width, height, [fittingWidth, fittingHeight]) => {
  expect(fitWithin(width, height, 600)).toEqual({ width: fittingWidth, height: fittingHeight });
});

test("only stored pictures have an address at the host", () => {
  expect(pictureAddress("pos-media://image/ab12.webp")).toBe("/media/ab12.webp");
  expect(pictureAddress("data:image/png;base64,AAAA")).toBe("data:image/png;base64,AAAA");
});

test("a small picture that fits is kept byte for byte, others become smaller WebP pictures", async () => {
  const seen = await page.evaluate(async () => {
    const small = await picture(500, 300, "image/png");
    // Noise of 500 × 300 pixels holds about 450,000 bytes of colour, far above the 100 KB that may
    // stay as they are, so it is encoded again although its sides fit.
    const heavy = await picture(500, 300, "image/png", true);
    const large = await picture(1200, 300, "image/jpeg", true);
    return {
      small: { ...(await look(await images.prepareImage(small))), same: small.size },
      heavy: { ...(await look(await images.prepareImage(heavy))), same: heavy.size },
      large: { ...(await look(await images.prepareImage(large))), same: large.size },
    };
  });
  expect(seen.small).toMatchObject({ type: "image/png", width: 500, height: 300, bytes: seen.small.same });
  expect(seen.heavy).toMatchObject({ type: "image/webp", width: 500, height: 300 });
  expect(seen.heavy.bytes).toBeLessThan(seen.heavy.same);
  expect(seen.large).toMatchObject({ type: "image/webp", width: 600, height: 150 });
});

test("what is no picture is refused", async () => {
  // The type claims a PNG, but decoding goes by the content and fails.
  const prepared = page.evaluate(() => images.prepareImage(new Blob(["Soap, 50"], { type: "image/png" })));
  await expect(prepared).rejects.toThrow("This file is not an image the app can read.");
});

test("a picture for the other counters is small, or refused", async () => {
  const shared = await page.evaluate(async () => {
    const address = (file: Blob) =>
      new Promise<string>((done) => {
        const reader = new FileReader();
        reader.onload = () => done(reader.result as string);
        reader.readAsDataURL(file);
      });
    const small = await address(await picture(500, 300, "image/png"));
    const heavy = await address(await picture(900, 600, "image/png", true));
    // Turns a refusal into its message, so that one object can carry results and refusals out of
    // the page.
    const said = (reference: string) => images.shopImage(reference).catch((error: Error) => error.message);
    return {
      none: await said(""),
      kept: (await said(small)) === small,
      heavy: await look(await said(heavy)),
      temporary: await said("blob:null/1"),
    };
  });
  expect(shared).toMatchObject({
    none: "",
    kept: true,
    heavy: { type: "image/webp", width: 384, height: 256 },
    temporary: "Select the product image again to share it with the counters.",
  });
});
