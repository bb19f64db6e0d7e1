import { type Browser, chromium } from "playwright-core";

/** The browser of this PC, for what only a real page can tell: where something stands, and how large it is. */
export const openBrowser = (): Promise<Browser> =>
  chromium.launch({ executablePath: process.env.SHOP_BROWSER, chromiumSandbox: process.getuid?.() !== 0 });
