import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { createRequire } from "node:module";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { Refusal } from "../../shared/refusal";
import { runPowerShell } from "./programs";
import type { Printers } from "./types";

const ANSWER_LIMIT = 30_000;
/** A sale asks for the printers, prints and opens the drawer, and each question costs half a second. */
const FRESH_FOR = 5_000;

interface WindowsPrinter {
  name: string;
  isDefault: boolean;
  isOff: boolean;
}

let known: { at: number; printers: Promise<WindowsPrinter[]> } | null = null;

/** The printers of Windows. */
export const windowsPrinters: Printers = {
  async list() {
    return (await readPrinters()).map(({ name }) => name);
  },
  async printPdf(printer, pdf, { copies = 1, title = "Document" } = {}) {
    const name = await reachable(printer);
    // Of use on Windows alone. An `import` finds no names in this package.
    const { print } = createRequire(import.meta.url)("pdf-to-printer") as typeof import("pdf-to-printer");
    const folder = await mkdtemp(join(tmpdir(), "print-"));
    const file = join(folder, `${fileNameFor(title)}.pdf`);
    try {
      await writeFile(file, pdf);
      await print(file, { printer: name, copies, scale: "noscale", silent: true });
    } finally {
      // A virus scanner that still reads the file must not make a failure of a printed bill.
      await rm(folder, { recursive: true, force: true, maxRetries: 5 }).catch(() => {});
    }
  },
  async sendRaw(printer, bytes) {
    await runPowerShell(SEND_RAW, {
      environment: { SHOP_PRINTER: await reachable(printer) },
      given: bytes,
      limit: ANSWER_LIMIT,
    });
  },
  async openSettings() {
    await runPowerShell("Start-Process 'ms-settings:printers'", { limit: ANSWER_LIMIT });
  },
};

function readPrinters(): Promise<WindowsPrinter[]> {
  const printers = runPowerShell(LIST_PRINTERS, { limit: ANSWER_LIMIT }).then((found) =>
    found
      .split(/\r?\n/)
      .filter((line) => line !== "")
      .map((line) => JSON.parse(line) as WindowsPrinter),
  );
  known = { at: Date.now(), printers };
  return printers;
}

/** The queue of a printer that is off takes documents too, and would print them all when it is switched on. */
async function reachable(asked: string | null): Promise<string> {
  const isFresh = known && Date.now() - known.at < FRESH_FOR;
  const printers = await (isFresh && known ? known.printers : readPrinters());
  const printer = printers.find(({ name, isDefault }) => (asked === null ? isDefault : name === asked));
  if (!printer) throw new Refusal(asked === null ? "This PC has no default printer." : "The printer is not installed.");
  if (printer.isOff) throw new Refusal("The printer is switched off or unplugged.");
  return printer.name;
}

/** The queue shows the name of the file as the document's title. */
function fileNameFor(title: string): string {
  const name = title.replace(/[^\p{L}\p{N} -]/gu, " ").trim();
  return name.slice(0, 60) || "Document";
}

const LIST_PRINTERS = `
Get-CimInstance Win32_Printer | ForEach-Object {
  ConvertTo-Json -Compress @{
    name = $_.Name
    isDefault = [bool]$_.Default
    isOff = [bool]$_.WorkOffline -or $_.PrinterStatus -eq 7
  }
}`;

/** Printer drivers would draw the bytes as text: only the spooler's own raw documents reach the printer unchanged. */
const SEND_RAW = `
Add-Type -TypeDefinition @'
using System;
using System.ComponentModel;
using System.Runtime.InteropServices;

public static class RawPrinter {
  [StructLayout(LayoutKind.Sequential, CharSet = CharSet.Unicode)]
  struct Document { public string Name; public string File; public string Type; }

  [DllImport("winspool.drv", CharSet = CharSet.Unicode, SetLastError = true)]
  static extern bool OpenPrinter(string name, out IntPtr printer, IntPtr defaults);
  [DllImport("winspool.drv", CharSet = CharSet.Unicode, SetLastError = true)]
  static extern int StartDocPrinter(IntPtr printer, int level, ref Document document);
  [DllImport("winspool.drv", SetLastError = true)]
  static extern bool StartPagePrinter(IntPtr printer);
  [DllImport("winspool.drv", SetLastError = true)]
  static extern bool WritePrinter(IntPtr printer, byte[] bytes, int count, out int written);
  [DllImport("winspool.drv", SetLastError = true)]
  static extern bool EndPagePrinter(IntPtr printer);
  [DllImport("winspool.drv", SetLastError = true)]
  static extern bool EndDocPrinter(IntPtr printer);
  [DllImport("winspool.drv", SetLastError = true)]
  static extern bool ClosePrinter(IntPtr printer);

  public static void Send(string name, byte[] bytes) {
    IntPtr printer;
    if (!OpenPrinter(name, out printer, IntPtr.Zero)) throw new Win32Exception();
    try {
      var document = new Document { Name = "Shop", File = null, Type = "RAW" };
      if (StartDocPrinter(printer, 1, ref document) == 0) throw new Win32Exception();
      int written = 0;
      var sent = StartPagePrinter(printer)
        && WritePrinter(printer, bytes, bytes.Length, out written) && written == bytes.Length;
      var problem = sent ? null : new Win32Exception();
      EndPagePrinter(printer);
      EndDocPrinter(printer);
      if (problem != null) throw problem;
    } finally {
      ClosePrinter(printer);
    }
  }
}
'@
[RawPrinter]::Send($env:SHOP_PRINTER, $given)`;
