import type { PageName } from "../../shared/people/roles";
import type { StorageKey } from "../../shared/records/stored";

const BUSINESS = ["Settings: Business Information"] as const;
const INVOICE = ["Settings: Invoice"] as const;
/** A receipt's design can bring another paper. */
const PRINTER = ["Settings: Printer", "Settings: Invoice"] as const;
const TAX = ["Settings: Tax"] as const;
const BARCODE = ["Settings: Barcode"] as const;
const SALES = ["Settings: POS Settings"] as const;

/**
 * What nothing but the settings changes, with the tabs that do. Whatever the daily work writes too is missing here: the
 * next invoice's number, the options that a new product brings, the answer to which printer prints labels.
 */
const SETTINGS_KEYS: { readonly [Key in StorageKey]?: readonly PageName[] } = {
  biz_name: BUSINESS,
  biz_owner: BUSINESS,
  biz_phone: BUSINESS,
  biz_address: BUSINESS,
  biz_currency: BUSINESS,
  biz_type: BUSINESS,
  pos_admin_email: BUSINESS,
  pos_setup_logo: BUSINESS,
  invoice_prefix: INVOICE,
  invoice_start_num: INVOICE,
  invoice_footer: INVOICE,
  invoice_template: INVOICE,
  invoice_active_preset: INVOICE,
  invoice_layout: INVOICE,
  printer_receipt: PRINTER,
  printer_paper_size: PRINTER,
  printer_auto_print: PRINTER,
  printer_cash_drawer: PRINTER,
  printer_label_paper: PRINTER,
  bc_default_template_id: BARCODE,
  scale_barcode: BARCODE,
  pos_tax_enabled: TAX,
  pos_tax_rate: TAX,
  pos_fbr_settings: ["Settings: FBR"],
  pos_trade_discount_enabled: SALES,
  pos_trade_discount_mode: SALES,
  pos_customer_sales_settings: SALES,
  godown_settings: SALES,
  agri_settings: SALES,
  pos_shortcuts: ["Settings: Shortcut Keys"],
};

/** When backups are made, where they go, how many stay and whether they are encrypted. */
const BACKUP_SETTING = /^backup_(?:path|encrypt|keep_count|(?:daily|weekly|monthly)_[a-z]+)$/;

/** The settings tabs that change what is stored under a key; nothing where the daily work writes it too. */
export function tabsThatChange(key: string): readonly PageName[] | undefined {
  if (BACKUP_SETTING.test(key)) return ["Backup"];
  return Object.hasOwn(SETTINGS_KEYS, key) ? SETTINGS_KEYS[key as StorageKey] : undefined;
}
