import type { ReceiptOptions, ReceiptPreset } from "../../../shared/records/receipt";
import { setManyItemsAsync } from "../store/storeClient";
import { chosenReceiptLayout } from "./receiptOptions";
import { readList, text, writeList } from "./values";

export const DEFAULT_RECEIPT_TEMPLATE_ID = "stars";

export interface InvoiceConfig {
  prefix: string;
  startNumber: string;
  footer: string;
  /** The receipt design. */
  template: string;
  /** The shop's own saved design in use. */
  activePresetId: string | null;
}

export function getInvoiceSettings(): InvoiceConfig {
  return {
    prefix: text("invoice_prefix", "INV-"),
    startNumber: text("invoice_start_num", "1"),
    footer: text("invoice_footer", "Thank you for your business!"),
    template: getReceiptTemplateId(),
    activePresetId: text("invoice_active_preset") || null,
  };
}

const designEntries = (design: Pick<InvoiceConfig, "footer" | "template" | "activePresetId">) => ({
  invoice_footer: design.footer,
  invoice_template: design.template,
  invoice_active_preset: design.activePresetId ?? "",
});

export function saveInvoiceSettings(config: InvoiceConfig): Promise<void> {
  return setManyItemsAsync({
    invoice_prefix: config.prefix,
    invoice_start_num: config.startNumber,
    ...designEntries(config),
  });
}

/** Prints with this design and layout from now on. */
export function saveReceiptDesign(
  design: Pick<InvoiceConfig, "footer" | "template" | "activePresetId"> & { options: ReceiptOptions },
): Promise<void> {
  return setManyItemsAsync({ ...designEntries(design), invoice_layout: chosenReceiptLayout(design.options) });
}

export function getReceiptTemplateId(): string {
  return text("invoice_template", DEFAULT_RECEIPT_TEMPLATE_ID);
}

export function getReceiptPresets(): readonly ReceiptPreset[] {
  return readList("invoice_saved_presets");
}

export function saveReceiptPresets(presets: readonly ReceiptPreset[]): Promise<void> {
  return writeList("invoice_saved_presets", presets);
}
