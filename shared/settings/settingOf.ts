import type { CustomerSalesConfig, GodownConfig, ScaleBarcodeConfig } from "../records/settings";
import type { SettingKey } from "../records/storageKeys";
import type { StorageKey, Stored } from "../records/stored";
import type { StoredTexts } from "../records/storedValues";
import { FBR_DEFAULTS, type FbrConfig } from "../sale/fbrSettings";
import { agriSetting } from "./agriSetting";

/** A setting that is stored as a plain text. */
export type TextSetting = SettingKey & keyof StoredTexts;

/** What a setting is that nobody has changed, or that was emptied. */
const USUAL_TEXTS = {
  biz_name: "",
  biz_owner: "",
  biz_phone: "",
  biz_address: "",
  biz_currency: "PKR",
  biz_type: "",
  pos_setup_logo: "",
  pos_tax_rate: "5",
  invoice_prefix: "INV-",
  invoice_start_num: "1",
  invoice_footer: "Thank you for your business!",
  invoice_template: "stars",
  invoice_active_preset: "",
  printer_receipt: "Default Printer",
  printer_paper_size: "80mm (Thermal)",
  printer_label_paper: "roll",
  bc_default_template_id: "",
} as const satisfies Record<TextSetting, string>;

type IsEmpty = { [Key in TextSetting]: (typeof USUAL_TEXTS)[Key] extends "" ? Key : never }[TextSetting];

/**
 * A key whose text may be taken as it is stored. A setting that is something also where nothing is stored is read by
 * `readSetting`; whoever only carries such texts on says so: `get<string>(…)`.
 */
export type PlainKey<Key> = [Key] extends [Exclude<SettingKey, IsEmpty>] ? never : Key;

const isNotOff = (stored: unknown): boolean => stored !== false;

const recordOf = (stored: unknown): Readonly<Record<string, unknown>> =>
  typeof stored === "object" && stored !== null && !Array.isArray(stored) ? (stored as Record<string, unknown>) : {};

/** The stored record, with the usual value of each field that is missing there or is of another kind. */
function withUsual<Setting extends object>(usual: Setting, stored: unknown): Setting {
  const record = recordOf(stored);
  const known = Object.entries(usual).filter(([name, value]) => typeof record[name] !== typeof value);
  return { ...record, ...Object.fromEntries(known) } as Setting;
}

/**
 * What a setting is that is stored as JSON: whatever is missing in it, or can't have been chosen, has its usual value. Fields
 * that only a newer version knows stay on it, so that a counter which isn't up to date yet hands them on.
 */
const USUAL_VALUES: { readonly [Key in Exclude<SettingKey, TextSetting>]: (stored: unknown) => Stored<Key> } = {
  pos_tax_enabled: isNotOff,
  pos_trade_discount_enabled: isNotOff,
  pos_trade_discount_mode: (stored) => (stored === "percent" ? "percent" : "pkr"),
  pos_customer_sales_settings: (stored) =>
    withUsual<CustomerSalesConfig>({ customerSelection: true, creditSales: true }, stored),
  godown_settings(stored) {
    const godown = withUsual<GodownConfig>({ enabled: false, name: "" }, stored);
    return { ...godown, name: godown.name.trim().slice(0, 40) || "Godown" };
  },
  agri_settings: (stored) => ({ ...recordOf(stored), ...agriSetting(recordOf(stored)) }),
  scale_barcode: (stored) => withUsual<ScaleBarcodeConfig>({ enabled: false, prefix: "21", value: "weight" }, stored),
  printer_auto_print: isNotOff,
  printer_cash_drawer: (stored) => stored === true,
  pos_fbr_settings: (stored) => ({ ...withUsual<FbrConfig>(FBR_DEFAULTS, stored), token: "" }),
};

export const isTextSetting = (key: SettingKey): key is TextSetting => Object.hasOwn(USUAL_TEXTS, key);

export const isSetting = (key: unknown): key is SettingKey =>
  typeof key === "string" && (Object.hasOwn(USUAL_TEXTS, key) || Object.hasOwn(USUAL_VALUES, key));

/** What a setting is, whatever of it was ever stored: a text as it is, anything else parsed. */
export function settingOf<Key extends SettingKey>(key: Key, stored: unknown): Stored<Key> {
  const value = isTextSetting(key)
    ? (typeof stored === "string" && stored) || USUAL_TEXTS[key]
    : USUAL_VALUES[key as Exclude<SettingKey, TextSetting>](stored);
  return value as Stored<Key>;
}

/** A setting as it holds now. `storedText` answers what stands under a key of the store. */
export function readSetting<Key extends SettingKey>(
  key: Key,
  storedText: (key: StorageKey) => string | null | undefined,
): Stored<Key> {
  const text = storedText(key);
  return settingOf(key, isTextSetting(key) ? text : parsed(text));
}

/** A text that is no JSON says as little as none. */
function parsed(text: string | null | undefined): unknown {
  try {
    return JSON.parse(text ?? "null");
  } catch {
    return undefined;
  }
}
