import type { ColorOption } from "../catalogue/businessTypes/types";
import type { UserAccount } from "./account";
import type { ActivityEntry } from "./activity";
import type { CashEntry, Expense } from "./cash";
import type { None } from "./common";
import type { DayCloseRecord } from "./dayClose";
import type { LabelTemplate } from "./label";
import type { LedgerEntry } from "./ledger";
import type { WithMoneyAsNumbers } from "./moneyFields";
import type { Customer, Supplier } from "./party";
import type { ProductHeader, Variant } from "./product";
import type { Purchase, StockEntry } from "./purchase";
import type { ReceiptPreset } from "./receipt";
import type { SaleOrder } from "./sale";
import type { SaleReturn } from "./saleReturn";
import type { AdvanceRecord, AttendanceRecord, Employee, SalaryRecord } from "./staff";
import type { AuditCount, GodownMove, StockAuditSession, StockMove, WarrantyClaim } from "./stock";
import type { StoredValues } from "./storedValues";

/**
 * Every list of records that the shop stores, by its storage key. Whatever reads, patches or guards a list names it by
 * this type, so that no record can land under another list's key.
 */
export interface StoredLists {
  pos_products: ProductHeader;
  pos_variants: Variant;
  pos_purchases: Purchase;
  pos_stock_entries: StockEntry;
  pos_suppliers: Supplier;
  pos_customers: Customer;
  pos_completed_orders: SaleOrder;
  pos_returns: SaleReturn;
  pos_ledger_txns: LedgerEntry;
  pos_cash_txns: CashEntry;
  pos_expenses: Expense;
  pos_stock_moves: StockMove;
  pos_stock_audits: StockAuditSession;
  pos_unsaved_counts: AuditCount;
  pos_godown_moves: GodownMove;
  pos_warranty_claims: WarrantyClaim;
  pos_day_closes: DayCloseRecord;
  pos_employees: Employee;
  pos_salary_records: SalaryRecord;
  pos_advance_records: AdvanceRecord;
  pos_attendance_records: AttendanceRecord;
  pos_activity_log: ActivityEntry;
  users_list: UserAccount;
  invoice_saved_presets: ReceiptPreset;
  bc_saved_templates: LabelTemplate;
  // The option lists of the product form hold names, have no ids and are only written whole.
  pos_departments: string;
  pos_categories: string;
  pos_brands: string;
  pos_sizes: string;
  pos_colors: ColorOption;
  pos_units: string;
}

export type ListKey = keyof StoredLists;
export type ValueKey = keyof StoredValues;
export type StorageKey = ListKey | ValueKey;

/** What a whole key holds. */
export type Stored<Key extends StorageKey> = Key extends ListKey
  ? readonly StoredLists[Key][]
  : Key extends ValueKey
    ? StoredValues[Key]
    : never;

/** The lists whose records have an id, so that they can be changed one by one. */
export type RecordKey = {
  [Key in ListKey]: StoredLists[Key] extends { id: string | number } ? Key : never;
}[ListKey];

type WithMisnamedMoney<Kept> = {
  [Key in keyof Kept]: Kept[Key] extends WithMoneyAsNumbers<Kept[Key]> ? never : Key;
}[keyof Kept];
/** Fails to compile, naming the key, when something else than a number stands under a name that is kept as money. */
export type MisnamedMoney = None<WithMisnamedMoney<StoredLists> | WithMisnamedMoney<StoredValues>>;
