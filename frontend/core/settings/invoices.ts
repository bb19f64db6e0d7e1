import type { ReceiptOptions, ReceiptPreset } from "../../../shared/records/receipt";
import { setManyItemsAsync } from "../store/storeClient";
import { getPrinterSettings, printerEntries } from "./printers";
import { chosenReceiptLayout } from "./receiptOptions";
import { readList, text } from "./values";

const DEFAULT_RECEIPT_TEMPLATE_ID = "stars";
export const USUAL_RECEIPT_FOOTER = "Thank you for your business!";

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
    footer: text("invoice_footer", USUAL_RECEIPT_FOOTER),
    template: getReceiptTemplateId(),
    activePresetId: text("invoice_active_preset") || null,
  };
}

/** The design of the receipts with their layout. */
type ReceiptDesign = Pick<InvoiceConfig, "footer" | "template" | "activePresetId"> & { options: ReceiptOptions };

const designEntries = (design: ReceiptDesign) => ({
  invoice_footer: design.footer,
  invoice_template: design.template,
  invoice_active_preset: design.activePresetId ?? "",
  invoice_layout: chosenReceiptLayout(design.options),
});

/** Numbers and prints receipts this way from now on, on another paper where one is given. */
export function saveInvoiceSettings(config: InvoiceConfig & ReceiptDesign, paperSize?: string): Promise<void> {
  return setManyItemsAsync({
    invoice_prefix: config.prefix,
    invoice_start_num: config.startNumber,
    ...designEntries(config),
    ...(paperSize && printerEntries({ ...getPrinterSettings(), paperSize })),
  });
}

export function getReceiptTemplateId(): string {
  return text("invoice_template", DEFAULT_RECEIPT_TEMPLATE_ID);
}

export function getReceiptPresets(): readonly ReceiptPreset[] {
  return readList("invoice_saved_presets");
}
