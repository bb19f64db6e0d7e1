import { BUSINESS_TYPES } from "../catalogue/businessTypes";
import { withoutFalseGroups } from "../catalogue/import/falseGroups";
import { productImportFields } from "../catalogue/import/productFields";
import type { CellKind } from "./cells";
import type { ImportSheet } from "./importSheet";
import { type ColumnMapping, type ImportField, isNameOf, matchColumns } from "./matchColumns";

/** What a spreadsheet can hold, one kind at a time. */
export const MODULES = [
  "Products",
  "Customers",
  "Suppliers",
  "Sales",
  "Purchases",
  "Stock",
  "Ledger",
  "Cash Book",
] as const;
export type ImportModule = (typeof MODULES)[number];
/** The kinds whose rows become one record each. */
export type RecordModule = Exclude<ImportModule, "Products">;

/** What the cells of a record's fields are read as. */
export const RECORD_KINDS: Readonly<Record<string, CellKind>> = {
  total: "amount",
  subtotal: "amount",
  tax: "amount",
  amount: "amount",
  quantity: "amount",
  price: "amount",
  balance: "balance",
  phone: "phone",
  date: "day",
  time: "time",
  party: "party",
  type: "direction",
};

/** Labels by key, of which a star marks what every row must have; and the other names of columns. */
function fields(
  labels: Readonly<Record<string, string>>,
  otherNames: Readonly<Record<string, string>> = {},
): readonly ImportField[] {
  return Object.entries(labels).map(([key, label]) => ({
    key,
    label: label.replace("*", ""),
    ...(label.endsWith("*") && { required: true }),
    ...(RECORD_KINDS[key] && { kind: RECORD_KINDS[key] }),
    ...(otherNames[key] && { otherNames: otherNames[key] }),
  }));
}

const PERSONS = { phone: "cellno contactno", balance: "due dues amountdue baqaya closingbalance outstanding" };
const BILL_DATES = "date billdate invoicedate saledate";

const MODULE_FIELDS: Readonly<Record<RecordModule, readonly ImportField[]>> = {
  Customers: fields(
    {
      name: "Name*",
      phone: "Phone",
      address: "Address",
      balance: "Balance",
      id: "External ID",
      customerCode: "Customer ID",
    },
    { name: "customer", ...PERSONS, balance: `${PERSONS.balance} receivable receivables` },
  ),
  Suppliers: fields(
    { name: "Name*", phone: "Phone", address: "Address", email: "Email", balance: "Balance", id: "External ID" },
    { name: "supplier", ...PERSONS, balance: `${PERSONS.balance} payable payables` },
  ),
  Sales: fields(
    {
      id: "Order ID",
      total: "Total*",
      subtotal: "Subtotal",
      tax: "Tax",
      time: "Date / Time*",
      paymentMethod: "Payment Method",
    },
    { time: BILL_DATES },
  ),
  Purchases: fields(
    { id: "Purchase ID", supplierId: "Supplier ID", total: "Total*", date: "Date*", notes: "Notes" },
    { date: BILL_DATES },
  ),
  Stock: fields({
    id: "Entry ID",
    productId: "Local Variant ID",
    quantity: "Quantity*",
    price: "Unit Price",
    date: "Date",
    notes: "Notes",
  }),
  Ledger: fields({
    id: "Transaction ID",
    party: "Party (customer / supplier)*",
    partyId: "Party ID*",
    date: "Date*",
    description: "Description",
    amount: "Amount*",
    type: "Type (in/out)*",
    balance: "Balance",
  }),
  "Cash Book": fields({
    id: "Transaction ID",
    date: "Date*",
    description: "Description",
    amount: "Amount*",
    type: "Type (in/out)",
    accountHead: "Account Head",
  }),
};

/** What a spreadsheet's columns can fill. That of products depends on what the shop sells. */
export function moduleFields(module: ImportModule, businessTypeId: string | null): readonly ImportField[] {
  return module === "Products" ? productImportFields(businessTypeId) : MODULE_FIELDS[module];
}

/** Finds a field for each column of a sheet, by its name and by what stands in it. */
export function matchSheet(
  { headers, rows }: Pick<ImportSheet, "headers" | "rows">,
  module: ImportModule,
  businessTypeId: string | null,
): ColumnMapping {
  const mapping = matchColumns(headers, moduleFields(module, businessTypeId), rows);
  return module === "Products" ? withoutFalseGroups(mapping, rows) : mapping;
}

const everyField = () => [
  ...Object.values(MODULE_FIELDS).flat(),
  ...BUSINESS_TYPES.flatMap(({ id }) => productImportFields(id)),
];
let known: readonly ImportField[] | undefined;

/** Whether a column of any list can be called like this. */
export function isColumnName(text: string): boolean {
  known ??= everyField();
  return known.some((field) => isNameOf(field, text));
}
