import { productImportFields } from "../catalogue/import/productFields";
import type { ImportField } from "./matchColumns";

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

/** Labels by key; a star marks what every row must have. */
function fields(labels: Readonly<Record<string, string>>): readonly ImportField[] {
  return Object.entries(labels).map(([key, label]) =>
    label.endsWith("*") ? { key, label: label.slice(0, -1), required: true } : { key, label },
  );
}

const MODULE_FIELDS: Readonly<Record<RecordModule, readonly ImportField[]>> = {
  Customers: fields({ name: "Name*", phone: "Phone", address: "Address", balance: "Balance", id: "External ID" }),
  Suppliers: fields({
    name: "Name*",
    phone: "Phone",
    address: "Address",
    email: "Email",
    balance: "Balance",
    id: "External ID",
  }),
  Sales: fields({
    id: "Order ID",
    total: "Total*",
    subtotal: "Subtotal",
    tax: "Tax",
    time: "Date / Time",
    paymentMethod: "Payment Method",
  }),
  Purchases: fields({
    id: "Purchase ID",
    supplierId: "Supplier ID",
    total: "Total*",
    date: "Date",
    notes: "Notes",
  }),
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
