import type { Identified } from "./common";

export interface LineColor {
  name: string;
  hex: string;
}

/** What an agri shop has to know of a product; texts are absent when empty. */
export interface AgriDetails {
  /** "Khaad", "Spray", "Beej" or "Other". */
  kind: string;
  packSize?: string;
  registrationNo?: string;
  /** Per acre, as typed: "200 ml", "1 bag". */
  dose?: string;
  toxicity?: string;
  crops?: string;
  season?: string;
  variety?: string;
  /** The government's highest price in rupees; only above 0. */
  notifiedPrice?: number;
}

/** One line of a cart, of a held order and of a saved sale. Money is rupees per unit. */
export interface CartLine {
  cartId: string;
  /** The variant's id, not the product header's. Null on imported lines without a catalogue item. */
  productId: number | null;
  name: string;
  sku: string;
  barcode?: string;
  brand?: string;
  category?: string;
  size?: string;
  displayVariant?: string;
  colors?: LineColor[];
  image?: string;
  unit?: string;
  loose?: boolean;
  quantity: number;
  stock?: number;
  lowStockLimit?: number;
  batch?: string;
  expiry?: string;
  serial?: string;
  warrantyMonths?: number;
  formula?: string;
  cartonQty?: number;
  packName?: string;
  rx?: true;
  agri?: AgriDetails;
  price: number;
  originalPrice?: number;
  baseDiscount?: number;
  discount?: number;
  tradeDiscount?: number;
  tradeDiscountPercent?: number;
  wholesalePrice?: number;
  udhaarPrice?: number;
  wholesale?: boolean;
  udhaar?: true;
  cashPrice?: number;
  fromGodown?: boolean;
  dukaanStock?: number;
  godownStock?: number;
  rxOk?: true;
  rxInfo?: { patient: string; doctor: string; ref: string };
  /** Added at checkout. */
  cost?: number | null;
  warrantyUntil?: string;
  taxRate?: number;
  tax?: number;
  uom?: string;
  lineNo?: number;
  /** On bills that were looked up on the shop server: what had come back there. */
  serverReturnedQty?: number;
  /** Of lines that came from another program, and of the article on some that were sold in a shop of several PCs. */
  externalId?: string;
}

/** What was paid of a bill at the counter, by the way to pay. */
export interface PaymentSplit {
  cash: number;
  card: number;
  bank: number;
  easypaisa: number;
  /** Optional, as every way that older bills don't know. */
  kissan?: number;
}

/** What is typed for the ways that share a bill with cash. A Kissan Card pays all of it. */
export type SplitAmounts = Partial<Record<Exclude<keyof PaymentSplit, "cash" | "kissan">, string>>;

/** The effect of a credit sale on the customer's account. */
export interface KhataSummary {
  previous?: number;
  paid: number;
  onKhata: number;
  balance: number;
}

/** How a credit sale is paid off by the month. Whole rupees. */
export interface InstallmentPlan {
  months: number;
  markupPercent: number;
  markup: number;
  advance: number;
  /** What the instalments repay: the bill less the advance, with the markup. */
  financed: number;
  monthly: number;
  schedule: { no: number; due: string; amount: number }[];
}

/** Lines sold above the government's notified price, and who confirmed it. */
export interface NotifiedOverride {
  by: string;
  /** Older sales have no quantity. */
  lines: { name: string; price: number; notified: number; quantity?: number }[];
}

export type SaleStatus = "completed" | "partially_returned" | "fully_returned" | "returned";

/** One completed sale (`pos_completed_orders`); its id is the invoice number. */
export interface SaleOrder extends Identified {
  cashier: string;
  items: CartLine[];
  subtotal: number;
  discount: number;
  tax: number;
  total: number;
  paymentMethod: string;
  /** ISO 8601. */
  time: string;
  businessDate?: string;
  /** Older records carry the day here. */
  date?: string;
  createdAt?: string | number;
  status: SaleStatus;
  payments?: PaymentSplit;
  fbrStatus?: string;
  fbrInvoiceNumber?: string;
  fbrPostedAt?: string;
  fbrLastError?: string;
  invoiceType?: string;
  /** The goods that were given back for this sale. Of their value, `khata` was not paid but stood on an account. */
  exchange?: {
    returnId: string;
    orderId: string;
    amount: number;
    khata?: number;
    moneyFirst?: true;
    returnedItems?: CartLine[];
  };
  customerId?: string;
  customerName?: string;
  customerPhone?: string;
  customerCnic?: string;
  customerVillage?: string;
  khata?: KhataSummary;
  installment?: InstallmentPlan;
  notifiedOverride?: NotifiedOverride;
  kissanCard?: { name: string; cnic: string; reference?: string };
  checkoutFingerprint?: string;
  /** On the customer's bill, where another one of the shop has that number: it had sold on two PCs. */
  numberOnPaper?: string;
  billEdits?: BillEditEntry[];
  /** Sales that reached this PC from the shop server are neither edited nor cancelled here. */
  remote?: boolean;
  mirrored?: boolean;
  serverCreditRequestId?: string;
  serverBillEditRequestId?: string;
  imported?: boolean;
  legacyImport?: boolean;
  legacy?: unknown;
  externalId?: string;
}

/** Goods that came back, and that Products doesn't have any more: they are in no stock. */
export interface Unstocked {
  /** What was deleted: the product, or one of its packs. */
  name: string;
  qty: number;
  /** Of what is weighed or poured out. */
  unit?: string;
  loose?: boolean;
}

/** What the cashier asks of a bill edit. */
export interface BillEditRequest {
  id: string;
  /** The snapshot of the bill that the cashier opened. */
  expected: string;
  /** The lines as they shall be, without what earlier returns took back. */
  items: CartLine[];
  reason: string;
  user: string;
  /** ISO 8601. */
  time: string;
}

/** One change of a saved bill, kept on the bill for good. Amounts in rupees. */
export interface BillEditEntry {
  id: string;
  reason: string;
  user: string;
  time: string;
  businessDate: string;
  /** The bill as it was, without its history. */
  before: Omit<SaleOrder, "billEdits">;
  request: BillEditRequest;
  /** What the customer had to pay before and after, less the refunds already made. */
  oldNet: number;
  net: number;
  difference: number;
  cashRefund: number;
  /** The change of the customer's account. */
  accountDelta: number;
  unstocked?: Unstocked[];
}
