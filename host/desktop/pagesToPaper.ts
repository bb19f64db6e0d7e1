import type { Browser, Page } from "playwright-core";
import { Refusal } from "../../shared/refusal";
import type { PageRenderer } from "./types";

/** An address that exists nowhere: the page is handed to the browser as its answer. */
const PAGE_ADDRESS = "http://page.invalid/";
const RENDER_LIMIT = 30_000;
const USUAL_WIDTH = 1024;
/** As low as it goes: a page is never shorter than its window, and a roll ends with its last line. */
const LEAST_HEIGHT = 1;
const PIXELS_PER_MILLIMETRE = 96 / 25.4;

/** Pages run their own scripts and show what they carry with them; everything outside stays closed to them. */
const PAGE_RULES = [
  "default-src 'none'",
  "script-src 'unsafe-inline' 'unsafe-eval' data:",
  "style-src 'unsafe-inline' data:",
  "img-src data: blob:",
  "font-src data:",
  "connect-src data:",
  "form-action 'none'",
  "base-uri 'none'",
  "sandbox allow-scripts",
].join("; ");

/**
 * A page that tries to leave while it is still being read is never said to be loaded, neither by the browser nor by the
 * event: only its state tells that it is complete. What it does on loading comes before what waits for the next turn.
 */
const DRAWN = `
  new Promise((done) => {
    const look = () => document.readyState === "complete" && setTimeout(done);
    document.addEventListener("readystatechange", look);
    look();
  })
    .then(() => window.receiptLayoutReady ?? document.fonts.ready)
    .then(() => {})`;

/** Draws pages with a browser without a window, started on first use and kept. */
export function createPageRenderer(): PageRenderer {
  let running: Promise<Browser> | null = null;
  /** Opening a page takes longer than drawing it, so that the next one stands ready. */
  let ready: Promise<EmptyPage> | null = null;

  function browser(): Promise<Browser> {
    if (running) return running;
    const starting = startBrowser();
    running = starting;
    const forget = () => {
      if (running !== starting) return;
      running = null;
      ready = null;
    };
    starting.then((started) => started.on("disconnected", forget), forget);
    return starting;
  }

  function prepare(): Promise<EmptyPage> {
    const opening = browser().then((running) => openPage(running));
    ready = opening;
    opening.catch(() => {
      if (ready === opening) ready = null;
    });
    return opening;
  }

  function takePage(scale: number): Promise<EmptyPage> {
    if (scale !== 1) return browser().then((running) => openPage(running, scale));
    const taken = ready ?? prepare();
    ready = null;
    return taken;
  }

  async function draw(html: string, width: number, use: (page: Page) => Promise<Buffer>, scale = 1): Promise<Buffer> {
    const { page, show } = await takePage(scale);
    const context = page.context();
    // Ending the page is the only way out of a script that never does. A list of a year's sales takes minutes.
    const patience = setTimeout(() => void context.close(), RENDER_LIMIT + html.length / 50);
    try {
      if (width !== USUAL_WIDTH) await page.setViewportSize({ width, height: LEAST_HEIGHT });
      await show(html);
      return await use(page);
    } finally {
      clearTimeout(patience);
      // Whoever waits for the drawing doesn't wait for this.
      context.close().catch(() => {});
      if (running && !ready) prepare().catch(() => {});
    }
  }

  return {
    toPdf(html, paper) {
      // The page is laid out for its own paper whatever the width of its window.
      if (!paper) return draw(html, USUAL_WIDTH, print);
      return draw(html, Math.round(paper.width * PIXELS_PER_MILLIMETRE), async (page) => {
        // The page has a paper of its own: the last and strongest word is the printer's.
        const size = `size: ${paper.width}mm ${paper.height}mm !important; margin: 0 !important`;
        await page.addStyleTag({ content: `@page { ${size} }` });
        return print(page);
      });
    },
    toPng: (html, { width, scale }) => draw(html, width, (page) => page.screenshot({ fullPage: true }), scale),
    async start() {
      // The first page of all takes the longest.
      await draw("", USUAL_WIDTH, print);
    },
    async close() {
      const current = await running?.catch(() => null);
      running = null;
      ready = null;
      await current?.close();
    },
  };
}

const print = (page: Page) => page.pdf({ preferCSSPageSize: true, printBackground: true });

async function startBrowser(): Promise<Browser> {
  const executablePath = process.env.SHOP_BROWSER;
  if (!executablePath) {
    throw new Refusal(
      "No browser was found to draw the page. Install Google Chrome or Microsoft Edge, then try again.",
    );
  }
  // Loading it takes as long as the rest of the host's start.
  const { chromium } = await import("playwright-core");
  return chromium.launch({
    executablePath,
    chromiumSandbox: process.getuid?.() !== 0,
    // Connections that a page could open past its rules end in a proxy that isn't there.
    args: ["--force-webrtc-ip-handling-policy=disable_non_proxied_udp"],
    proxy: { server: "http://127.0.0.1:9", bypass: "<-loopback>" },
    // The host stops in order by itself.
    handleSIGINT: false,
    handleSIGTERM: false,
    handleSIGHUP: false,
  });
}

interface EmptyPage {
  page: Page;
  /** Shows a document and waits until it is drawn. */
  show(html: string): Promise<void>;
}

async function openPage(browser: Browser, scale = 1): Promise<EmptyPage> {
  const context = await browser.newContext({
    viewport: { width: USUAL_WIDTH, height: LEAST_HEIGHT },
    deviceScaleFactor: scale,
    serviceWorkers: "block",
    acceptDownloads: false,
  });
  let document: string | undefined;
  await context.route("**", (route) => {
    // An aborted navigation leaves the page as it was.
    if (document === undefined) return route.abort("aborted");
    const body = document;
    document = undefined;
    return route.fulfill({
      contentType: "text/html; charset=utf-8",
      headers: { "Content-Security-Policy": PAGE_RULES },
      body,
    });
  });
  const page = await context.newPage();
  return {
    page,
    async show(html) {
      document = html;
      await page.goto(PAGE_ADDRESS, { timeout: RENDER_LIMIT, waitUntil: "commit" });
      // A receipt lays itself out and says when it is done; other pages are done once they have their fonts.
      await page.evaluate(DRAWN);
    },
  };
}
