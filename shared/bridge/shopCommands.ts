import type { ProductCommand } from "../events/productCommand";
import type { CashEntry, Expense } from "../records/cash";
import type { DayCloseRecord } from "../records/dayClose";
import type { LedgerEntry } from "../records/ledger";
import type { Customer } from "../records/party";
import type { BillEditRequest, SaleOrder } from "../records/sale";
import type { AdvanceRecord, AttendanceRecord, Employee, SalaryRecord } from "../records/staff";
import type { ShopPurchaseAnswer, ShopPurchaseRequest } from "./purchaseCommands";
import type { ShopStockRequest, ShopStockResult } from "./stockCommands";

/** The revision of a record or setting that the screen has shown; null when there was none. */
type Expected = number | null;

type CustomerProfile = Pick<Customer, "name" | "phone"> &
  Partial<
    Pick<Customer, "address" | "city" | "status" | "creditLimit" | "cnic" | "village" | "crops" | "acres" | "dealer">
  >;

interface OfficeRecords {
  cash: CashEntry;
  employee: Employee;
  salary: SalaryRecord;
  advance: AdvanceRecord;
  attendance: AttendanceRecord;
}
export type OfficeEntity = keyof OfficeRecords;

/** A change of an office record; a voided one keeps its trail on the server. */
export type OfficeAction = {
  [Entity in OfficeEntity]: {
    kind: "office";
    entity: Entity;
    id: string | number | null;
    expectedRevision: Expected;
    voided: boolean;
    data: Partial<OfficeRecords[Entity]>;
  };
}[OfficeEntity];

/**
 * What a counter asks of the shop server beyond purchases, stock and catalogue. Money in rupees; `localId` is a
 * customer's id on this PC.
 */
export type ShopAction =
  | {
      kind: "credit";
      order: SaleOrder;
      pricing: { policyRevision: number; taxEnabled: boolean; wholesale: boolean };
    }
  | { kind: "billEdit"; orderId: string; request: BillEditRequest }
  | {
      kind: "return";
      orderId: string;
      /** By the `cartId` of each line. */
      quantities: Readonly<Record<string, number>>;
      reason: string;
      exchanging: boolean;
      uncollected?: boolean;
      orderCancellation?: boolean;
      cashBack?: number;
    }
  | {
      kind: "profile";
      localId: number | null;
      expectedRevision: Expected;
      profile: CustomerProfile;
      opening: { amount: number; side: "due" | "advance"; date: string };
    }
  | { kind: "archive"; localId: number; expectedRevision: number }
  | {
      kind: "entry";
      localId: number;
      type: LedgerEntry["type"];
      side: "debit" | "credit";
      amount: number;
      date: string;
      refNo: string;
      description: string;
    }
  | {
      kind: "receive";
      localId: number;
      amount: number;
      date: string;
      method: CashEntry["method"];
      refNo: string;
      description: string;
    }
  | {
      kind: "editReceipt";
      receiptId: string;
      expectedRevision: Expected;
      amount: number;
      method: CashEntry["method"];
      refNo: string;
    }
  | { kind: "cancelReceipt"; receiptId: string; expectedRevision: Expected }
  | { kind: "dayClose"; date: string; opening: number; counted: number; totals: DayCloseRecord["totals"] }
  | {
      kind: "expense";
      id: string | null;
      expectedRevision: Expected;
      voided: boolean;
      expense: Required<
        Pick<Expense, "date" | "category" | "description" | "amount" | "paymentMethod" | "paidTo" | "receipt" | "notes">
      >;
    }
  | OfficeAction
  | { kind: "taxPolicy"; expectedRevision: Expected; taxEnabled: boolean; taxRate: string }
  | { kind: "shopSettings"; expectedRevision: Expected; settings: Record<string, unknown> }
  | { kind: "cashierPolicy"; expectedRevision: Expected; permissions: Readonly<Record<string, boolean>> };

/** A change for the shop server, and the method of the channel that takes it. */
export type ShopCommand =
  | { to: "customer"; request: { op: "submit"; action: ShopAction } }
  | { to: "purchase"; request: Extract<ShopPurchaseRequest, { op: "submit" | "supplier" }> }
  | { to: "stock"; request: Extract<ShopStockRequest, { op: "submit" }> }
  | { to: "catalogue"; request: ProductCommand };

/** What the shop server answers to a change, by its kind. */
export interface ShopAnswer extends Pick<ShopPurchaseAnswer, "balancePaisa">, Partial<ShopStockResult> {
  order?: SaleOrder;
  /** The saved return, which can then be read here. */
  saleReturn?: { returnId: string; orderId: string; amount: number };
  customerId?: string;
  dayClose?: DayCloseRecord;
}
