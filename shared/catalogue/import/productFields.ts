import type { CellKind } from "../../import/cells";
import { type ColumnMapping, type ImportField, SKIP } from "../../import/matchColumns";
import { isPlainNumber, readNumber, withoutPercent } from "../../import/numberText";
import { type AttributeField, agriKindValue, getBusinessType, isFieldShown } from "../businessTypes";
import { SIZE_KEYS } from "../sizes";

/** Begins the keys of the fields that each variant has of its own. */
export const VARIANT_ATTR = "attr:";
/** Begins the keys of the fields that all variants of a product share. */
export const PRODUCT_ATTR = "pattr:";
export const UNIT = `${PRODUCT_ATTR}unit`;

/** A row of a spreadsheet by the names of its columns. */
export type SheetRow = Readonly<Record<string, string | undefined>>;
/** What a row says of a product, by the keys of `productImportFields`, trimmed. */
export type RowFields = Readonly<Record<string, string | undefined>>;

type Attributes = Record<string, string>;

/** What a spreadsheet can say of the products of a business type. */
export function productImportFields(businessTypeId: string | null | undefined): ImportField[] {
  const { variantAttributes, productAttributes } = getBusinessType(businessTypeId);
  const sizeKey = sizeAttributeKey(businessTypeId);
  return [
    { key: "name", label: "Name", required: true, kind: "text" },
    { key: "sku", label: "Barcode", kind: "code", usualNames: "barcodeno barcodenumber" },
    { key: "price", label: "Sale Price", kind: "amount" },
    { key: "discount", label: "Discount", kind: "discount" },
    { key: "stock", label: "Stock Qty", kind: "amount" },
    { key: "cost", label: "Cost Price", kind: "amount" },
    { key: "lowStockLimit", label: "Low Stock Limit", kind: "amount" },
    { key: "productGroup", label: "Product Group ID" },
    { key: "businessType", label: "Business Type" },
    { key: "status", label: "Status" },
    { key: UNIT, label: "Unit", kind: "text" },
    { key: `${PRODUCT_ATTR}loose`, label: "Sold Loose" },
    ...variantAttributes.map((field) => ({
      ...attributeField(VARIANT_ATTR, field),
      ...(field.key === sizeKey && { usualNames: "size*" }),
      ...(field.key === "shade" && { usualNames: "shade* colour* color*" }),
    })),
    ...productAttributes.map((field) => attributeField(PRODUCT_ATTR, field)),
    { key: "category", label: "Category", kind: "text" },
    { key: "brand", label: "Brand", kind: "text" },
    { key: "id", label: "External ID", kind: "text" },
  ];
}

function attributeField(prefix: string, field: AttributeField): ImportField {
  const { key, label, required } = field;
  const kind = attributeCells(field);
  return { key: prefix + key, label, ...(required && { required }), ...(kind && { kind }) };
}

function attributeCells({ key, kind }: AttributeField): CellKind | undefined {
  if (key === "serial_imei" || key === "gtin") return "code";
  if (key === "expiry_date") return "expiry";
  if (key === "germination_pct") return "percent";
  if (kind === "number") return "amount";
  // A maker may well number his batches by their days.
  if (key === "batch_no") return "batch";
  if (key === "formula") return "strength";
  // People have sizes of their own beside those that the form offers.
  return kind === "select" ? "text" : kind;
}

/** Reads the rows of a sheet with these columns. */
export function fieldReader(mapping: ColumnMapping): (row: SheetRow) => RowFields {
  const read = Object.entries(mapping).filter(([, key]) => key && key !== SKIP);
  return (row) => {
    const fields: Record<string, string> = {};
    for (const [column, key] of read) fields[key] = (row[column] ?? "").trim();
    return fields;
  };
}

export const fieldsOf = (row: SheetRow, mapping: ColumnMapping): RowFields => fieldReader(mapping)(row);

/** Whether a field says how large a thing is. */
export const isSizeField = (field: string): boolean => SIZE_KEYS.includes(field.replace(VARIANT_ATTR, ""));

export function sizeAttributeKey(businessTypeId: string | null | undefined): string | undefined {
  const { variantAttributes } = getBusinessType(businessTypeId);
  return SIZE_KEYS.find((key) => variantAttributes.some((field) => field.key === key));
}

/** The attributes that a row gives: those of its own variant and those of the whole product. */
export function attributesFromFields(
  fields: RowFields,
  businessTypeId: string | null | undefined,
): { variant: Attributes; product: Attributes } {
  const { variantAttributes, productAttributes } = getBusinessType(businessTypeId);
  const variant = givenAttributes(fields, VARIANT_ATTR, variantAttributes);
  const product = givenAttributes(fields, PRODUCT_ATTR, [LOOSE, ...productAttributes]);
  if (product.product_kind) product.product_kind = agriKindValue(product.product_kind);
  const sizeKey = fields.size && sizeAttributeKey(businessTypeId);
  if (sizeKey) variant[sizeKey] ??= fields.size ?? "";
  return { variant, product };
}

/** The fields that a row's product can't have, as the germination of a pesticide. */
export function hiddenFields(fields: RowFields, businessTypeId: string | null | undefined): ReadonlySet<string> {
  const { variantAttributes, productAttributes } = getBusinessType(businessTypeId);
  const product = { product_kind: agriKindValue(fields[`${PRODUCT_ATTR}product_kind`] ?? "") };
  const hidden = (prefix: string, attributes: readonly AttributeField[]) =>
    attributes.filter((field) => !isFieldShown(field, product)).map(({ key }) => prefix + key);
  return new Set([...hidden(VARIANT_ATTR, variantAttributes), ...hidden(PRODUCT_ATTR, productAttributes)]);
}

type Kind = Pick<AttributeField, "key" | "kind" | "options">;

const LOOSE: Kind = { key: "loose", kind: "select", options: ["Yes", "No"] };

/** In the order of the product form, whatever order the file has: labels and receipts name them in it. */
function givenAttributes(fields: RowFields, prefix: string, kinds: readonly Kind[]): Attributes {
  const given = Object.keys(fields).filter((field) => field.startsWith(prefix));
  const keys = new Set([...kinds.map(({ key }) => key), ...given.map((field) => field.slice(prefix.length))]);
  const attributes = [...keys].flatMap((key) => {
    const value = fields[prefix + key];
    const known = kinds.find((kind) => kind.key === key);
    return value ? [[key, known ? asStored(value, known) : value]] : [];
  });
  return Object.fromEntries(attributes);
}

const OTHER_WORDS: Readonly<Record<string, string>> = {
  y: "yes",
  true: "yes",
  1: "yes",
  n: "no",
  false: "no",
  0: "no",
};

/** People write "Y" for what needs a prescription, and "Rs. 1,250" for its price; the sale screen goes by "Yes" and 1250. */
function asStored(text: string, { kind, options = [] }: Kind): string {
  // 1600.50 stays as it is, or the shop's own list would change what it came from.
  if (kind === "number") return isPlainNumber(text) ? text : String(readNumber(withoutPercent(text)));
  const word = text.toLowerCase();
  const meant = isYesOrNo(options) ? (OTHER_WORDS[word] ?? word) : word;
  return options.find((option) => option.toLowerCase() === meant) ?? text;
}

export const isYesOrNo = (options: readonly string[] = []): boolean => options.includes("Yes");
