/*
 * Draws real pages in a browser and judges the results by their size: the paper boxes of a PDF,
 * the pixels of a PNG. A local server notes each request it receives, which shows whether a page
 * got out. The tests share one renderer, and it needs SHOP_BROWSER to name a browser.
 */
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { afterAll, beforeAll, expect, test } from "vitest";
import { createPageRenderer } from "./pagesToPaper";

const pages = createPageRenderer();
afterAll(() => pages.close());

const reached: string[] = [];
const outside = createServer((request, answer) => {
  reached.push(request.url ?? "");
  // Answers may be read from any origin, so a fetch that got through would succeed and be counted,
  // not be stopped by the browser's rule on origins.
  answer.setHeader("Access-Control-Allow-Origin", "*");
  answer.end("from outside");
});
// Port 0 lets the system pick a free one; the test reads it from the server's address.
beforeAll(() => new Promise<void>((done) => void outside.listen(0, "127.0.0.1", done)));
afterAll(() => outside.close());

/** The paper of each page of a PDF, in whole millimetres. */
function papers(pdf: Buffer): [width: number, height: number][] {
  // Latin-1 maps each byte to one character, so the compressed parts of the file do no harm to the
  // search.
  const boxes = pdf.toString("latin1").matchAll(/\/MediaBox ?\[0 0 ([\d.]+) ([\d.]+)\]/g);
  // PDF measures in points, 72 to the inch: 226.8 points / 72 × 25.4 is 80 mm.
  const millimetres = (points?: string) => Math.round((Number(points) / 72) * 25.4);
  return [...boxes].map(([, width, height]) => [millimetres(width), millimetres(height)]);
}

// The same page is drawn twice. Its own rule asks for 80 × 120 mm, which must give way to a paper
// that the caller names.
test("a sheet has the asked size, else the page's own", async () => {
  const page = "<!doctype html><style>@page { size: 80mm 120mm; margin: 20mm }</style><p>Soap</p>";
  expect(papers(await pages.toPdf(page, { width: 148, height: 210 }))).toEqual([[148, 210]]);
  expect(papers(await pages.toPdf(page))).toEqual([[80, 120]]);
});

test("a page is drawn after its scripts have laid it out", async () => {
  // The body stays empty for 50 ms. A picture taken too early would miss the block of 100 mm,
  // which at 96 pixels to the inch is 378 pixels high.
  const html = `<body style="margin:0"><script>
    receiptLayoutReady = new Promise((done) => setTimeout(() => {
      document.body.innerHTML = '<div style="height:100mm"></div>';
      done();
    }, 50));
  </script>`;
  const png = await pages.toPng(html, { width: 300 });
  expect(png.toString("latin1", 1, 4)).toBe("PNG");
  // A PNG holds its width at byte 16 and its height at byte 20, both with the highest byte first.
  expect([png.readUInt32BE(16), png.readUInt32BE(20)]).toEqual([300, 378]);
});

test("a page reaches nothing outside itself", async () => {
  const address = `http://127.0.0.1:${(outside.address() as AddressInfo).port}`;
  // The page tries to get out through its markup first and then through its script. The server
  // can't see reads of local files, so the script counts the fetches that were answered and
  // doubles the page's height if there was one.
  const html = `<!doctype html>
    <meta http-equiv="refresh" content="0; url=${address}/refresh">
    <style>iframe { width: 10mm; height: 10mm }</style>
    <link rel="stylesheet" href="${address}/style"><link rel="preconnect" href="${address}">
    <body style="margin:0"><div style="height:100mm">
      <img src="${address}/picture"><iframe src="${address}/frame"></iframe><iframe src="file:///etc/passwd"></iframe>
    </div>
    <form action="${address}/form" method="post"></form>
    <script>
      const tries = [
        () => fetch("${address}/fetch"),
        () => fetch("file:///etc/passwd"),
        () => new WebSocket("${address}/socket".replace("http", "ws")),
        () => navigator.sendBeacon("${address}/beacon"),
        () => window.open("${address}/window"),
        () => document.forms[0].submit(),
        () => { location.href = "${address}/navigation"; },
        () => { location.href = "file:///etc/passwd"; },
      ];
      receiptLayoutReady = (async () => {
        let got = 0;
        for (const attempt of tries) {
          try {
            const answer = await attempt();
            if (answer instanceof Response) got++;
          } catch {}
        }
        await new Promise((done) => setTimeout(done, 300));
        if (got > 0) document.body.innerHTML = '<div style="height:200mm"></div>';
      })();
    </script>`;
  const png = await pages.toPng(html, { width: 300 });
  expect(reached).toEqual([]);
  // 378 pixels are the untouched 100 mm; a fetch that was answered would have made it 200 mm, or
  // 756 pixels.
  expect(png.readUInt32BE(20)).toBe(378);
});
