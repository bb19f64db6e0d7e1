import { BUSINESS_TYPES } from "../catalogue/businessTypes";
import { isWorded } from "../catalogue/import/columnWords";
import { withoutFalseGroups } from "../catalogue/import/falseGroups";
import { withBarcodes, withNameAndStock } from "../catalogue/import/meantGoods";
import { withMeantPrices } from "../catalogue/import/meantPrices";
import { PRODUCT_ATTR, productImportFields } from "../catalogue/import/productFields";
import type { Customer, Supplier } from "../records/party";
import type { CellKind, NumberKind } from "./cells";
import type { ImportSheet } from "./importSheet";
import { assignColumn, type ColumnMapping, columnFor, type ImportField, isNameOf, matchColumns } from "./matchColumns";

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

/**
 * Its label, of which a star marks what every row must have; what its cells are read as, so that a number is kept as one;
 * and the other names of its column.
 */
type RecordField<Kind = CellKind | "anything"> = readonly [label: string, kind: Kind, otherNames?: string];

/** The columns of people. What is a number on their record doesn't compile as anything else: it would be kept as text. */
type ColumnsOf<Party> = { readonly id: RecordField; readonly balance: RecordField<"balance"> } & {
  readonly [Field in Exclude<keyof Party, "id" | "balance">]?: RecordField<
    Party[Field] extends number | undefined ? NumberKind : Exclude<CellKind, NumberKind> | "anything"
  >;
};

const fields = (described: Readonly<Record<string, RecordField>>): readonly ImportField[] =>
  Object.entries(described).map(([key, [label, kind, otherNames]]) => ({
    key,
    label: label.replace("*", ""),
    ...(label.endsWith("*") && { required: true }),
    ...(kind !== "anything" && { kind }),
    ...(otherNames && { otherNames }),
  }));
const ofParty = <Party extends Customer | Supplier>(described: ColumnsOf<Party>) => fields(described);

const PHONES = "cellno contactno";
const DUES = "due dues amountdue baqaya closingbalance outstanding";
const BILL_DATES = "date billdate invoicedate saledate";

const MODULE_FIELDS: Readonly<Record<RecordModule, readonly ImportField[]>> = {
  Customers: ofParty<Customer>({
    name: ["Name*", "anything", "customer"],
    phone: ["Phone", "phone", PHONES],
    address: ["Address", "anything"],
    balance: ["Balance", "balance", `${DUES} receivable receivables`],
    id: ["External ID", "anything"],
    customerCode: ["Customer ID", "anything"],
  }),
  Suppliers: ofParty<Supplier>({
    name: ["Name*", "anything", "supplier"],
    phone: ["Phone", "phone", PHONES],
    address: ["Address", "anything"],
    email: ["Email", "anything"],
    balance: ["Balance", "balance", `${DUES} payable payables`],
    id: ["External ID", "anything"],
  }),
  Sales: fields({
    id: ["Order ID", "anything"],
    total: ["Total*", "amount"],
    subtotal: ["Subtotal", "amount"],
    tax: ["Tax", "amount"],
    time: ["Date / Time*", "time", BILL_DATES],
    paymentMethod: ["Payment Method", "anything"],
  }),
  Purchases: fields({
    id: ["Purchase ID", "anything"],
    supplierId: ["Supplier ID", "anything"],
    total: ["Total*", "amount"],
    date: ["Date*", "day", BILL_DATES],
    notes: ["Notes", "anything"],
  }),
  Stock: fields({
    id: ["Entry ID", "anything"],
    productId: ["Local Variant ID", "anything"],
    quantity: ["Quantity*", "amount"],
    price: ["Unit Price", "amount"],
    date: ["Date", "day"],
    notes: ["Notes", "anything"],
  }),
  Ledger: fields({
    id: ["Transaction ID", "anything"],
    party: ["Party (customer / supplier)*", "party"],
    partyId: ["Party ID*", "anything"],
    date: ["Date*", "day"],
    description: ["Description", "anything"],
    amount: ["Amount*", "amount"],
    type: ["Type (in/out)*", "direction"],
    balance: ["Balance", "balance"],
  }),
  "Cash Book": fields({
    id: ["Transaction ID", "anything"],
    date: ["Date*", "day"],
    description: ["Description", "anything"],
    amount: ["Amount*", "amount"],
    type: ["Type (in/out)", "direction"],
    accountHead: ["Account Head", "anything"],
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
  const fields = moduleFields(module, businessTypeId);
  const mapping = matchColumns(headers, fields, rows);
  if (module !== "Products" || isOwnList(mapping)) return mapping;
  const named = withAnyName(withNameAndStock(mapping, fields, { headers, rows }), columnFor(mapping, "name"));
  return withBarcodes(withMeantPrices(withoutFalseGroups(named, rows), fields, { headers, rows }), { headers, rows });
}

/** Whether the shop has written a list itself: no other one has its trade in each row. Its names say all, whatever its figures. */
const isOwnList = (mapping: ColumnMapping): boolean =>
  ["businessType", "name", "price", "cost"].every((field) => columnFor(mapping, field) !== undefined);

/** Dealers list phones by their models alone, and shops number their shoes and call that "Product". */
function withAnyName(mapping: ColumnMapping, numbered: string | undefined): ColumnMapping {
  const named = columnFor(mapping, "name") ?? columnFor(mapping, `${PRODUCT_ATTR}model`) ?? numbered;
  return named === undefined ? mapping : assignColumn(mapping, "name", named);
}

const everyField = () => [
  ...Object.values(MODULE_FIELDS).flat(),
  ...BUSINESS_TYPES.flatMap(({ id }) => productImportFields(id)),
];
let known: readonly ImportField[] | undefined;

/** Whether a column of any list can be called like this. */
export function isColumnName(text: string): boolean {
  known ??= everyField();
  return isWorded(text) || known.some((field) => isNameOf(field, text));
}
