/** Keys that belong to this PC and its session: never restored from a backup. */
export const MACHINE_BOUND_KEYS: readonly string[] = [
  "pos_audit_actor",
  "pos_fbr_settings",
  "pos_restore_review_pending",
];

/** Keys left out of every backup's data. */
export const BACKUP_EXCLUDE: ReadonlySet<string> = new Set([
  ...MACHINE_BOUND_KEYS,
  "pos_user",
  "pos_remember_me",
  "pos_remembered_username",
  "pos_dark",
  "pos_textsize",
  "pos_theme",
  "pos_sidebar_groups",
  "pos_quickstart_hidden",
  "printer_receipt",
  "printer_label",
  "printer_label_asked",
  "backup_path",
  "backup_folder_confirmed",
  "backup_history",
  "backup_daily_enabled",
  "backup_daily_time",
  "backup_daily_times",
  "backup_weekly_enabled",
  "backup_weekly_days",
  "backup_weekly_time",
  "backup_weekly_times",
  "backup_monthly_enabled",
  "backup_monthly_date",
  "backup_monthly_time",
  "backup_monthly_times",
  "backup_cloud_enabled",
  "backup_cleanup_after_upload",
]);

/** Keys that a restore never writes. */
export const RESTORE_EXCLUDE: ReadonlySet<string> = new Set(MACHINE_BOUND_KEYS);

/** Accounts and rights: only an administrator may change or import these keys. */
export const ADMIN_ONLY_KEY =
  /^(?:users_list|pos_setup_admin|pos_daily_email|pos_(?:cashier|manager|custom)_(?:perms|sidebar|features))$/;

/** What this PC remembers of its own screens: they change it while nobody is signed in, too. */
export const PC_PREFERENCE =
  /^pos_(?:dark|theme|textsize|sidebar_groups|quickstart_hidden|banner_dismissed|(?:remember_me|remembered_username)(?:_[a-z]+)?)$/;

/** What has happened in the shop. Its daily work only adds to it; as a whole it changes with a restore or an import. */
export const HISTORY_KEYS: readonly string[] = [
  "pos_completed_orders",
  "pos_returns",
  "pos_ledger_txns",
  "pos_cash_txns",
  "pos_expenses",
  "pos_purchases",
  "pos_kissan_settlements",
  "pos_stock_moves",
  "pos_day_closes",
  "pos_business_day",
];

/** Keys that the screens read on first request instead of at start. */
export const LAZY_KEYS: readonly string[] = ["pos_activity_log", "pos_import_references"];

/** Beginnings of the application's own storage keys. */
export const KNOWN_KEY_PREFIXES: readonly string[] = ["pos_", "biz_", "backup_", "printer_", "invoice_", "bc_", "app_"];

/** Storage keys of the application that begin with none of the known beginnings. */
export const KNOWN_KEY_LITERALS: readonly string[] = [
  "users_list",
  "agri_settings",
  "godown_settings",
  "whatsapp_reports",
  "scale_barcode",
];

/** Whether a storage key belongs to this application. */
export function isKnownKey(key: string): boolean {
  return KNOWN_KEY_LITERALS.includes(key) || KNOWN_KEY_PREFIXES.some((prefix) => key.startsWith(prefix));
}
