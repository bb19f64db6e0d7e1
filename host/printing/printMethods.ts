import type { HostSide } from "../../shared/bridge/channel";
import type { PrinterAnswer, PrintMethods } from "../../shared/bridge/printMethods";
import { Refusal } from "../../shared/refusal";
import { requireFeature, requireSignedIn } from "../access/rights";
import type { HostContext } from "../context";
import { writeDurableFile } from "../database/media/durableFile";
import { withPictures } from "../desktop/withPictures";
import { drawCopies } from "./drawCopies";
import { rollToPdf } from "./rollToPdf";

/** How the settings call the printer that the operating system has chosen. */
const DEFAULT_PRINTER = "Default Printer";
/** ESC p: a pulse on the drawer's first wire, 50 ms on and 500 ms off. */
const OPEN_DRAWER = Uint8Array.of(0x1b, 0x70, 0, 25, 250);

export const printMethods: HostSide<PrintMethods, HostContext> = {
  async listPrinters({ desktop }) {
    return (await desktop.printers.list()).map((name) => ({ name }));
  },

  async printHtml(context, html, printer, pageSizeMm) {
    requireSignedIn(context);
    const { desktop } = context;
    return answerOf(async () => {
      const name = systemName(printer);
      const page = withPictures(html, context.database.media);
      const pdf = await (pageSizeMm ? drawCopies(desktop.pages, page, pageSizeMm) : rollToPdf(desktop, page, name));
      await desktop.printers.printPdf(name, pdf, titleOf(html));
    });
  },

  async openCashDrawer(context, printer) {
    requireSignedIn(context);
    return answerOf(() => context.desktop.printers.sendRaw(systemName(printer), OPEN_DRAWER));
  },

  openPrinterSettings(context) {
    requireSignedIn(context);
    return context.desktop.printers.openSettings();
  },

  async exportPdf(context, { html, title, page }) {
    requireFeature(context, page, "export");
    const { dialogs, pages } = context.desktop;
    const file = await dialogs.chooseSaveFile("Save as PDF", `${fileName(title)}.pdf`).catch(withoutDialog);
    if (file === null) return { canceled: true };
    const pdf = await pages.toPdf(html);
    if (file === undefined) return { canceled: false, pdf: pdf.toString("base64") };
    writeDurableFile(file, pdf);
    return { canceled: false };
  },
};

const systemName = (printer: string) => (printer === DEFAULT_PRINTER ? null : printer);

/** What the queue calls the document. */
function titleOf(html: string): string {
  return /<title>([^<]+)</i.exec(html)?.[1]?.replaceAll("&amp;", "&") ?? "Document";
}

/** What can't print now is an answer; the screens put its reason into a sentence of their own. */
async function answerOf(work: () => Promise<void>): Promise<PrinterAnswer> {
  try {
    await work();
    return { ok: true };
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    const [first = "", ...rest] = error.message.replace(/\.$/, "");
    return { ok: false, reason: first.toLowerCase() + rest.join("") };
  }
}

function withoutDialog(error: unknown): undefined {
  if (!(error instanceof Refusal)) throw error;
}

/** A title may name a customer, and that name anything. */
function fileName(title: string): string {
  return title.replace(/[\\/:*?"<>|\p{Cc}]/gu, "-");
}
