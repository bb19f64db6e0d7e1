import type { PageSize } from "../../shared/bridge/printMethods";

/** Turns HTML pages into paper and pictures. The pages get no bridge, no files and no navigation. */
export interface PageRenderer {
  /** Without a paper the page's own style says what it is for. */
  toPdf(html: string, paper?: PageSize): Promise<Buffer>;
  /** The whole page at this width; `scale` gives the picture more dots. */
  toPng(html: string, options: { width: number; scale?: number }): Promise<Buffer>;
  /** Makes ready what the first page would wait for. */
  start(): Promise<void>;
  close(): Promise<void>;
}

/** The system's own printers by their names; without a name its default printer. Each refuses what can't print now. */
export interface Printers {
  list(): Promise<string[]>;
  /** Silent: no dialog. Completes when the document is on its way to the printer. Its queue shows the title. */
  printPdf(printer: string | null, pdf: Buffer, title: string): Promise<void>;
  /** How much of a page of this size one paper of the printer holds, in millimetres. */
  heldHeight(printer: string | null, page: PageSize): Promise<number>;
  /** Raw bytes, such as the code that opens the cash drawer. */
  sendRaw(printer: string | null, bytes: Uint8Array): Promise<void>;
  openSettings(): Promise<void>;
}

/** Each answers nothing when the person closed the dialog, and refuses on a PC that has none. */
export interface Dialogs {
  chooseFolder(title: string, start?: string): Promise<string | null>;
  chooseFile(title: string, extensions: string[]): Promise<string | null>;
  chooseSaveFile(title: string, name: string): Promise<string | null>;
}

export interface Opener {
  openFolder(path: string): Promise<void>;
  /** Only http, https, mailto and whatsapp addresses. */
  openLink(address: string): Promise<void>;
}

export interface Clipboard {
  writeText(text: string): Promise<void>;
  writePicture(png: Buffer): Promise<void>;
  /** Pastes into the program that was just opened, once its window is in front; does nothing when it doesn't come. */
  pasteInto(program: string): Promise<void>;
}

/** The operating system's own secret store; never a home-made one. */
export interface SecretStore {
  available(): boolean;
  /** The name of what protects the secrets; "basic_text" counts as none. */
  backend(): string;
  encrypt(text: string): Uint8Array;
  decrypt(bytes: Uint8Array): string;
}

/** The machine around the host, each service behind its type, so that tests hand in their own. */
export interface Desktop {
  readonly pages: PageRenderer;
  readonly printers: Printers;
  readonly dialogs: Dialogs;
  readonly opener: Opener;
  readonly clipboard: Clipboard;
  readonly secrets: SecretStore;
}
