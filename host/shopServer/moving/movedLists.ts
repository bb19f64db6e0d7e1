import type { None } from "../../../shared/records/common";
import { type SharedKey, type STORED_KEYS, sharedKeys } from "../../../shared/records/storageKeys";
import type { ListKey, StorageKey } from "../../../shared/records/stored";

/** The lists that the shop server keeps, by what people read of them. What a counter needs first comes first. */
export const MOVED_LISTS = {
  products: "pos_products",
  variants: "pos_variants",
  customers: "pos_customers",
  suppliers: "pos_suppliers",
  sales: "pos_completed_orders",
  purchases: "pos_purchases",
  returns: "pos_returns",
  ledger: "pos_ledger_txns",
  expenses: "pos_expenses",
  dayCloses: "pos_day_closes",
  cashBook: "pos_cash_txns",
  employees: "pos_employees",
  salaries: "pos_salary_records",
  advances: "pos_advance_records",
  attendance: "pos_attendance_records",
  stockMoves: "pos_stock_moves",
  godownMoves: "pos_godown_moves",
  stockAudits: "pos_stock_audits",
  unsavedCounts: "pos_unsaved_counts",
} as const satisfies Record<string, ListKey>;

type Forgotten = Exclude<
  Extract<ListKey, SharedKey<"first" | "later" | "later, beside its own" | "server PC only">>,
  (typeof MOVED_LISTS)[keyof typeof MOVED_LISTS]
>;
/** Fails to compile, naming the list, when one that the shop server keeps isn't moved into it. */
export type NoneForgotten = None<Forgotten>;

const { stockMoves, ...live } = MOVED_LISTS;
/** What of an old backup becomes part of the shop. */
export const LIVE_LISTS = live;

/** What of it goes into a file of its own. An upgraded PC keeps the lists that no counter reads. */
export const ARCHIVED_LISTS = {
  stockMoves,
  stockEntries: "pos_stock_entries",
  warrantyClaims: "pos_warranty_claims",
  activityLog: "pos_activity_log",
} as const satisfies Record<string, ListKey>;

const { stockMoves: _, ...keptApart } = ARCHIVED_LISTS;
/** The same of a shared shop's backup: what such a shop keeps comes back whole. */
export const SHARED_ARCHIVE = keptApart;

const isList = (key: string) => Object.values<string>(MOVED_LISTS).includes(key);
/** What is kept whole: settings that hold for every counter, and what each one begins with. */
export const MOVED_VALUES = [
  ...sharedKeys("from the server PC", "with the tax", "with the settings", "at the server"),
  ...sharedKeys("own since the start").filter((key) => !isList(key)),
];

/** What a counter has for itself: where its PC becomes the shop's server, it stays there. */
export const OF_ONE_COUNTER = [
  ...(["pos_held_orders", "pos_day_openings", "pos_cart_layout", "pos_shortcuts"] as const),
  // A phone that is away for its repair, and what the cash book is sorted by.
  ...(["pos_warranty_claims", "pos_account_heads"] as const),
  ...(["invoice_footer", "invoice_template", "invoice_active_preset", "invoice_layout"] as const),
  ...(["invoice_saved_presets", "bc_saved_templates", "bc_default_template_id"] as const),
  ...(["printer_paper_size", "printer_auto_print", "printer_cash_drawer", "printer_label_paper"] as const),
] satisfies readonly StorageKey[];

/** What stays there too, but in no backup: the printers that stand beside the PC. */
export const OF_THE_PC = [
  "printer_receipt",
  "printer_label",
  "printer_label_asked",
] as const satisfies readonly StorageKey[];

type Keys = typeof STORED_KEYS;
/** What a PC has for itself: not how its screens look, nor accounts and rights. */
type OfOnePc = {
  [Key in SharedKey<"own">]: Keys[Key]["backup"] extends "never restored"
    ? never
    : Keys[Key]["changed"] extends "by anybody" | "by the administrator" | "by the host"
      ? never
      : Key;
}[SharedKey<"own">];
/**
 * Its numbers come from the new server. The others are chosen anew, as the backups at its setup, or go on without what was
 * there.
 */
type BeginsAnew =
  | (typeof ARCHIVED_LISTS)[keyof typeof ARCHIVED_LISTS]
  | "invoice_prefix"
  | "invoice_start_num"
  | "pos_invoice_counter"
  | "pos_attribute_profiles"
  | "pos_date_answer"
  | "pos_db_path"
  | "pos_fbr_queue"
  | "pos_import_references"
  | "pos_price_history"
  | "pos_price_schedule"
  | "pos_products_view"
  | "pos_purchase_review_dismissed"
  | "pos_setup_complete"
  | `backup_${string}`
  | "app_update_manifest_url";
/** Fails to compile, naming the key, when a counter that becomes the server would lose what it has there. */
export type NoneLost = None<Exclude<OfOnePc, (typeof OF_ONE_COUNTER | typeof OF_THE_PC)[number] | BeginsAnew>>;
