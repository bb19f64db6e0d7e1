import type { ImportEntity } from "../../../../shared/import/importProtocol";
import { decimalMoney, fromPaisa, linePaisa, type MoneyValue, toPaisa } from "../../../../shared/money/money";
import type { StoredRecord } from "../../../../shared/records/common";
import { Refusal } from "../../../../shared/refusal";
import type { FindRecord, ImportedRecord } from "../importProfile";

export const MONEY: readonly string[] = [
  "price",
  "cost",
  "total",
  "subtotal",
  "discount",
  "tax",
  "amount",
  "balance",
  "purchasePrice",
];

const TEXTS = {
  name: "",
  phone: "",
  address: "",
  email: "",
  city: "",
  description: "",
  image: "",
  brand: "",
  barcode: "",
  sku: "",
};

/** What a record has when its row says nothing, and what it has whatever the row says. */
type NormalForm = (row: ImportedRecord, find: FindRecord) => { usual?: StoredRecord; fixed?: StoredRecord };

const NORMAL_FORMS: Record<Exclude<ImportEntity, "activity">, NormalForm> = {
  category: () => ({}),
  price: () => ({}),
  stock: () => ({}),

  product: ({ category, taxRate }, find) => ({
    usual: { ...TEXTS, supplierId: null, attributes: {}, status: "Active" },
    fixed: {
      taxRate: taxRate == null ? null : numeric(taxRate),
      // A text is the name itself.
      categoryId: typeof category === "number" ? category : null,
      category: textOr(typeof category === "number" ? find("pos_categories", category)?.name : category),
    },
  }),

  supplier: () => ({ usual: { ...TEXTS, company: "", status: "Active", totalSupplied: 0 } }),
  customer: () => ({ usual: { ...TEXTS, status: "Active", totalPurchases: 0 } }),

  variant(row, find) {
    const ofProduct = find("pos_products", row.productId)?.sku || `IMP-${row.id}`;
    const sku = textOr(row.sku, row.barcode, ofProduct);
    const attributes = (row.attributes ?? {}) as StoredRecord;
    const size = textOr(row.size, attributes.size);
    const color = textOr(row.color, attributes.color);
    return {
      usual: { price: "0.00", cost: "0.00", discount: "0.00", lowStockLimit: 0, status: "Active" },
      fixed: {
        stock: numeric(row.stock),
        sku,
        barcode: textOr(row.barcode, sku),
        attributes: { ...attributes, size, color },
      },
    };
  },

  sale({ id, time, total, customerId }) {
    if (!isSaleTime(time)) throw new Refusal("Invalid sale date");
    return {
      usual: { subtotal: total, discount: "0.00", tax: "0.00", paymentMethod: "Imported", status: "completed" },
      fixed: { id: String(id), ...(customerId != null && { customerId: String(customerId) }), items: [] },
    };
  },

  saleLine({ id, variantId, price, quantity, discount = "0.00" }, find) {
    const sold = numeric(quantity);
    linePaisa(price as MoneyValue, String(quantity ?? 0));
    const variant = find("pos_variants", variantId);
    const product = variant && find("pos_products", variant.productId);
    if (!variant || !product) throw new Refusal("Sale line product/variant missing");
    return {
      usual: { discount: "0.00" },
      fixed: {
        // Every other line of a bill names its variant like this.
        productId: variant.id,
        name: product.name,
        sku: variant.sku,
        // Scanned, it finds the bills that the goods were sold on.
        barcode: variant.barcode,
        image: product.image ?? "",
        size: textOr((variant.attributes as StoredRecord | undefined)?.size),
        cartId: String(id),
        originalPrice: price,
        price: fromPaisa(toPaisa(price as MoneyValue) - toPaisa(discount as MoneyValue)),
        quantity: sold,
      },
    };
  },

  purchase: ({ id, date, qty, supplierId, createdAt }, find) => ({
    usual: { productId: 0, productName: "", sku: "", invoice: "", purchasePrice: "0.00", barcodes: [] },
    fixed: {
      id: String(id),
      batchId: String(id),
      date: day(date),
      qty: numeric(qty),
      supplier: textOr(find("pos_suppliers", supplierId)?.name),
      addedAt: createdAt,
    },
  }),

  ledger(row) {
    const type = row.opening ? "opening" : ledgerType(row.description);
    // A positive opening balance is what a customer owes the shop, or what the shop owes a supplier.
    const isCredit = type === "purchase" || (row.opening && row.party === "supplier");
    const amount = toPaisa(row.amount as MoneyValue) * (isCredit ? -1 : 1);
    return {
      usual: { party: "supplier", refNo: "" },
      fixed: {
        id: String(row.id),
        partyId: textOr(row.partyId),
        date: day(row.date),
        type,
        amount: fromPaisa(amount),
        debit: fromPaisa(Math.max(amount, 0)),
        credit: fromPaisa(Math.max(-amount, 0)),
      },
    };
  },

  cashTxn({ id, date, ...row }) {
    const amount = toPaisa(row.amount as MoneyValue);
    return {
      usual: { method: "cash", head: "Imported", refNo: "", party: "" },
      fixed: {
        id: String(id),
        date: day(date),
        direction: amount < 0 ? "out" : "in",
        amount: fromPaisa(Math.abs(amount)),
      },
    };
  },

  stockMove: ({ id, date, variantId, quantity }) => ({
    usual: { type: "adjustment", reason: "Imported", user: "Import" },
    fixed: { id: String(id), date: day(date), productId: variantId, qty: numeric(quantity) },
  }),

  user: ({ id }) => ({
    fixed: {
      id: String(id),
      role: "Cashier",
      status: "Inactive",
      // Matches no password.
      passwordHash: "!password-reset-required!",
      mustResetPassword: true,
    },
  }),

  employee: ({ id }) => ({
    usual: {
      fatherName: "",
      phone: "",
      email: "",
      cnic: "",
      dateOfBirth: "",
      address: "",
      joinDate: "",
      department: "Sales",
      baseSalary: 0,
      salaryType: "monthly",
      paymentDate: 1,
      overtimeRate: 0,
      status: "inactive",
    },
    fixed: { id: String(id), employeeId: `IMP-${id}` },
  }),
};

/** An entry of the old program's history as the activity log keeps it: whole, beside the entry itself. */
function historyEntry(row: ImportedRecord): StoredRecord {
  const { id, externalId, shopId, createdAt, updatedAt } = row;
  return {
    id: String(id),
    externalId,
    shopId,
    createdAt,
    updatedAt,
    action: `source-${row.action ?? "history"}`,
    entity: "imported-history",
    entityId: textOr(row.originalSaleId),
    metadata: row,
    // The log's readers expect to know who it was.
    userId: "system",
    userName: "System",
    userRole: "unknown",
    context: {},
  };
}

/** A record as the shop's own ones look. Refuses what could not be one. */
export function normalize(entity: ImportEntity, row: ImportedRecord, find: FindRecord): StoredRecord {
  const own = { ...row };
  for (const field of MONEY) {
    const amount = own[field];
    if (amount == null) continue;
    if (String(amount).trim() === "") delete own[field];
    else own[field] = decimalMoney(withLeadingZero(amount));
  }
  // Nobody sells what has cost nothing: the old program doesn't know it, and all of the price would count as profit.
  if (entity === "saleLine" && Number(own.cost) === 0) delete own.cost;
  if (entity === "activity") return historyEntry(own);
  const { usual, fixed } = NORMAL_FORMS[entity](own, find);
  // Much quicker than a literal, for the lines of some years.
  return Object.assign({}, usual, own, fixed);
}

/** Old databases write half a rupee as ".50". */
export const withLeadingZero = (amount: unknown): string =>
  String(amount).replace(/^(\s*[+-]?)\./, (_, sign) => `${sign}0.`);

function ledgerType(description: unknown): string {
  if (description === "Purchase") return "purchase";
  return description === "Return" ? "return" : "adjustment";
}

export const isSaleTime = (time: unknown): boolean =>
  /^\d{4}-\d\d-\d\d/.test(String(time)) && !Number.isNaN(Date.parse(String(time)));

/** The shop's books know days alone. */
const day = (date: unknown) => (typeof date === "string" ? date.replace(/^(\d{4}-\d\d-\d\d)[T ].*$/, "$1") : date);

/** A quantity. Nothing counts as 0. */
export function numeric(value: unknown): number {
  const number = Number(value ?? 0);
  if (!Number.isFinite(number)) throw new Refusal("Invalid quantity");
  return number;
}

/** The first value that is there, as a text. */
function textOr(...values: unknown[]): string {
  return String(values.find((value) => value != null) ?? "");
}
