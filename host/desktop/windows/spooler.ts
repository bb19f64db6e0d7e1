/*
 * Lists the printers that Windows knows and sends raw bytes to one of them, all through
 * winspool.drv. The list and the default name are each asked for twice: first without a buffer to
 * learn the size, then with one that fits. Whatever needs an open printer runs inside withPrinter,
 * which owns the handle and closes it.
 */
import koffi from "koffi";

/** A printer as Windows lists it. */
export interface WindowsPrinter {
  name: string;
  /** Where its documents go. */
  port: string;
  isDefault: boolean;
  isOff: boolean;
}

const winspool = koffi.load("winspool.drv");
const enumPrinters = winspool.func(
  "bool EnumPrintersW(uint32_t kinds, void *server, uint32_t level, _Out_ uint8_t *printers, uint32_t size, _Out_ uint32_t *needed, _Out_ uint32_t *count)",
);
const getDefaultPrinter = winspool.func("bool GetDefaultPrinterW(_Out_ uint8_t *name, _Inout_ uint32_t *length)");
const openPrinter = winspool.func("bool OpenPrinterW(const char16_t *name, _Out_ void **printer, void *defaults)");
const closePrinter = winspool.func("bool ClosePrinter(void *printer)");
const DOCUMENT = koffi.struct({ name: "str16", file: "str16", type: "str16" });
const startDocument = winspool.func("StartDocPrinterW", "uint32_t", ["void *", "uint32_t", koffi.pointer(DOCUMENT)]);
const writePrinter = winspool.func(
  "bool WritePrinter(void *printer, const uint8_t *bytes, uint32_t count, _Out_ uint32_t *written)",
);
const endDocument = winspool.func("bool EndDocPrinter(void *printer)");

/**
 * The record that EnumPrintersW writes at level 2. It is decoded by position, so order and types
 * must stay, even of fields that nobody reads.
 */
const PRINTER = koffi.struct({
  server: "str16",
  name: "str16",
  share: "str16",
  port: "str16",
  driver: "str16",
  comment: "str16",
  location: "str16",
  settings: "void *",
  separator: "str16",
  processor: "str16",
  dataType: "str16",
  parameters: "str16",
  security: "void *",
  attributes: "uint32_t",
  schedule: koffi.array("uint32_t", 4),
  status: "uint32_t",
  counts: koffi.array("uint32_t", 2),
});

/** Printers of this PC, and those of others that it is connected to. */
const ALL_KINDS = 0x2 | 0x4;
/**
 * This bit is looked for in the attributes, the next one in the status; either makes a printer
 * count as off.
 */
const SET_OFFLINE = 0x400;
const IS_OFFLINE = 0x80;

export function listPrinters(): WindowsPrinter[] {
  const size = [0];
  const count = [0];
  // Without a buffer this call can't succeed; it is made for the size that it leaves behind.
  enumPrinters(ALL_KINDS, null, 2, null, 0, size, count);
  const answer = Buffer.alloc(size[0] ?? 0);
  if (!enumPrinters(ALL_KINDS, null, 2, answer, answer.length, size, count)) {
    throw new Error("Windows didn't list its printers.");
  }
  const usual = defaultPrinter();
  return Array.from({ length: count[0] ?? 0 }, (_, index) => {
    // The records lie one after the other from the start of the buffer; their texts are pointers,
    // followed while decoding.
    const { name, port, attributes, status } = koffi.decode(answer, index * koffi.sizeof(PRINTER), PRINTER);
    const isOff = (attributes & SET_OFFLINE) !== 0 || (status & IS_OFFLINE) !== 0;
    return { name, port, isDefault: name === usual, isOff };
  });
}

function defaultPrinter(): string | undefined {
  const length = [0];
  getDefaultPrinter(null, length);
  // The length counts UTF-16 units with the closing zero: "Till" gives 5, so 10 bytes.
  const name = Buffer.alloc((length[0] ?? 0) * 2);
  return getDefaultPrinter(name, length) ? name.toString("utf16le").replace(/\0.*$/s, "") : undefined;
}

/**
 * The work must be done when it returns: a promise would outlive the handle, which is closed at
 * once.
 */
export function withPrinter<Result>(name: string, work: (printer: unknown) => Result): Result {
  const opened = [null];
  if (!openPrinter(name, opened, null)) throw new Error(`Windows can't open the printer ${name}.`);
  try {
    return work(opened[0]);
  } finally {
    closePrinter(opened[0]);
  }
}

/** Printer drivers would draw the bytes as text: only the spooler's own raw documents reach the printer unchanged. */
export function sendRaw(name: string, bytes: Uint8Array): void {
  withPrinter(name, (printer) => {
    const written = [0];
    const isSent =
      startDocument(printer, 1, { name: "Shop", file: null, type: "RAW" }) > 0 &&
      writePrinter(printer, bytes, bytes.length, written) &&
      written[0] === bytes.length;
    // endDocument stands first so that it runs after a failed or short write too.
    if (!endDocument(printer) || !isSent) throw new Error(`The printer ${name} didn't take the bytes.`);
  });
}
