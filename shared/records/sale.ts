import type { Identified } from "./common";

export interface LineColor {
  name: string;
  hex: string;
}

/** One line of a cart, of a held bill and of a saved sale. Money is rupees per unit. */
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
  agri?: Record<string, unknown>;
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
}

export interface PaymentSplit {
  cash: number;
  card: number;
  bank: number;
  easypaisa: number;
  kissan?: number;
}

/** The effect of a credit sale on the customer's account. */
export interface KhataSummary {
  previous?: number;
  paid: number;
  onKhata: number;
  balance: number;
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
  exchange?: { returnId: string; orderId: string; amount: number; returnedItems?: CartLine[] };
  customerId?: string;
  customerName?: string;
  customerPhone?: string;
  customerCnic?: string;
  customerVillage?: string;
  khata?: KhataSummary;
  installment?: Record<string, unknown>;
  notifiedOverride?: Record<string, unknown>;
  kissanCard?: { name: string; cnic: string; reference?: string };
  checkoutFingerprint?: string;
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
}
