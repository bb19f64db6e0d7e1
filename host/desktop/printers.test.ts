/*
 * Runs the real printing code against small shell scripts that take the place of the system's
 * print programs. The scripts write their arguments and input into one temporary folder, from
 * which the tests read them back, so a test sees what the latest call left there. The Windows
 * cases need no scripts: they hand in a function that answers instead of the helper process.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { createPageRenderer } from "./pagesToPaper";
import { createPrinters } from "./printers";
import type { AskWindows } from "./windows/askWindows";
import { createWindowsPrinters } from "./windows/windowsPrinters";

const folder = mkdtempSync(join(tmpdir(), "printers-"));
const path = process.env.PATH;
const printers = createPrinters();

/** Programs that stand first on the PATH. "Off" is a printer whose queue takes documents that nobody prints. */
const programs = {
  lp: `
    printf '%s\\n' "$@" > "${folder}/asked"
    case $2 in
      Gone) echo "lp: The printer or class does not exist." >&2; exit 1 ;;
      Off) echo "request id is Off-7 (1 file(s))" ;;
      *) echo "request id is Counter-6 (1 file(s))" ;;
    esac
    cat > "${folder}/queue"`,
  lpstat: `
    case "$*" in
      -e) printf 'Counter 1; ls\\nOffice\\n' ;;
      *-o*Off) printf 'Off-7 root 1024\\n\\tStatus: Waiting for printer to become available.\\n' ;;
    esac`,
  cancel: `echo "$1" > "${folder}/cancelled"`,
};

/** What the drivers say, shortened to what counts here. */
const papers = '*PaperDimension R80x200: "227 567"\n*PaperDimension R80x297: "227 842"\n';
const descriptions: Record<string, string> = {
  "/printers/Fixed%20lengths.ppd": papers,
  "/printers/Any%20length.ppd": `${papers}*ParamCustomPageSize Height: 2 points 100 1701\n`,
};

beforeAll(() => {
  for (const [name, script] of Object.entries(programs)) {
    // Without the execute bits the scripts couldn't be started as programs.
    writeFileSync(join(folder, name), `#!/bin/sh\n${script}\n`, { mode: 0o755 });
  }
  // The old PATH stays behind the folder, because the scripts themselves need programs such as
  // cat.
  process.env.PATH = folder + delimiter + path;
});
afterAll(() => {
  process.env.PATH = path;
  rmSync(folder, { recursive: true, force: true });
});

/**
 * The lp script puts each argument on a line of its own and overwrites the file at every call, so
 * splitting gives back the latest argument list, provided that no argument holds a line break.
 */
const asked = () => readFileSync(join(folder, "asked"), "utf8").trim().split("\n");
const queue = () => readFileSync(join(folder, "queue"));

test("a page reaches the named printer as a PDF on its own paper, without a question", async () => {
  const pages = createPageRenderer();
  const pdf = await pages.toPdf("<p>Receipt</p>", { width: 148, height: 210 }).finally(() => pages.close());
  await printers.printPdf("Counter 1; ls", pdf, "Bill 7");

  // The paper is the last argument and is compared apart from the others: a PDF counts in points,
  // so 148 mm comes back with a fraction and has to be rounded first.
  const [, ...media] = /^media=Custom\.([\d.]+)x([\d.]+)mm$/.exec(asked().at(-1) ?? "") ?? [];
  expect(asked().slice(0, -1)).toEqual(["-d", "Counter 1; ls", "-t", "Bill 7", "-o"]);
  expect(media.map(Number).map(Math.round)).toEqual([148, 210]);
  expect(queue().equals(pdf)).toBe(true);
  expect(queue().toString("latin1", 0, 5)).toBe("%PDF-");
});

test("the drawer's code reaches the usual printer unchanged", async () => {
  const code = Uint8Array.of(27, 112, 0, 25, 250);
  await printers.sendRaw(null, code);
  // Without a name no -d is passed, which leaves the choice of the printer to the system.
  expect(asked()).toEqual(["-o", "raw"]);
  expect([...queue()]).toEqual([...code]);
});

test("what isn't printed is no success, and doesn't wait for the printer to come back", async () => {
  const pdf = Buffer.from("%PDF- /MediaBox [0 0 227 567]");
  await expect(printers.printPdf("Gone", pdf, "Bill 7")).rejects.toThrow("The printer or class does not exist.");
  // Here lp itself succeeds and names the job Off-7; only the queue's status tells that the
  // printer is away. The job must then be cancelled, or it could still come out after the sale was
  // told that printing failed.
  await expect(printers.printPdf("Off", pdf, "Bill 7")).rejects.toThrow("switched off or unplugged");
  expect(readFileSync(join(folder, "cancelled"), "utf8")).toBe("Off-7\n");
});

test("the printers of the PC", async () => {
  expect(await printers.list()).toEqual(["Counter 1; ls", "Office"]);
});

test("of a page that is longer than the queue's paper, only a part fits", async () => {
  // An address without a description gets an empty answer, which is the case of the printer
  // without a driver.
  const described = createServer((request, answer) => answer.end(descriptions[request.url ?? ""]));
  // Port 0 lets the system pick a free one, which is known only once the server listens.
  await new Promise<void>((done) => void described.listen(0, "127.0.0.1", done));
  process.env.CUPS_SERVER = `127.0.0.1:${(described.address() as AddressInfo).port}`;
  const page = { width: 80, height: 900 };
  try {
    // The longest paper listed has 842 points, and 842 × 25.4 / 72 is about 297 mm. With custom
    // sizes the limit is 1701 points, about 600 mm, so a page of 900 mm is cut there while one of
    // 400 mm fits whole.
    expect(await printers.heldHeight("Fixed lengths", page)).toBeCloseTo(297, 0);
    expect(await printers.heldHeight("Any length", page)).toBeCloseTo(600, 0);
    expect(await printers.heldHeight("Any length", { width: 80, height: 400 })).toBe(400);
    expect(await printers.heldHeight("Without a driver", page)).toBe(900);
  } finally {
    delete process.env.CUPS_SERVER;
    described.close();
  }
});

const office = { name: "Office", port: "USB001", isDefault: true, isOff: false };

test.each([
  ["is off", { ...office, isOff: true }, "switched off or unplugged"],
  ["would ask at each sale where to save a file", { ...office, port: "PORTPROMPT:" }, "choose another one in Settings"],
  ["is gone", { ...office, name: "Counter", isDefault: false }, "no default printer"],
])("on Windows nothing goes to a printer that %s", async (_state, printer, refusal) => {
  const asked: string[] = [];
  // Answers every task with the same single printer and notes the task's name, so a print task
  // would show up in the list.
  const ask = async (name: string) => {
    asked.push(name);
    return [printer];
  };
  const windows = createWindowsPrinters(ask as AskWindows);
  await expect(windows.printPdf(null, Buffer.from("%PDF-"), "Bill 7")).rejects.toThrow(refusal);
  await expect(windows.sendRaw(null, Buffer.from("%PDF-"))).rejects.toThrow(refusal);
  // How often the printers are listed doesn't matter; any other task would mean that something was
  // sent despite the refusal.
  expect(new Set(asked)).toEqual(new Set(["listPrinters"]));
});
