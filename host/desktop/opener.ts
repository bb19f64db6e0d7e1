import { spawn } from "node:child_process";
import { stat } from "node:fs/promises";
import { resolve } from "node:path";
import { Refusal } from "../../shared/refusal";
import { findProgram, runPowerShell } from "./programs";
import type { Opener } from "./types";

const LINKS = ["http:", "https:", "mailto:", "whatsapp:"];
const LONGEST_START = 3_000;

/** Opens folders and links with the programs that the system has for them. */
export function createOpener(): Opener {
  return {
    async openFolder(path) {
      const folder = resolve(path);
      // A file would be run instead of shown.
      const found = await stat(folder).catch(() => null);
      if (!found?.isDirectory()) throw new Refusal("The folder was not found.");
      await open(folder);
    },
    async openLink(address) {
      const link = URL.canParse(address) ? new URL(address) : null;
      if (!link || !LINKS.includes(link.protocol)) throw new Refusal("This address can't be opened.");
      await open(link.href);
    },
  };
}

async function open(target: string): Promise<void> {
  if (process.platform === "win32") {
    await runPowerShell("Start-Process -FilePath $env:SHOP_TARGET", { environment: { SHOP_TARGET: target } });
    return;
  }
  const program = process.platform === "darwin" ? "open" : "xdg-open";
  if (!findProgram(program)) throw new Refusal("This PC has no program to open it with.");
  await started(program, target);
}

/** Some desktops keep the opener running as long as the opened window: one that still runs has done its work. */
function started(program: string, target: string): Promise<void> {
  return new Promise((done, failed) => {
    const child = spawn(program, [target], { detached: true, stdio: "ignore" });
    const patience = setTimeout(done, LONGEST_START);
    child.unref();
    child.on("error", failed);
    child.on("exit", (code) => {
      clearTimeout(patience);
      if (code === 0) done();
      else failed(new Refusal("This PC has no program to open it with."));
    });
  });
}
