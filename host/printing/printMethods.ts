import type { HostSide } from "../../shared/bridge/channel";
import type { PrintMethods } from "../../shared/bridge/printMethods";
import { Refusal } from "../../shared/refusal";
import { requireFeature } from "../access/rights";
import type { HostContext } from "../context";
import { writeDurableFile } from "../database/media/durableFile";

export const printMethods: HostSide<PrintMethods, HostContext> = {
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

function withoutDialog(error: unknown): undefined {
  if (!(error instanceof Refusal)) throw error;
}

/** A title may name a customer, and that name anything. */
function fileName(title: string): string {
  return title.replace(/[\\/:*?"<>|\p{Cc}]/gu, "-");
}
