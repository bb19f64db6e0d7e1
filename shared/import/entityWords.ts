import type { ImportEntity, SentMapping } from "./importProtocol";

/** What people call the kinds of records that another shop program holds, in the order in which they are listed. */
export const LABELS: Readonly<Record<ImportEntity, string>> = {
  category: "Categories",
  supplier: "Suppliers",
  customer: "Customers",
  product: "Products",
  variant: "Product sizes / colours",
  price: "Prices",
  stock: "Stock quantities",
  sale: "Sales receipts",
  saleLine: "Items in sales receipts",
  purchase: "Purchases",
  ledger: "Customer / supplier balances",
  cashTxn: "Cash records",
  stockMove: "Stock movements",
  employee: "Employees",
  user: "Users",
  activity: "Old POS history",
};

export const ORDER = Object.keys(LABELS) as ImportEntity[];

/** What is worth knowing before one of them is ticked. */
export const HINTS: Readonly<Partial<Record<ImportEntity, string>>> = {
  price: "Sale prices from the backup.",
  stock: "Sets each item to the stock in the backup.",
  user: "Added as inactive. Your own users are never replaced.",
  activity: "Edits, deletions, returns and account notes from the old POS, kept for reference.",
};

interface MappedFields {
  fields: readonly string[];
  /** Rows without them are left out. */
  required: readonly string[];
}

const mapped = (fields: string, required: string): MappedFields => ({
  fields: fields.split(" "),
  required: required.split(" "),
});

/** What people can make of the tables of a program that nobody knows, and the fields that its columns can fill. */
export const MAPPED_FIELDS = {
  product: mapped("name category supplierId image", "name"),
  variant: mapped("productId sku barcode price cost stock", "productId"),
  category: mapped("name", "name"),
  supplier: mapped("name phone address email balance", "name"),
  customer: mapped("name phone address balance", "name"),
  sale: mapped("total subtotal discount tax time invoiceNo", "total time"),
  saleLine: mapped("saleId variantId price cost discount quantity", "saleId variantId price quantity"),
  purchase: mapped("supplierId total date invoice", "total date"),
  ledger: mapped("partyId amount date description", "amount date"),
  cashTxn: mapped("amount date description head", "amount date"),
  price: mapped("variantId price", "variantId price"),
  stock: mapped("variantId stock", "variantId stock"),
} as const satisfies Partial<Record<ImportEntity, MappedFields>>;
export type MappedEntity = keyof typeof MAPPED_FIELDS;

/** What a number has to mean, where programs differ. */
export const FIELD_HINTS: Readonly<Partial<Record<MappedEntity, Readonly<Record<string, string>>>>> = {
  saleLine: { discount: "In rupees off each piece, not off the line." },
  ledger: {
    amount: "Above 0, a customer owes it or a supplier was paid it. Leave out a table of customers' payments.",
  },
  cashTxn: { amount: "Above 0 it came in, below 0 it went out." },
};

/** The fields that name a row of another table. */
export const REFERENCES: readonly string[] = ["productId", "variantId", "saleId", "supplierId", "partyId", "category"];

/**
 * The mapped fields of which nobody has said what table they refer to: the old program's numbers would be taken for the
 * shop's own. A category can do without, since a column may hold its name.
 */
export const openReferences = ({ columns, references = {} }: SentMapping): string[] =>
  REFERENCES.filter((field) => field !== "category" && columns[field] && !references[field]);
