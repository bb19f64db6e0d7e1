// npm start: opens the shop.
import { build, install, orStop, provideBrowser, Stop } from "./prepare.mjs";

await orStop(() => {
  install();
  build();
  try {
    provideBrowser();
  } catch (error) {
    // Without a window the shop runs, and only printing needs the browser.
    if (!(error instanceof Stop && process.argv.includes("--no-window"))) throw error;
    console.log(error.message);
  }
});
await import("../dist/host/main.js");
