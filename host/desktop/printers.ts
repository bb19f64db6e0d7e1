import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { createRequire } from "node:module";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { Refusal } from "../../shared/refusal";
import { findProgram, runPowerShell, runProgram } from "./programs";
import type { PrinterInfo, Printers } from "./types";

const QUEUE_LIMIT = 30_000;

/** The printers of this PC, by the names that the system gives them. */
export function createPrinters(platform = process.platform): Printers {
  return platform === "win32" ? windowsPrinters : cupsPrinters;
}

const cupsPrinters: Printers = {
  async list() {
    if (!findProgram("lpstat")) return [];
    const [names, chosen] = await Promise.all([lpstat("-e"), lpstat("-d")]);
    const defaultName = /^system default destination: (.+)$/m.exec(chosen)?.[1];
    return names
      .split("\n")
      .filter((name) => name !== "")
      .map((name) => ({ name, isDefault: name === defaultName }));
  },
  printPdf: (printer, pdf, { copies = 1, title = "Document" } = {}) =>
    sendToQueue(["-d", printer, "-n", String(copies), "-t", title], pdf),
  sendRaw: (printer, bytes) => sendToQueue(["-d", printer, "-o", "raw"], bytes),
};

async function lpstat(question: string): Promise<string> {
  const answer = await runProgram("lpstat", [question], { environment: { LC_ALL: "C" }, limit: QUEUE_LIMIT });
  return answer.output;
}

async function sendToQueue(args: string[], bytes: Uint8Array): Promise<void> {
  if (!findProgram("lp")) throw new Refusal("This PC has no printing system. Install CUPS, then print again.");
  const end = await runProgram("lp", args, { input: bytes, limit: QUEUE_LIMIT });
  if (end.code === 0) return;
  throw new Refusal(end.problem.replace(/^lp: (Error - )?/, "").trim() || "The printer did not take the document.");
}

const windowsPrinters: Printers = {
  async list() {
    const found = await runPowerShell(LIST_PRINTERS, { limit: QUEUE_LIMIT });
    return found
      .split(/\r?\n/)
      .filter((line) => line !== "")
      .map((line) => JSON.parse(line) as PrinterInfo);
  },
  async printPdf(printer, pdf, { copies = 1, title = "Document" } = {}) {
    // Of use on Windows alone. An `import` finds no names in this package.
    const { print } = createRequire(import.meta.url)("pdf-to-printer") as typeof import("pdf-to-printer");
    const folder = await mkdtemp(join(tmpdir(), "print-"));
    const file = join(folder, `${fileNameFor(title)}.pdf`);
    try {
      await writeFile(file, pdf);
      await print(file, { printer, copies, scale: "noscale", silent: true });
    } finally {
      // A virus scanner that still reads the file must not make a failure of a printed bill.
      await rm(folder, { recursive: true, force: true, maxRetries: 5 }).catch(() => {});
    }
  },
  async sendRaw(printer, bytes) {
    await runPowerShell(SEND_RAW, {
      environment: { SHOP_PRINTER: printer },
      given: bytes,
      limit: QUEUE_LIMIT,
    });
  },
};

/** The queue shows the name of the file as the document's title. */
function fileNameFor(title: string): string {
  const name = title.replace(/[^\p{L}\p{N} -]/gu, " ").trim();
  return name.slice(0, 60) || "Document";
}

const LIST_PRINTERS = `
Get-CimInstance Win32_Printer | ForEach-Object {
  ConvertTo-Json -Compress @{ name = $_.Name; isDefault = [bool]$_.Default }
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
