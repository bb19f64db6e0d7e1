/*
 * Opens folders and links with the system's usual program, after checking that the target is an
 * existing folder or has an allowed scheme. Both then go through open, which turns a failure on
 * any platform into the same refusal.
 */
import { stat } from "node:fs/promises";
import { resolve } from "node:path";
import { Refusal } from "../../shared/refusal";
import { startProgram } from "./programs";
import type { Opener } from "./types";
import { askWindows } from "./windows/askWindows";

/**
 * Written as URL reports a protocol: in small letters and with the colon.
 */
const LINKS = ["http:", "https:", "mailto:", "whatsapp:"];
const ANSWER_LIMIT = 30_000;

/** Opens folders and links with the programs that the system has for them. */
export function createOpener(): Opener {
  return {
    async openFolder(path) {
      // An absolute path can't begin with a dash, so the program that opens it can't take it for
      // an option.
      const folder = resolve(path);
      // A file would be run instead of shown.
      const found = await stat(folder).catch(() => null);
      if (!found?.isDirectory()) throw new Refusal("The folder was not found.");
      await open(folder);
    },
    async openLink(address) {
      const link = URL.canParse(address) ? new URL(address) : null;
      if (!link || !LINKS.includes(link.protocol)) throw new Refusal("This address can't be opened.");
      // The parsed form is passed on, so what gets opened is what was checked.
      await open(link.href);
    },
  };
}

async function open(target: string): Promise<void> {
  if (!(await isOpened(target))) throw new Refusal("This PC has no program to open it with.");
}

async function isOpened(target: string): Promise<boolean> {
  if (process.platform === "win32") return askWindows("openTarget", [target], ANSWER_LIMIT);
  const program = process.platform === "darwin" ? "open" : "xdg-open";
  return startProgram(program, [target]).then(
    () => true,
    () => false,
  );
}
