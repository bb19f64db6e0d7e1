import type { FeatureAction, PageName } from "../people/roles";
import type { None } from "./common";
import type { StorageKey } from "./stored";

/**
 * Who may change what stands under a key. What the daily work writes beside a sale or a purchase is written by whoever is
 * signed in; the store's guards look at the records themselves.
 */
export type Changed =
  /** Also while nobody is signed in: what this PC remembers of its own screens. */
  | "by anybody"
  | "by the signed-in"
  | "by the administrator"
  | "by the host"
  /** What has happened in the shop: the daily work only adds to it. Replaced as a whole it is by who may import data. */
  | "by adding"
  /** Like that, and taken back one record at a time. */
  | "by adding and taking back"
  /** Like that, and written whole when a day is closed. */
  | "by closing a day"
  /** With a backup, by who may open a page that makes one. */
  | "by making backups"
  /** By who may open one of these tabs and save there. */
  | readonly PageName[]
  | StaffRights;

/** Which rights on Employees a list of the shop's people asks for. */
export interface StaffRights {
  add: StaffAction;
  replace: StaffAction;
  remove: StaffAction;
}
type StaffAction = FeatureAction<"Employees">;

/** How a shop of several PCs keeps a key. */
export type Shared =
  /** Not at all: each PC has its own. */
  | "own"
  /** The shop server keeps the list; a counter needs it before it can sell. */
  | "first"
  /** The shop server keeps the list; a counter gets it while it sells already. */
  | "later"
  /** Like that, and a PC's old records stay beside it when it joins. */
  | "later, beside its own"
  /** The shop server keeps the list, and sends it to the server PC alone. */
  | "server PC only"
  /** The shop server keeps one value for each counter, which it needs before it can sell. */
  | "for each counter"
  /** Each PC has its own; what stood there when the shop server was set up has come to all. */
  | "own since the start"
  /** A setting of all counters, saved through the shop server: with the tax, with the shop's settings, with a role's rights. */
  | "with the tax"
  | "with the settings"
  | "with the rights"
  /** A setting of all counters, made on the server PC. */
  | "from the server PC"
  /** The shop server keeps it for what it carries out itself. */
  | "at the server"
  /** The shop server works it out for the counters. */
  | "worked out";

export type InBackup =
  /** Taken along, and brought back. */
  | "kept"
  /** Taken along also where nothing was ever stored: a restore then empties what the shop has entered since. */
  | "kept, also empty"
  /** Left out: it belongs to this PC. */
  | "left out"
  /** Left out, and refused from old files too. */
  | "never restored";

export interface KeyRule {
  changed: Changed;
  shared: Shared;
  backup: InBackup;
  /** Its changes stand in the activity log as those of a setting. */
  logged?: true;
  /** Who is signed in decides what a screen reads there. */
  personal?: true;
  /** It is read by who may open this page, and is empty for all others. */
  seenOn?: PageName;
  /** Read when a screen asks for it, not at the start. */
  lazy?: true;
}

const own = { changed: "by the signed-in", shared: "own", backup: "kept" } as const;
const ownList = { ...own, backup: "kept, also empty" } as const;
const goods = { ...ownList, shared: "first" } as const;
const counted = { ...ownList, shared: "later" } as const;
/** With an account each: no list of them is replaced in passing. */
const parties = { ...goods, changed: "by adding and taking back" } as const;
const bills = { ...counted, changed: "by adding" } as const;
const entries = { ...counted, changed: "by adding and taking back" } as const;
const money = { ...entries, shared: "later, beside its own" } as const;
const staff = {
  shared: "server PC only",
  backup: "kept, also empty",
  seenOn: "Employees",
  lazy: true,
} as const;
const payroll = { ...staff, changed: { add: "payroll", replace: "payroll", remove: "payroll" } } as const;
const options = { ...own, shared: "from the server PC" } as const;
const workedOut = { changed: "by the host", shared: "worked out", backup: "kept" } as const;

const rights = { ...own, changed: "by the administrator" } as const;
const cashierRights = { ...rights, shared: "with the rights" } as const;

const business = { ...options, changed: ["Settings: Business Information"] } as const;
const loggedBusiness = { ...business, logged: true } as const;
const tax = { changed: ["Settings: Tax"], shared: "with the tax", backup: "kept", logged: true } as const;
const selling = { changed: ["Settings: POS Settings"], shared: "with the settings", backup: "kept" } as const;
const invoice = { ...own, changed: ["Settings: Invoice"] } as const;
/** A receipt's design can bring another paper. */
const printer = { ...own, changed: ["Settings: Printer", "Settings: Invoice"], logged: true } as const;

const ofThisPc = { ...own, backup: "left out" } as const;
const schedule = { ...ofThisPc, changed: ["Backup"] } as const;
const look = { ...ofThisPc, changed: "by anybody" } as const;
const remembered = { ...look, backup: "kept" } as const;

/**
 * What every key of the store is: who changes it, which PCs have it, what backups do with it. Whatever asks such a
 * question reads its answer here, so that a new key has one everywhere. A counter gets the settings in this order: a
 * business type brings option lists of its own, and the shop's stand behind it.
 */
export const STORED_KEYS = {
  // What the shop sells, and to whom
  pos_products: goods,
  pos_variants: goods,
  pos_customers: parties,
  pos_suppliers: parties,

  // What has happened
  pos_completed_orders: bills,
  pos_returns: bills,
  pos_ledger_txns: entries,
  pos_cash_txns: money,
  pos_expenses: money,
  pos_purchases: entries,
  pos_stock_moves: entries,
  pos_day_closes: { ...goods, changed: "by closing a day" },
  pos_business_day: { changed: "by closing a day", shared: "for each counter", backup: "kept" },
  pos_clock_was_ahead: rights,
  pos_date_answer: ofThisPc,
  pos_day_openings: { ...ownList, changed: ["Day Close"] },
  pos_godown_moves: counted,
  pos_stock_audits: counted,
  pos_unsaved_counts: { ...ownList, shared: "own since the start" },
  pos_stock_entries: ownList,
  pos_warranty_claims: ownList,
  pos_activity_log: { ...own, seenOn: "Activity Log", lazy: true },

  // The people of the shop
  pos_employees: { ...staff, changed: { add: "create", replace: "edit", remove: "delete" } },
  pos_salary_records: payroll,
  pos_advance_records: payroll,
  pos_attendance_records: { ...staff, changed: { add: "attendance", replace: "attendance", remove: "attendance" } },
  users_list: { ...rights, backup: "kept, also empty", logged: true, personal: true },
  pos_setup_admin: { ...rights, personal: true },
  pos_setup_complete: own,
  pos_audit_actor: { ...own, changed: "by the host", backup: "never restored", personal: true },
  pos_cashier_sidebar: cashierRights,
  pos_cashier_features: cashierRights,
  pos_cashier_perms: cashierRights,
  pos_manager_sidebar: rights,
  pos_manager_features: rights,
  pos_manager_perms: rights,
  pos_custom_sidebar: rights,
  pos_custom_features: rights,
  pos_custom_perms: rights,

  // The shop itself
  biz_name: loggedBusiness,
  biz_owner: loggedBusiness,
  biz_phone: loggedBusiness,
  biz_address: loggedBusiness,
  biz_currency: loggedBusiness,
  biz_type: loggedBusiness,
  pos_departments: options,
  pos_categories: options,
  pos_brands: options,
  pos_sizes: options,
  pos_colors: options,
  pos_units: options,
  scale_barcode: { ...options, changed: ["Settings: Barcode"] },
  pos_setup_logo: business,
  pos_kissan_settlements: { ...entries, shared: "from the server PC" },
  pos_attribute_profiles: own,
  // It decides where the backups go.
  pos_admin_email: rights,
  pos_db_path: own,

  // How it sells
  pos_tax_enabled: tax,
  pos_tax_rate: tax,
  agri_settings: selling,
  godown_settings: selling,
  pos_customer_sales_settings: selling,
  pos_trade_discount_enabled: selling,
  pos_trade_discount_mode: selling,
  pos_agri_schemes: { ...ownList, shared: "own since the start" },
  pos_purchase_invoice_counter: { ...own, shared: "at the server" },
  pos_label_codes_from: { ...own, shared: "at the server" },
  pos_purchase_review_dismissed: own,
  pos_import_references: { ...own, lazy: true },
  pos_account_heads: own,
  pos_invoice_counter: { ...own, logged: true },
  pos_held_orders: ownList,
  pos_price_schedule: own,
  pos_price_history: own,
  pos_cart_layout: own,
  pos_shortcuts: { ...own, changed: ["Settings: Shortcut Keys"] },
  pos_fbr_settings: { ...own, changed: ["Settings: FBR"], backup: "never restored", logged: true, personal: true },
  pos_fbr_queue: { ...own, logged: true },
  mc_remote_sales: { ...own, changed: "by the host" },
  mc_goods_of: { ...own, changed: "by the host", backup: "never restored" },
  mc_lost_counts: { ...own, backup: "never restored" },
  mc_counter_day_closes: workedOut,
  mc_customer_purchase_totals: workedOut,

  // What it prints and reports
  invoice_prefix: invoice,
  invoice_start_num: invoice,
  invoice_footer: invoice,
  invoice_template: invoice,
  invoice_active_preset: invoice,
  invoice_layout: invoice,
  invoice_saved_presets: own,
  bc_saved_templates: own,
  bc_default_template_id: { ...own, changed: ["Settings: Barcode"] },
  printer_receipt: { ...printer, backup: "left out" },
  printer_paper_size: printer,
  printer_auto_print: printer,
  printer_cash_drawer: printer,
  printer_label_paper: printer,
  printer_label: { ...ofThisPc, logged: true },
  printer_label_asked: { ...ofThisPc, logged: true },
  pos_daily_email: { ...rights, logged: true },
  whatsapp_reports: rights,

  // Backups
  backup_path: schedule,
  backup_folder_confirmed: ofThisPc,
  backup_history: { ...ofThisPc, changed: "by making backups" },
  backup_encrypt: { ...schedule, backup: "kept" },
  backup_keep_count: { ...schedule, backup: "kept" },
  backup_daily_enabled: schedule,
  backup_daily_time: schedule,
  backup_daily_times: schedule,
  backup_weekly_enabled: schedule,
  backup_weekly_days: schedule,
  backup_weekly_time: schedule,
  backup_weekly_times: schedule,
  backup_monthly_enabled: schedule,
  backup_monthly_date: schedule,
  backup_monthly_time: schedule,
  backup_monthly_times: schedule,
  pos_restore_review_pending: { ...own, changed: "by the host", backup: "never restored" },

  // This PC and its screens
  pos_theme: look,
  pos_dark: look,
  pos_textsize: look,
  pos_sidebar_groups: look,
  pos_quickstart_hidden: look,
  pos_banner_dismissed: remembered,
  pos_remembered_username: look,
  pos_remembered_username_admin: remembered,
  pos_remembered_username_manager: remembered,
  pos_remembered_username_cashier: remembered,
  pos_remembered_username_custom: remembered,
  pos_remember_me_admin: remembered,
  pos_remember_me_manager: remembered,
  pos_remember_me_cashier: remembered,
  pos_remember_me_custom: remembered,
  pos_products_view: own,
  app_update_manifest_url: own,
} as const satisfies { readonly [Key in StorageKey]: KeyRule };

/** Names of older versions, which data folders and backups still hold, and those that are made of a person's id. */
const OLD_KEYS: readonly (readonly [names: RegExp, rule: KeyRule])[] = [
  [/^pos_user$|^backup_(?:cloud_enabled|cleanup_after_upload)$/, ofThisPc],
  [/^pos_remember_me$/, look],
  [/^backup_(?:daily|weekly|monthly)_[a-z]+$/, { ...schedule, backup: "kept" }],
  [/^pos_remember(?:_me|ed_username)_[a-z]+$/, remembered],
  [/^(?:biz_|pos_tax|printer_|pos_fbr|pos_invoice|pos_daily_email)/, { ...own, logged: true }],
];

/** What any key is, also one that this version doesn't write. */
export function keyRule(key: string): KeyRule {
  if (Object.hasOwn(STORED_KEYS, key)) return STORED_KEYS[key as keyof typeof STORED_KEYS];
  return OLD_KEYS.find(([names]) => names.test(key))?.[1] ?? own;
}

type Keys = typeof STORED_KEYS;
/** The keys that the shop's PCs share in one of these ways. */
export type SharedKey<Kind extends Shared> = {
  [Key in keyof Keys]: Keys[Key]["shared"] extends Kind ? Key : never;
}[keyof Keys];

/**
 * The shop's settings: what a settings tab changes. Left out are two that one function on the screens' side alone reads,
 * which knows their older forms.
 */
export type SettingKey = Exclude<
  { [Key in keyof Keys]: Keys[Key]["changed"] extends readonly `Settings: ${string}`[] ? Key : never }[keyof Keys],
  "pos_shortcuts" | "invoice_layout"
>;

/** The keys that the shop's PCs share in one of these ways, in the table's order. */
export function sharedKeys<Kind extends Shared>(...kinds: readonly Kind[]): readonly SharedKey<Kind>[] {
  return (Object.keys(STORED_KEYS) as (keyof Keys)[]).filter((key): key is SharedKey<Kind> =>
    kinds.some((kind) => kind === STORED_KEYS[key].shared),
  );
}

const keysWhere = (test: (rule: KeyRule) => boolean): readonly (keyof Keys)[] =>
  (Object.keys(STORED_KEYS) as (keyof Keys)[]).filter((key) => test(STORED_KEYS[key]));

const HISTORY: readonly Changed[] = ["by adding", "by adding and taking back", "by closing a day"];
/** What has happened in the shop. Its daily work only adds to it; as a whole it changes with a restore or an import. */
export const HISTORY_KEYS: readonly string[] = keysWhere(({ changed }) => HISTORY.includes(changed));

/** Keys that the screens read on first request instead of at start. */
export const LAZY_KEYS: readonly string[] = keysWhere(({ lazy }) => lazy === true);

/** Lists that only some see: whoever may open their page. */
export const HIDDEN_KEYS: readonly StorageKey[] = keysWhere(({ seenOn }) => seenOn !== undefined);

/** Keys that read differently for each person. */
export const PERSONAL_KEYS: readonly StorageKey[] = [...keysWhere(({ personal }) => personal === true), ...HIDDEN_KEYS];

/** What a backup names also where nothing was ever stored. */
export const EMPTIED_KEYS: readonly string[] = keysWhere(({ backup }) => backup === "kept, also empty");

/** Whether backups take a key along; the others belong to the PC. */
export const isInBackup = (key: string): boolean => keyRule(key).backup.startsWith("kept");

/** Whether a key holds accounts or rights, which nobody but an administrator changes or imports. */
export const isForAdministrator = (key: string): boolean => keyRule(key).changed === "by the administrator";

/** Whether the host alone writes a key, whatever the rights of whoever is signed in. */
export const isOfHost = (key: string): boolean => keyRule(key).changed === "by the host";

/** The rights that a list of the shop's people asks for. */
export function staffRights(key: string): StaffRights | undefined {
  const { changed } = keyRule(key);
  return typeof changed === "object" && "add" in changed ? changed : undefined;
}

/** Whether a key tells which backups there are. By that the host knows those that it may remove. */
export const tellsOfBackups = (key: string): boolean => keyRule(key).changed === "by making backups";

/** The settings tabs that change a key; nothing where the daily work writes it too. */
export function tabsThatChange(key: string): readonly PageName[] | undefined {
  const { changed } = keyRule(key);
  return Array.isArray(changed) ? changed : undefined;
}

/** Whether a key is what this PC remembers of its own screens. */
export const isPreference = (key: string): boolean => keyRule(key).changed === "by anybody";

/** Beginnings of the application's own storage keys. */
export const KNOWN_KEY_PREFIXES = ["pos_", "biz_", "backup_", "printer_", "invoice_", "bc_", "app_"] as const;

/** Storage keys of the application that begin with none of the known beginnings. */
export const KNOWN_KEY_LITERALS = [
  "users_list",
  "agri_settings",
  "godown_settings",
  "whatsapp_reports",
  "scale_barcode",
] as const;

type KnownKey = `${(typeof KNOWN_KEY_PREFIXES)[number]}${string}` | (typeof KNOWN_KEY_LITERALS)[number];
type OfOtherCounters = `mc_${string}`;
/** Fails to compile, naming the key, when a restore would leave one out. What other counters have done comes anew. */
export type NoneUnknown = None<Exclude<StorageKey, KnownKey | OfOtherCounters>>;

/** Whether a storage key belongs to this application. */
export function isKnownKey(key: string): boolean {
  return (
    KNOWN_KEY_LITERALS.some((known) => known === key) || KNOWN_KEY_PREFIXES.some((prefix) => key.startsWith(prefix))
  );
}
