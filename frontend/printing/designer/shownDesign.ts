import type { ReceiptOptions, ReceiptPreset } from "../../../shared/records/receipt";
import {
  getInvoiceSettings,
  getPrinterSettings,
  getReceiptOptions,
  getReceiptPresets,
  mergeReceiptOptions,
} from "../../core/settings";
import { businessReceiptOptions } from "../designs/businessReceiptOptions";
import { receiptTemplate, startingFooter } from "../designs/catalogue";
import { type Paper, paperWidthFromSetting, resolveReceiptPaper } from "../designs/papers";

/** A receipt design as the designer shows it, and as the invoice settings hand it over. */
export interface ShownDesign {
  /** The ready-made design that it is made from. */
  templateId: string;
  options: ReceiptOptions;
  footer: string;
  paper: Paper;
  /** The saved copy that it is. */
  presetId: string | null;
}

/** Saved copies can come from an old backup: what is missing in one takes its default. */
function soundDesign(design: Omit<ShownDesign, "paper"> & { paper?: string }): ShownDesign {
  const { id } = receiptTemplate(design.templateId);
  return {
    templateId: id,
    options: mergeReceiptOptions({ ...design.options }),
    footer: design.footer ?? "",
    paper: resolveReceiptPaper(id, design.paper),
    presetId: design.presetId,
  };
}

export function readyMadeDesign(templateId: string, paper: Paper): ShownDesign {
  return soundDesign({
    templateId,
    options: businessReceiptOptions(templateId),
    footer: startingFooter(templateId, getInvoiceSettings()),
    paper,
    presetId: null,
  });
}

export function savedDesign({ id, templateId, options, footer, paper = "80mm" }: ReceiptPreset): ShownDesign {
  return soundDesign({ templateId, options, footer, paper, presetId: id });
}

/** The design that the shop's receipts are printed in. */
export function shopDesign(): ShownDesign {
  const { template, footer, activePresetId } = getInvoiceSettings();
  return soundDesign({
    templateId: template,
    options: getReceiptOptions(),
    footer,
    paper: paperWidthFromSetting(getPrinterSettings().paperSize),
    presetId: getReceiptPresets().some(({ id }) => id === activePresetId) ? activePresetId : null,
  });
}

export const handedDesign = (draft: ShownDesign): ShownDesign => soundDesign(draft);

export function presetOf(design: ShownDesign, id: string, name: string, savedAt: number): ReceiptPreset {
  const { templateId, options, footer, paper } = design;
  // An emptied footer setting reads as the usual footer. A blank stays one, and prints nothing.
  return { id, name: name.trim(), templateId, options, footer: footer.trim() ? footer : " ", paper, savedAt };
}

/** A copy that is saved again keeps its place; a new one comes last. */
export function withPreset(presets: readonly ReceiptPreset[], saved: ReceiptPreset): readonly ReceiptPreset[] {
  const place = presets.findIndex(({ id }) => id === saved.id);
  return place < 0 ? [...presets, saved] : presets.with(place, saved);
}
