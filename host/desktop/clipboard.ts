import { spawn } from "node:child_process";
import { Refusal } from "../../shared/refusal";
import { findProgram, runPowerShell } from "./programs";
import type { Clipboard } from "./types";

const LINUX_PROGRAMS: [program: string, args: string[]][] = [
  ["xclip", ["-selection", "clipboard"]],
  ["xsel", ["--clipboard", "--input"]],
];

/** The system's clipboard. */
export function createClipboard(): Clipboard {
  return {
    async writeText(text) {
      if (process.platform === "win32") {
        await runPowerShell(SET_CLIPBOARD, { given: Buffer.from(text) });
        return;
      }
      const programs: typeof LINUX_PROGRAMS = process.env.WAYLAND_DISPLAY
        ? [["wl-copy", []], ...LINUX_PROGRAMS]
        : LINUX_PROGRAMS;
      const found = programs.find(([program]) => findProgram(program));
      if (!found) throw new Refusal("Nothing was copied. Install xclip, then try again.");
      await handOver(found[0], found[1], text);
    },
  };
}

/** These programs stay in the background to serve the text, so nothing of theirs may be waited for but the start. */
function handOver(program: string, args: string[], text: string): Promise<void> {
  return new Promise((done, failed) => {
    const child = spawn(program, args, { stdio: ["pipe", "ignore", "ignore"] });
    child.on("error", failed);
    child.on("exit", (code) => (code === 0 ? done() : failed(new Refusal("The text could not be copied."))));
    child.stdin.on("error", () => {});
    child.stdin.end(text);
  });
}

const SET_CLIPBOARD = "Set-Clipboard -Value ([Text.Encoding]::UTF8.GetString($given))";
