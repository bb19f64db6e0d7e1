import type { StoredBackupSchedule } from "../backup/backupCalendar";
import type { BackupHistoryRecord } from "../backup/backupHistory";
import type { FbrQueueEntry } from "../bridge/fbrChannel";
import type { DailyEmailSettings } from "../bridge/reportMethods";
import type { AttributeList } from "../catalogue/businessTypes";
import type { Grants, RoleKey } from "../people/roles";
import type { WhatsAppReportConfig } from "../reports/whatsAppReports";
import type { FbrConfig } from "../sale/fbrSettings";
import type { Role, SessionUser, SetupAdmin } from "./account";
import type { DayCloseRecord } from "./dayClose";
import type { HeldOrder } from "./heldOrder";
import type { KissanSettlement } from "./kissanSettlement";
import type { RateChange, RateOrder } from "./rateOrder";
import type { ReceiptOptions } from "./receipt";
import type { SaleOrder } from "./sale";
import type { AgriConfig, CustomerSalesConfig, CustomShortcut, GodownConfig, ScaleBarcodeConfig } from "./settings";
import type { SupplierScheme } from "./supplierScheme";

type BackupMode = Exclude<StoredBackupSchedule["mode"], "off">;

/** Settings that are texts and stand in the store as they are, without quotation marks. */
export interface StoredTexts
  extends Record<`backup_${BackupMode}_time`, string>,
    Record<`pos_remembered_username_${Role}`, string> {
  biz_name: string;
  biz_owner: string;
  biz_phone: string;
  biz_address: string;
  biz_currency: string;
  biz_type: string;
  pos_admin_email: string;
  pos_setup_logo: string;
  pos_db_path: string;
  pos_tax_rate: string;
  invoice_prefix: string;
  invoice_start_num: string;
  invoice_footer: string;
  invoice_template: string;
  invoice_active_preset: string;
  printer_receipt: string;
  printer_label: string;
  printer_paper_size: string;
  printer_label_paper: string;
  bc_default_template_id: string;
  backup_path: string;
  backup_keep_count: string;
  backup_monthly_date: string;
  app_update_manifest_url: string;
  pos_theme: string;
  pos_textsize: string;
  pos_products_view: string;
  pos_sidebar_groups: string;
  pos_quickstart_hidden: string;
  pos_banner_dismissed: string;
  pos_remembered_username: string;
}

/** Everything that is stored beside the lists of records: one value a key, as JSON unless it is one of the texts. */
export interface StoredValues
  extends StoredTexts,
    Record<`backup_${BackupMode}_enabled`, boolean>,
    Record<`backup_${BackupMode}_times`, readonly string[]>,
    Record<`pos_remember_me_${Role}`, boolean>,
    Record<RoleKey, Grants> {
  pos_setup_complete: boolean;
  pos_setup_admin: SetupAdmin;
  /** A shop was restored at the setup of this PC, and nobody has looked through it yet. */
  pos_restore_review_pending: boolean;
  /** Who is signed in, for the activity log. The host writes it; the screens only note the end. */
  pos_audit_actor: Pick<SessionUser, "id" | "name" | "role"> | null;
  /** Bills dated after the one moment, up to the other, say nothing of the clock: it was ahead when they were made. */
  pos_clock_was_ahead: { from: number; to: number } | null;
  /** Whether a date of this PC is right, as a cashier has said when nothing had been sold for a month. */
  pos_date_answer: { day: string; isRight: boolean };
  /** The date of the open business day. */
  pos_business_day: string;
  /** The opening cash as typed, by the date of its day. */
  pos_day_openings: Record<string, string>;
  pos_account_heads: readonly string[];
  /** The last running number that a purchase has taken. */
  pos_purchase_invoice_counter: number;
  /** The lowest number that new label codes are built on, since a backup was brought back. */
  pos_label_codes_from: number;
  /** Somebody has read the notice about imported purchases that need a look. */
  pos_purchase_review_dismissed: boolean;
  /** Which record each row of an imported file has become, by the row's name there. */
  pos_import_references: Readonly<Record<string, { key: string; id: string | number }>>;
  pos_attribute_profiles: Record<string, Partial<Record<AttributeList, readonly unknown[]>>>;
  pos_tax_enabled: boolean;
  pos_trade_discount_enabled: boolean;
  pos_trade_discount_mode: "pkr" | "percent";
  pos_customer_sales_settings: CustomerSalesConfig;
  /** The number of the next invoice. */
  pos_invoice_counter: number;
  pos_held_orders: readonly HeldOrder[];
  pos_cart_layout: "table" | "row-cards";
  agri_settings: AgriConfig;
  pos_agri_schemes: readonly SupplierScheme[];
  pos_kissan_settlements: readonly KissanSettlement[];
  pos_price_schedule: readonly RateOrder[];
  pos_price_history: readonly RateChange[];
  godown_settings: GodownConfig;
  scale_barcode: ScaleBarcodeConfig;
  /** Since when closes are reported, in milliseconds. The sender's password is kept apart. */
  pos_daily_email: Omit<DailyEmailSettings, "recipients" | "password"> & { since?: number };
  /** Null before anybody has looked at them. */
  whatsapp_reports: WhatsAppReportConfig | null;
  pos_fbr_settings: FbrConfig;
  pos_fbr_queue: readonly FbrQueueEntry[];
  /** Pairs of action and key: in a record, the key of the action `discount` would be taken for money. */
  pos_shortcuts: readonly (readonly [action: string, key: string])[];
  [userShortcuts: `pos_user_shortcuts_${string}`]: readonly CustomShortcut[];
  invoice_layout: ReceiptOptions & { itemDiscountChosen: true };
  printer_auto_print: boolean;
  printer_cash_drawer: boolean;
  printer_label_asked: boolean;
  backup_encrypt: boolean;
  backup_folder_confirmed: boolean;
  /** The newest first. */
  backup_history: readonly BackupHistoryRecord[];
  backup_weekly_days: readonly string[];
  pos_dark: boolean;
  /** What the host copies from the shop server. */
  mc_remote_sales: readonly SaleOrder[];
  /**
   * On a counter: which state of the shop its goods and customers are of. Empty from the moment when they are outdated,
   * as after a copy was brought back, until all of them were copied anew.
   */
  mc_goods_of: string;
  /** The stock counts that were under way here when the shop was copied anew: their numbers mean other goods now. */
  mc_lost_counts: readonly string[];
  mc_counter_day_closes: readonly DayCloseRecord[];
  /** What each customer has bought at all counters, in rupees, by the customer's id. */
  mc_customer_purchase_totals: Readonly<Record<string, number>>;
}
