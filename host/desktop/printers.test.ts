import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { createPageRenderer } from "./pagesToPaper";
import { createPrinters } from "./printers";

const folder = mkdtempSync(join(tmpdir(), "printers-"));
const { PATH: path, SystemRoot: windows } = process.env;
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
  "System32/WindowsPowerShell/v1.0/powershell.exe": `
    echo '{"name":"Office","isDefault":true,"isOff":true}'
    echo '{"name":"Counter","isDefault":false,"isOff":false}'`,
};

beforeAll(() => {
  mkdirSync(join(folder, "System32/WindowsPowerShell/v1.0"), { recursive: true });
  for (const [name, script] of Object.entries(programs)) {
    writeFileSync(join(folder, name), `#!/bin/sh\n${script}\n`, { mode: 0o755 });
  }
  process.env.PATH = folder + delimiter + path;
  process.env.SystemRoot = folder;
});
afterAll(() => {
  process.env.PATH = path;
  if (windows === undefined) delete process.env.SystemRoot;
  else process.env.SystemRoot = windows;
  rmSync(folder, { recursive: true, force: true });
});

const asked = () => readFileSync(join(folder, "asked"), "utf8").trim().split("\n");
const queue = () => readFileSync(join(folder, "queue"));

test("a page reaches the named printer as a PDF on its own paper, without a question", async () => {
  const pages = createPageRenderer();
  const paper = { width: 148, height: 210 };
  const pdf = await pages.toPdf("<p>Receipt</p>", { paper }).finally(() => pages.close());
  await printers.printPdf("Counter 1; ls", pdf, { copies: 2, title: "Bill 7" });

  const [, ...media] = /^media=Custom\.([\d.]+)x([\d.]+)$/.exec(asked().at(-1) ?? "") ?? [];
  expect(asked().slice(0, -1)).toEqual(["-d", "Counter 1; ls", "-n", "2", "-t", "Bill 7", "-o"]);
  expect(media.map((points) => Math.round((Number(points) / 72) * 25.4))).toEqual([148, 210]);
  expect(queue().equals(pdf)).toBe(true);
  expect(queue().toString("latin1", 0, 5)).toBe("%PDF-");
});

test("the drawer's code reaches the usual printer unchanged", async () => {
  const code = Uint8Array.of(27, 112, 0, 25, 250);
  await printers.sendRaw(null, code);
  expect(asked()).toEqual(["-o", "raw"]);
  expect([...queue()]).toEqual([...code]);
});

test("what isn't printed is no success, and doesn't wait for the printer to come back", async () => {
  await expect(printers.printPdf("Gone", Buffer.from("%PDF-"))).rejects.toThrow("The printer or class does not exist.");
  await expect(printers.printPdf("Off", Buffer.from("%PDF-"))).rejects.toThrow("switched off or unplugged");
  expect(readFileSync(join(folder, "cancelled"), "utf8")).toBe("Off-7\n");
});

test("the printers of the PC", async () => {
  expect(await printers.list()).toEqual(["Counter 1; ls", "Office"]);
});

test("on Windows a printer that is off gets no documents, and the program that prints is found", async () => {
  const windowsPrinters = createPrinters("win32");
  const print = (printer: string | null) => windowsPrinters.printPdf(printer, Buffer.from("%PDF-"));
  expect(await windowsPrinters.list()).toEqual(["Office", "Counter"]);
  await expect(print(null)).rejects.toThrow("switched off or unplugged");
  await expect(print("Gone")).rejects.toThrow("not installed");
  await expect(print("Counter")).rejects.toBe("Operating System not supported");
});
