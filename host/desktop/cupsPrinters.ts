import { setTimeout as pause } from "node:timers/promises";
import type { PageSize } from "../../shared/bridge/printMethods";
import { Refusal } from "../../shared/refusal";
import { bestPaper } from "./bestPaper";
import { MILLIMETRES_PER_POINT, pdfPaper } from "./pdfPaper";
import { findProgram, runProgram, startProgram } from "./programs";
import type { Printers } from "./types";

const ANSWER_LIMIT = 30_000;
/** A long invoice may take its time; a printer that can't be reached says so within a moment. */
const WATCH_LIMIT = 4_000;
const WATCH_EVERY = 150;

const STOPPED = /^printer \S+ disabled since /m;
const UNREACHABLE =
  /waiting for printer to become available|not exist or is unavailable|(?:not responding|not connected|unreachable|did not respond|no longer exists|unable to locate)/i;

const SETTINGS_PROGRAMS = [
  ["system-config-printer"],
  ["gnome-control-center", "printers"],
  ["kcmshell5", "kcm_printer"],
];

/** The queues of CUPS. */
export const cupsPrinters: Printers = {
  async list() {
    return (await lpstat("-e")).split("\n").filter((name) => name !== "");
  },
  printPdf: (printer, pdf, title) => print(printer, ["-t", title, "-o", paperOf(pdf)], pdf),
  async heldHeight(printer, page) {
    const name = printer ?? / destination: (\S+)/.exec(await lpstat("-d"))?.[1];
    return Math.min(page.height, longestPaper(await driverDescription(name), page));
  },
  sendRaw: (printer, bytes) => print(printer, ["-o", "raw"], bytes),
  async openSettings() {
    const [program = "", ...options] = SETTINGS_PROGRAMS.find(([name = ""]) => findProgram(name)) ?? [];
    if (!program) throw new Refusal("This PC has no program for the settings of printers.");
    await startProgram(program, options);
  },
};

async function lpstat(...question: string[]): Promise<string> {
  if (!findProgram("lpstat")) return "";
  const answer = await runProgram("lpstat", question, { environment: ENGLISH, limit: ANSWER_LIMIT });
  return answer.output;
}

/** What the printing system says is read here, and it answers a document in the language of whoever sent it. */
const ENGLISH = { LC_ALL: "C.UTF-8" };

/** Without it the queue would put a receipt on its usual sheet. */
function paperOf(pdf: Buffer): string {
  const { width, height } = pdfPaper(pdf);
  return `media=Custom.${width}x${height}mm`;
}

/** What the driver says of the printer; nothing where none is needed. */
async function driverDescription(name = ""): Promise<string> {
  const server = process.env.CUPS_SERVER ?? "localhost:631";
  const address = `http://${server}/printers/${encodeURIComponent(name)}.ppd`;
  const answer = await fetch(address, { signal: AbortSignal.timeout(ANSWER_LIMIT) }).catch(() => null);
  return answer?.ok ? answer.text() : "";
}

/** A queue takes pages of any length, and leaves out what its printer's paper doesn't hold. */
function longestPaper(description: string, page: PageSize): number {
  const [, longest] = /^\*ParamCustomPageSize Height: +\d+ points +\S+ +([\d.]+)/m.exec(description) ?? [];
  if (longest) return Number(longest) * MILLIMETRES_PER_POINT;
  const papers = [...description.matchAll(/^\*PaperDimension [^:]+: *"([\d.]+) +([\d.]+)"/gm)].map(
    ([, width, height]) => ({
      width: Number(width) * MILLIMETRES_PER_POINT,
      height: Number(height) * MILLIMETRES_PER_POINT,
    }),
  );
  return bestPaper(papers, page)?.height ?? page.height;
}

async function print(printer: string | null, options: string[], bytes: Uint8Array): Promise<void> {
  if (!findProgram("lp")) throw new Refusal("This PC has no printing system. Install CUPS, then print again.");
  const to = printer === null ? [] : ["-d", printer];
  const end = await runProgram("lp", [...to, ...options], { input: bytes, environment: ENGLISH, limit: ANSWER_LIMIT });
  if (end.code !== 0) {
    throw new Refusal(end.problem.replace(/^lp: (Error - )?/, "").trim() || "The printer did not take the document.");
  }
  const [, job, queue] = /request id is ((\S+)-\d+)/.exec(end.output) ?? [];
  if (job && queue) await watch(job, queue);
}

/** The queue of a printer that is off takes documents too, and would print them all when it is switched on. */
async function watch(job: string, queue: string): Promise<void> {
  for (const end = performance.now() + WATCH_LIMIT; performance.now() < end; await pause(WATCH_EVERY)) {
    const [jobs, state] = await Promise.all([lpstat("-l", "-o", queue), lpstat("-p", queue)]);
    if (!jobs.includes(`${job} `)) return;
    if (!STOPPED.test(state) && !UNREACHABLE.test(jobs)) continue;
    await runProgram("cancel", [job], { limit: ANSWER_LIMIT });
    throw new Refusal(STOPPED.test(state) ? "The printer is paused." : "The printer is switched off or unplugged.");
  }
}
