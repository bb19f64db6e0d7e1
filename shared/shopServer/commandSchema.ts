import * as z from "zod";
import type { CustomerDetails, OpeningBalance } from "../events/customer";
import type { ShopSettingsChange } from "../events/shopSettings";
import { MOST_LINES } from "../events/stockChangeCommand";
import type { SupplierFields } from "../events/supplier";
import type { CashEntry, Expense } from "../records/cash";
import type { DayCloseTotals } from "../records/dayClose";
import type { Purchase, PurchaseLine } from "../records/purchase";
import type { BillEditRequest, CartLine, SaleOrder } from "../records/sale";
import type { SaleReturn } from "../records/saleReturn";
import type { AgriConfig, CustomerSalesConfig, GodownConfig, TradeOfferConfig } from "../records/settings";
import type { AdvanceRecord, AttendanceRecord, Employee, SalaryRecord } from "../records/staff";
import type { StockAuditSession } from "../records/stock";

/**
 * What is sent, field by field: one that is forgotten here doesn't compile, since the shop server would lose it. Fields
 * that a counter of another version may not send are optional.
 */
type FieldsOf<Sent> = { [Field in keyof Required<Sent>]: z.ZodType<Sent[Field]> };

/** A record that travels whole: some fields are looked at, whatever else is on it is kept as it is. */
function whole<Sent extends object>(
  checked: { [Field in keyof Sent]?: z.ZodType<Sent[Field]> },
): z.ZodType<Sent, Sent> {
  const fields = z.looseObject(checked as Record<string, z.ZodType>);
  return z.custom<Sent>().superRefine((sent, context) => {
    for (const issue of fields.safeParse(sent).error?.issues ?? []) context.addIssue({ ...issue });
  });
}

const revision = z.int().nonnegative().nullable();
const text = z.string().max(2_000);
const date = z.string().regex(/^\d{4}-\d\d-\d\d$/);
const id = z.int().positive();
const rupees = z.number();
const flags = z.record(z.string().max(100), z.boolean());
const method = z.enum(["cash", "bank", "cheque"]);
const entryType = z.enum(["opening", "sale", "receipt", "return", "payment", "purchase", "adjustment"]);
const side = z.enum(["debit", "credit"]);

const line = whole<CartLine>({ name: z.string(), quantity: z.number(), price: rupees });

/** A bill as a counter makes it. */
export const billSchema = whole<SaleOrder>({
  id: z.string().min(1).max(100),
  cashier: z.string(),
  items: z.array(line).min(1).max(5_000),
  subtotal: rupees,
  discount: rupees,
  tax: rupees,
  total: rupees,
  paymentMethod: z.string(),
  time: z.iso.datetime(),
});

const office = { id: z.union([text, id]).nullable(), expectedRevision: revision, voided: z.boolean() };
const officeRecord = <Entity extends string, Kept extends object>(entity: Entity, data: z.ZodType<Kept, Kept>) =>
  z.object({ kind: z.literal("office"), entity: z.literal(entity), ...office, data });

const customerAction = z.discriminatedUnion("kind", [
  z.object({
    kind: z.literal("credit"),
    order: billSchema,
    pricing: z.object({ policyRevision: z.int(), taxEnabled: z.boolean(), wholesale: z.boolean() }),
  }),
  z.object({
    kind: z.literal("billEdit"),
    orderId: text,
    request: z.object({
      id: text,
      expected: z.string(),
      items: z.array(line).max(5_000),
      reason: text,
      user: text,
      time: text,
    } satisfies FieldsOf<BillEditRequest>),
  }),
  z.object({
    kind: z.literal("return"),
    orderId: text,
    /** By the `cartId` of each line. */
    quantities: z.record(z.string(), z.number()),
    reason: text,
    exchanging: z.boolean(),
    uncollected: z.boolean().optional(),
    orderCancellation: z.boolean().optional(),
    cashBack: rupees.optional(),
  }),
  z.object({
    kind: z.literal("profile"),
    localId: id.nullable(),
    expectedRevision: revision,
    profile: z.object({
      name: text,
      phone: text,
      address: text.optional(),
      city: text.optional(),
      status: text.optional(),
      creditLimit: rupees.optional(),
      cnic: text.optional(),
      village: text.optional(),
      crops: text.optional(),
      acres: z.number().optional(),
      dealer: z.boolean().optional(),
    } satisfies FieldsOf<CustomerDetails>),
    opening: z.object({
      amount: rupees,
      side: z.enum(["due", "advance"]),
      date: date.or(z.literal("")),
    } satisfies FieldsOf<OpeningBalance>),
  }),
  z.object({ kind: z.literal("archive"), localId: id, expectedRevision: z.int() }),
  z.object({
    kind: z.literal("entry"),
    localId: id,
    type: entryType,
    side,
    amount: rupees,
    date,
    refNo: text,
    description: text,
  }),
  z.object({
    kind: z.literal("receive"),
    /** Counters of an earlier version don't send it. */
    requestId: z.string().min(1).max(100).optional(),
    localId: id,
    amount: rupees,
    date,
    method,
    refNo: text,
    description: text,
  }),
  z.object({
    kind: z.literal("editReceipt"),
    receiptId: text,
    expectedRevision: revision,
    amount: rupees,
    method,
    refNo: text,
  }),
  z.object({ kind: z.literal("cancelReceipt"), receiptId: text, expectedRevision: revision }),
  z.object({
    kind: z.literal("dayClose"),
    date,
    opening: rupees,
    counted: rupees,
    totals: whole<DayCloseTotals>({ cashSales: rupees, refunds: rupees }),
    /** The totals are without what earlier closes have counted; a counter of an earlier version goes by the dates alone. */
    takesOffCounted: z.boolean().optional(),
    /** By the clock that has dated the counter's sales. */
    closedAt: z.iso.datetime(),
    /** Sales that the server has refused: their money is in the drawer all the same. */
    refusedSales: z.array(billSchema).max(1_000).optional(),
    /** Returns whose exchange credit was used or paid back with what the server has refused, as the counter has them. */
    refusedReturns: z
      .array(whole<SaleReturn>({ id: text, refundTotal: rupees, time: z.iso.datetime() }))
      .max(1_000)
      .optional(),
  }),
  z.object({
    kind: z.literal("expense"),
    id: text.nullable(),
    expectedRevision: revision,
    voided: z.boolean(),
    expense: z.object({
      date,
      category: text,
      description: text,
      amount: rupees,
      paymentMethod: text,
      paidTo: text,
      receipt: z.string(),
      notes: text,
    } satisfies FieldsOf<Omit<Expense, "id" | "createdAt" | "updatedAt" | "recordedBy" | "serverExpenseRevision">>),
  }),
  // A voided record keeps its trail on the server.
  z.discriminatedUnion("entity", [
    officeRecord("cash", whole<Partial<CashEntry>>({})),
    officeRecord("employee", whole<Partial<Employee>>({})),
    officeRecord("salary", whole<Partial<SalaryRecord>>({})),
    officeRecord("advance", whole<Partial<AdvanceRecord>>({})),
    officeRecord("attendance", whole<Partial<AttendanceRecord>>({})),
  ]),
  z.object({ kind: z.literal("taxPolicy"), expectedRevision: revision, taxEnabled: z.boolean(), taxRate: text }),
  z.object({
    kind: z.literal("shopSettings"),
    expectedRevision: revision,
    settings: z.object({
      cashierSidebar: flags.optional(),
      cashierFeatures: flags.optional(),
      // Whatever a counter of another version doesn't send of these has its usual value.
      customerSales: whole<Partial<CustomerSalesConfig>>({}).optional(),
      tradeDiscount: z
        .object({ enabled: z.boolean(), mode: z.enum(["pkr", "percent"]) } satisfies FieldsOf<TradeOfferConfig>)
        .optional(),
      agri: whole<Partial<AgriConfig>>({}).optional(),
      godown: whole<Partial<GodownConfig>>({}).optional(),
    } satisfies FieldsOf<ShopSettingsChange>),
  }),
  z.object({ kind: z.literal("cashierPolicy"), expectedRevision: revision, permissions: flags }),
]);

const supplierAmount = { localId: id, amount: rupees, date, refNo: text, description: text };

const supplierAction = z.discriminatedUnion("kind", [
  z.object({
    kind: z.literal("profile"),
    localId: id.nullable(),
    expectedRevision: revision,
    profile: z.object({
      name: text,
      phone: text,
      email: text.optional(),
      address: text.optional(),
      city: text.optional(),
      company: text.optional(),
      status: text.optional(),
    } satisfies FieldsOf<SupplierFields>),
  }),
  z.object({ kind: z.literal("archive"), localId: id, expectedRevision: z.int() }),
  z.object({ kind: z.literal("entry"), type: entryType, side, ...supplierAmount }),
  z.object({ kind: z.literal("payment"), direction: z.enum(["pay", "refund"]), ...supplierAmount }),
]);

const purchase = whole<Purchase>({
  id: text.min(1),
  supplierId: z.number(),
  supplier: text,
  invoice: text,
  date,
  paymentMode: z.enum(["Cash", "Credit"]),
  status: z.enum(["Pending", "Received", "Cancelled"]),
  items: z
    .array(whole<PurchaseLine>({ productId: z.number().nullable(), name: text, qty: z.number(), cost: rupees }))
    .max(5_000),
  totalCost: rupees,
});

const stockCommand = z
  .object({
    requestId: text.min(1),
    type: z.enum(["adjustment", "transfer", "audit"]),
    reference: text,
    /**
     * What the goods are worth that go back to a supplier, as people read it, and where it is booked. A counter of an older
     * version leaves that out, and books it by a change of its own.
     */
    claim: z
      .object({
        supplier: text,
        amount: rupees,
        entry: z.object({ supplierId: id, date, description: text }).optional(),
      })
      .optional(),
    lines: z
      .array(
        z.object({
          variantId: text,
          expectedStockMilli: z.int(),
          quantityMilli: z.int(),
          costPaisa: z.int().nonnegative().nullable(),
          reason: text,
          note: text,
          godownMilli: z.int().nonnegative().optional(),
          expectedGodownMilli: z.int().optional(),
          to: z.enum(["godown", "dukaan"]).optional(),
        }),
      )
      .min(1),
  })
  .refine(({ type, lines }) => lines.length <= MOST_LINES[type]);

const pack = z.object({
  record: z.object({
    id: text,
    productId: text,
    expectedRevision: revision,
    name: text,
    barcode: text.nullable(),
    pricePaisa: z.int().nonnegative(),
    costPaisa: z.int().nonnegative(),
    discountPaisa: z.int().nonnegative(),
    lowStockMilli: z.int().nonnegative(),
    quantityStepMilli: z.int().positive(),
    attributes: z.record(z.string(), z.string()),
    active: z.boolean(),
  }),
  openingStockMilli: z.int().nonnegative(),
  archived: z.boolean(),
});

export const productCommand = z.object({
  requestId: text.min(1),
  sourceProduct: z.object({ id: text, expectedRevision: z.int() }).nullable(),
  product: z.object({
    id: text,
    expectedRevision: revision,
    name: text,
    category: text,
    brand: text,
    description: z.string().max(20_000),
    taxRateBasisPoints: z.int().nonnegative().nullable(),
    attributes: z.record(z.string(), z.string()),
    active: z.boolean(),
  }),
  /** The picture itself, as a data address; empty for none. */
  imageData: z.string(),
  supplierName: text,
  variants: z.array(pack).min(1).max(1_000),
});

/** A product edit as it travels: with the picture in the place of its reference. */
export type SentProduct = z.infer<typeof productCommand>;

/** Every change that a counter can ask for. */
export const commandSchema = z.discriminatedUnion("to", [
  z.object({ to: z.literal("customer"), request: z.object({ op: z.literal("submit"), action: customerAction }) }),
  z.object({
    to: z.literal("purchase"),
    request: z.discriminatedUnion("op", [
      z.object({ op: z.literal("submit"), purchase, operation: z.enum(["save", "cancel", "return"]) }),
      z.object({ op: z.literal("supplier"), action: supplierAction }),
    ]),
  }),
  z.object({
    to: z.literal("stock"),
    request: z.object({
      op: z.literal("submit"),
      command: stockCommand,
      /** The counted audit as it is stored on the counter, which knows it alone until it is completed. */
      audit: whole<StockAuditSession>({ id: text, ref: text }).optional(),
    }),
  }),
  z.object({ to: z.literal("catalogue"), request: productCommand }),
]);

/** A change for the shop server as it travels: the counter's host has added what only it knows. */
export type SentCommand = z.infer<typeof commandSchema>;

type SentAction = Extract<SentCommand, { to: "customer" }>["request"]["action"];
type ClosedDay = Extract<SentAction, { kind: "dayClose" }>;

/**
 * What a counter's screens ask of the shop server beyond purchases, stock and catalogue. Money in rupees; `localId` is a
 * customer's id on this PC.
 */
export type ShopAction =
  Exclude<SentAction, ClosedDay> | Omit<ClosedDay, "closedAt" | "refusedSales" | "refusedReturns">;

/** A change as the screens ask for it: the host closes a day by its clock. */
export type AskedCommand =
  Exclude<SentCommand, { to: "customer" }> | { to: "customer"; request: { op: "submit"; action: ShopAction } };

/** A change of an office record. */
export type OfficeAction = Extract<SentAction, { kind: "office" }>;
export type OfficeEntity = OfficeAction["entity"];

/** A change of a supplier, or of the account that the shop has with it. `localId` is the supplier's id on this PC. */
export type ShopSupplierAction = z.infer<typeof supplierAction>;

/** A change of the stock that all counters share. The shop server applies it at most once by its `requestId`. */
export type ShopStockCommand = z.infer<typeof stockCommand>;
/** One variant of a stock command: quantities in whole thousandths, money in whole paisa. */
export type ShopStockLine = ShopStockCommand["lines"][number];
