import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { createPageRenderer } from "./pages";
import { createPrinters } from "./printers";

const folder = mkdtempSync(join(tmpdir(), "printers-"));
const path = process.env.PATH;
const printers = createPrinters();

/** Programs that stand first on the PATH, as those of a PC with one receipt printer. */
const programs = {
  lp: `
    printf '%s\\n' "$@" > "${folder}/asked"
    if [ "$2" != "Counter 1; ls" ]; then echo "lp: The printer or class does not exist." >&2; exit 1; fi
    cat > "${folder}/queue"`,
  lpstat: `
    case $1 in
      -e) printf 'Counter 1; ls\\nOffice\\n' ;;
      -d) echo 'system default destination: Office' ;;
    esac`,
};

beforeAll(() => {
  for (const [name, script] of Object.entries(programs)) {
    writeFileSync(join(folder, name), `#!/bin/sh\n${script}\n`, { mode: 0o755 });
  }
  process.env.PATH = folder + delimiter + path;
});
afterAll(() => {
  process.env.PATH = path;
  rmSync(folder, { recursive: true, force: true });
});

const asked = () => readFileSync(join(folder, "asked"), "utf8").trim().split("\n");
const queue = () => readFileSync(join(folder, "queue"));

test("a page reaches the named printer as a PDF, without a question", async () => {
  const pages = createPageRenderer();
  const pdf = await pages.toPdf("<p>Receipt</p>", { paper: { width: 80 } }).finally(() => pages.close());
  await printers.printPdf("Counter 1; ls", pdf, { copies: 2, title: "Bill 7" });

  expect(asked()).toEqual(["-d", "Counter 1; ls", "-n", "2", "-t", "Bill 7"]);
  expect(queue().equals(pdf)).toBe(true);
  expect(queue().toString("latin1", 0, 5)).toBe("%PDF-");
});

test("the drawer's code reaches the printer unchanged", async () => {
  const code = Uint8Array.of(27, 112, 0, 25, 250);
  await printers.sendRaw("Counter 1; ls", code);
  expect(asked()).toEqual(["-d", "Counter 1; ls", "-o", "raw"]);
  expect([...queue()]).toEqual([...code]);
});

test("what the queue refuses is no success", async () => {
  await expect(printers.printPdf("Gone", Buffer.from("%PDF-"))).rejects.toThrow("The printer or class does not exist.");
});

test("the program that prints on Windows is found", async () => {
  await expect(createPrinters("win32").printPdf("Office", Buffer.from("%PDF-"))).rejects.toBe(
    "Operating System not supported",
  );
});

test("the printers of the PC, and which one is the usual", async () => {
  expect(await printers.list()).toEqual([
    { name: "Counter 1; ls", isDefault: false },
    { name: "Office", isDefault: true },
  ]);
});
