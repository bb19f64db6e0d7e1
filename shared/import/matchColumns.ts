import type { SheetRow } from "../catalogue/import/productFields";
import type { CellKind } from "./cells";
import { isNumberText, isSheetError } from "./numberText";

/** A field that a spreadsheet's column can fill. */
export interface ImportField {
  key: string;
  label: string;
  required?: boolean;
  /** Without one it takes anything. */
  kind?: CellKind;
  /** Names that its column has in most lists: they come before all but its own. */
  usualNames?: string;
  /** Names that its column can have besides, where no surer one is found and its cells fit. */
  otherNames?: string;
}

/** The value of a column that is not read. */
export const SKIP = "__skip__";

/** For each column of a file, by its name, the key of the field that it fills, or `SKIP`. */
export type ColumnMapping = Readonly<Record<string, string>>;

/** Other names that people give a field's column. One with a star stands for all that begin like it. */
const LIKELY_NAMES: Readonly<Record<string, string>> = {
  name: "name productname itemname product item title description itemdescription customername suppliername partyname",
  sku: "barcode itembarcode productbarcode barcodes sku code itemcode productcode upc ean eancode ean13",
  price:
    "price rate mrp saleprice sellingprice retail retailprice retailrate unitprice regularprice maxretailprice maximumretailprice",
  stock: "stock qty quantity stockqty onhand instock",
  lowStockLimit: "lowstock lowstocklimit reorderlevel minstock",
  size: "packsize size pack unitsize weight",
  category: "category categories group productgroup",
  brand: "brand brands company manufacturer",
  pack_size: "packsize pack packing unitsize weight grammage wt packingsize packingpercarton",
  color: "color colour shade",
  batch_no: "batch batchno batchnumber batchnum batchcode batchlot bno lot lotno lotbatchno",
  expiry_date:
    "expiry expirydate expirydt expirymonth expirymmyy expdate expdt expmmyy expmy exp dateofexpiry expiration " +
    "expirationdate bestbefore usebefore validtill expires expireson",
  formula: "formula generic genericname salt composition activeingredient ingredient chemical technicalname",
  product_kind: "kind productkind producttype itemtype",
  formulation: "formulation form",
  registration_no: "registration registrationno regno regnumber registrationnumber",
  toxicity: "toxicity toxicityband toxicityclass colourband colorband",
  target_crops: "crop crops targetcrops pests croppests use",
  dose_per_acre: "dose doseperacre peracre dosage",
  variety: "variety seedvariety",
  season: "season",
  notified_price: "notifiedprice notifiedrate maxprice governmentprice controlprice",
  mfg_date: "mfg mfgdate manufacturingdate manufactured productiondate",
  germination_pct: "germination germinationpct germinationpercent",
  gtin: "gtin boxbarcode boxcode",
  carton_qty:
    "cartonqty ctnqty unitspercarton piecespercarton packingpercarton perctn pcspercarton pcsperctn pcsctn unitsperpack unitsperstrip",
  wholesale_price: "wholesale wholesaleprice",
  udhaar_price: "udhaar udhaarprice udhaarrate udhar udharprice udharrate creditprice creditrate",
  spec: "spec specs specification storage ram ramrom ramstorage memory capacity",
  // Dealers list two numbers of each phone.
  serial_imei: "serial serialno serialnumber imei imeino imeinumber imei1 imeino1 imeinumber1 imeis imeisn imeiserial",
  warranty_months: "warranty warrantymonths",
  model: "model modelno modelnumber",
  shade: "shade color colour",
  variant: "variant type flavour flavor",
  unit: "uom unitofmeasure",
  rx_required: "rx rxrequired prescription prescriptionrequired",
  phone: "phone mobile cell contact phoneno mobileno telephone",
  address: "address location",
  email: "email emailaddress",
  balance: "openingbalance currentbalance balancedue",
};

/** A column's name without what people write differently each time: "M.R.P. (Rs.)" is "mrp". */
export const plainName = (name: string): string =>
  name
    .toLowerCase()
    .replace(/\b(?:rs|pkr)\b/g, "")
    .replace(/[^a-z0-9]/g, "");

type Fits = (field: ImportField, column: string) => boolean;

/**
 * Finds a field for each column of a file: first by its exact key or label, then by the names that people use. Each
 * field is filled by one column at most, the one furthest left. With the rows, what stands in a column counts too.
 */
export function matchColumns(
  columns: readonly string[],
  fields: readonly ImportField[],
  rows: readonly SheetRow[] = [],
): ColumnMapping {
  // Without a prototype: a column can be called "constructor".
  const mapping: Record<string, string> = Object.create(null);
  const free = new Set(fields);
  const match = (fits: Fits) => {
    for (const column of columns) {
      const field = mapping[column] === undefined && [...free].find((each) => fits(each, column));
      if (!field) continue;
      mapping[column] = field.key;
      free.delete(field);
    }
  };
  match(isOwnName);
  match(isUsualName);
  match(isLikely);
  if (rows.length > 0) {
    const weak = new Map(fields.flatMap((field) => weakColumn(field, mapping, rows)));
    for (const [column, field] of weak) {
      delete mapping[column];
      free.add(field);
    }
    const named: Fits = (field, column) => (isLikely(field, column) || isOtherName(field, column)) && !weak.has(column);
    match((field, column) => !isOpening(column) && named(field, column) && holds(field, column, rows));
    match((field, column) => weak.get(column) === field);
    match((field, column) => isOtherName(field, column) && holds(field, column, rows));
  }
  for (const column of columns) mapping[column] ??= SKIP;
  return mapping;
}

/** Whether a field's column can go by this name. */
export const isNameOf: Fits = (field, column) =>
  [isOwnName, isUsualName, isLikely, isOtherName].some((fits) => fits(field, column));

export const isOwnName: Fits = ({ key, label }, column) => [key, label].map(plainName).includes(plainName(column));

const isUsualName: Fits = ({ usualNames = "" }, column) => isAmong(usualNames, plainName(column));

const isLikely: Fits = ({ key }, column) =>
  isAmong(LIKELY_NAMES[key] ?? LIKELY_NAMES[key.replace(/^p?attr:/, "")] ?? "", plainName(column));

const isOtherName: Fits = ({ otherNames = "" }, column) => isAmong(otherNames, plainName(column));

const isAmong = (names: string, column: string): boolean =>
  names
    .split(" ")
    .some((name) => (name.endsWith("*") ? column.startsWith(name.slice(0, -1)) : column !== "" && name === column));

/** What there was on some first day: any later figure says more. */
export const isOpening = (column: string): boolean => plainName(column).startsWith("opening");

/** The column of a field that gives way to a better one: an opening figure, or clock times where a date belongs. */
function weakColumn(field: ImportField, mapping: ColumnMapping, rows: readonly SheetRow[]): [string, ImportField][] {
  const column = columnFor(mapping, field.key);
  if (column === undefined) return [];
  const isWeak = isOpening(column) || (field.kind === "time" && !holds(field, column, rows));
  return isWeak ? [[column, field]] : [];
}

/** Whether most filled cells of a column are of the field's kind, rightly written or not. */
export function holds({ kind }: ImportField, column: string, rows: readonly SheetRow[]): boolean {
  const filled = rows.map((row) => row[column]?.trim() ?? "").filter((text) => text && !isSheetError(text));
  return filled.filter(LOOKS[kind ?? "text"]).length > filled.length / 2;
}

const isDateLike = (text: string) =>
  /^(?:\d{1,4}[-/. ](?:\d{1,2}|[a-z]{3,9})[-/., ]+\d{2,4}|[a-z]{3,9} \d{1,2}[, ]+\d{2,4})\b/i.test(text);

const isWords = (text: string) => !isNumberText(text) && !isDateLike(text);

const LOOKS = {
  text: isWords,
  strength: isWords,
  batch: isWords,
  party: isWords,
  direction: isWords,
  code: (text) => /\d/.test(text),
  phone: (text) => /^[+(]?\d[\d ()+,./-]*(?:E\+\d+)?$/i.test(text) && !isDateLike(text),
  amount: isNumberText,
  discount: isNumberText,
  percent: isNumberText,
  balance: isNumberText,
  date: isDateLike,
  day: isDateLike,
  expiry: isDateLike,
  time: isDateLike,
} satisfies Record<CellKind, (text: string) => boolean>;

/** The column that fills a field. */
export function columnFor(mapping: ColumnMapping, field: string): string | undefined {
  return Object.keys(mapping).find((column) => mapping[column] === field);
}

/** The mapping after somebody has chosen a column for a field, or `SKIP` for none. */
export function assignColumn(mapping: ColumnMapping, field: string, chosen: string): ColumnMapping {
  return Object.fromEntries(
    Object.entries(mapping).map(([column, key]) => {
      if (column === chosen) return [column, field];
      return [column, key === field ? SKIP : key];
    }),
  );
}
