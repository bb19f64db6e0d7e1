/*
 * Reads and saves how receipts are numbered and designed. One save covers the invoice keys, the
 * layout made from the chosen options and, where a paper is given, the printer keys too.
 */
import type { ReceiptOptions, ReceiptPreset } from "../../../shared/records/receipt";
import { settingOf } from "../../../shared/settings/settingOf";
import { setManyItemsAsync } from "../store/storeClient";
import { getPrinterSettings, printerEntries } from "./printers";
import { chosenReceiptLayout } from "./receiptOptions";
import { getSetting, readList } from "./values";

/**
 * The footer setting worked out with no stored value, so it doesn't depend on what the shop has
 * saved.
 */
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

/** Numbers and prints receipts this way from now on, on another paper where one is given. */
export function saveInvoiceSettings(
  config: InvoiceConfig & { options: ReceiptOptions },
  paperSize?: string,
): Promise<void> {
  // No preset is stored as an empty text, which getInvoiceSettings turns back into null. Without a
  // paper size the last spread adds nothing; with one, the current printer settings are read and
  // written along with it.
  return setManyItemsAsync({
    invoice_prefix: config.prefix,
    invoice_start_num: config.startNumber,
    invoice_footer: config.footer,
    invoice_template: config.template,
    invoice_active_preset: config.activePresetId ?? "",
    invoice_layout: chosenReceiptLayout(config.options),
    ...(paperSize && printerEntries({ ...getPrinterSettings(), paperSize })),
  });
}

export function getReceiptTemplateId(): string {
  return getSetting("invoice_template");
}

export function getReceiptPresets(): readonly ReceiptPreset[] {
  return readList("invoice_saved_presets");
}
