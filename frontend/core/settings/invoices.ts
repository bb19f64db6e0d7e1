import type { ReceiptOptions, ReceiptPreset } from "../../../shared/records/receipt";
import { settingOf } from "../../../shared/settings/settingOf";
import { setManyItemsAsync } from "../store/storeClient";
import { getPrinterSettings, printerEntries } from "./printers";
import { chosenReceiptLayout } from "./receiptOptions";
import { getSetting, readList } from "./values";

export const USUAL_RECEIPT_FOOTER = settingOf("invoice_footer", undefined);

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
    prefix: getSetting("invoice_prefix"),
    startNumber: getSetting("invoice_start_num"),
    footer: getSetting("invoice_footer"),
    template: getReceiptTemplateId(),
    activePresetId: getSetting("invoice_active_preset") || null,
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
  return getSetting("invoice_template");
}

export function getReceiptPresets(): readonly ReceiptPreset[] {
  return readList("invoice_saved_presets");
}
