/*
 * Gathers everything the host asks of its machine into one object. Keep the one that was made:
 * each call creates another page renderer, which starts a browser of its own.
 */
import { createClipboard } from "./clipboard";
import { createDialogs } from "./dialogs";
import { createOpener } from "./opener";
import { createPageRenderer } from "./pagesToPaper";
import { createPrinters } from "./printers";
import { createSecretStore } from "./secretStore";
import type { Desktop } from "./types";

/** The machine that the host runs on. */
export function createDesktop(): Desktop {
  return {
    pages: createPageRenderer(),
    printers: createPrinters(),
    dialogs: createDialogs(),
    opener: createOpener(),
    clipboard: createClipboard(),
    secrets: createSecretStore(),
  };
}
