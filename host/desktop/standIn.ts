import type { Desktop } from "./types";

/** What a test's machine was asked: the service with its method, then the arguments. */
export type Asked = [method: string, ...args: unknown[]];

/**
 * A machine for tests that does nothing and remembers what it was asked. It has one printer, and every dialog
 * is closed without a choice; a test that needs more replaces a service.
 */
export function standInDesktop(): Desktop & { readonly asked: Asked[] } {
  const asked: Asked[] = [];
  const answer =
    <Value>(method: string, value: Value) =>
    async (...args: unknown[]): Promise<Value> => {
      asked.push([method, ...args]);
      return value;
    };
  return {
    asked,
    pages: {
      toPdf: answer("pages.toPdf", Buffer.from("%PDF- /MediaBox [0 0 227 567]")),
      toPng: answer("pages.toPng", Buffer.from("PNG")),
      start: answer("pages.start", undefined),
      close: answer("pages.close", undefined),
    },
    printers: {
      list: answer("printers.list", ["Receipts"]),
      printPdf: answer("printers.printPdf", undefined),
      heldHeight: async (_printer, { height }) => height,
      sendRaw: answer("printers.sendRaw", undefined),
      openSettings: answer("printers.openSettings", undefined),
    },
    dialogs: {
      chooseFolder: answer("dialogs.chooseFolder", null),
      chooseFile: answer("dialogs.chooseFile", null),
      chooseSaveFile: answer("dialogs.chooseSaveFile", null),
    },
    opener: {
      openFolder: answer("opener.openFolder", undefined),
      openLink: answer("opener.openLink", undefined),
    },
    clipboard: {
      writeText: answer("clipboard.writeText", undefined),
      writePicture: answer("clipboard.writePicture", undefined),
      pasteInto: answer("clipboard.pasteInto", undefined),
    },
    secrets: {
      available: () => true,
      backend: () => "stand-in",
      encrypt: (text) => Buffer.from(text).reverse(),
      decrypt: (bytes) => Buffer.from(bytes).reverse().toString(),
    },
  };
}
