/** A field that a spreadsheet's column can fill. */
export interface ImportField {
  key: string;
  label: string;
  required?: boolean;
}

/** The value of a column that is not read. */
export const SKIP = "__skip__";

/** For each column of a file, by its name, the key of the field that it fills, or `SKIP`. */
export type ColumnMapping = Readonly<Record<string, string>>;

/** Other names that people give a field's column. One with a star stands for all that begin like it. */
const LIKELY_NAMES: Readonly<Record<string, string>> = {
  name: "name productname itemname product item title description itemdescription customername suppliername partyname",
  sku: "barcode sku code itemcode productcode upc ean",
  price: "price rate mrp saleprice* sellingprice* retail*",
  cost: "cost* purchaseprice* buyingprice* purchaserate*",
  stock: "stock qty quantity stockqty onhand instock",
  lowStockLimit: "lowstock lowstocklimit reorderlevel minstock",
  size: "packsize size pack unitsize weight",
  category: "category categories group productgroup",
  brand: "brand brands company manufacturer",
  pack_size: "packsize pack packing unitsize weight packingpercarton",
  color: "color colour shade",
  batch_no: "batch batchno batchnumber lot lotno",
  expiry_date: "expiry expirydate expdate exp bestbefore expireson",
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
    "cartonqty unitspercarton piecespercarton packingpercarton perctn pcspercarton unitsperpack unitsperstrip",
  wholesale_price: "wholesale wholesaleprice dealer dealerprice dealerrate",
  udhaar_price: "udhaar udhaarprice udhaarrate udhar udharprice udharrate creditprice creditrate",
  spec: "spec specs specification storage ram",
  serial_imei: "serial serialno serialnumber imei",
  warranty_months: "warranty warrantymonths",
  model: "model modelno modelnumber",
  shade: "shade color colour",
  variant: "variant type flavour flavor",
  rx_required: "rx rxrequired prescription prescriptionrequired",
  phone: "phone mobile cell contact phoneno mobileno telephone",
  address: "address location",
  email: "email emailaddress",
  balance: "openingbalance currentbalance balancedue",
};

const plain = (name: string) => name.toLowerCase().replace(/[^a-z0-9]/g, "");

/**
 * Finds a field for each column of a file: first by its exact key or label, then by the names that people use. Each
 * field is filled by one column at most, the one furthest left.
 */
export function matchColumns(columns: readonly string[], fields: readonly ImportField[]): ColumnMapping {
  const free = new Set(fields);
  // Without a prototype: a column can be called "constructor".
  const mapping: Record<string, string> = Object.create(null);
  const match = (fits: (field: ImportField, column: string) => boolean) => {
    for (const column of columns) {
      const field = mapping[column] === undefined && [...free].find((each) => fits(each, plain(column)));
      if (!field) continue;
      mapping[column] = field.key;
      free.delete(field);
    }
  };
  match(({ key, label }, column) => plain(key) === column || plain(label) === column);
  match(({ key }, column) => isLikely(key, column));
  for (const column of columns) mapping[column] ??= SKIP;
  return mapping;
}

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

function isLikely(key: string, column: string): boolean {
  const names = LIKELY_NAMES[key] ?? LIKELY_NAMES[key.replace(/^p?attr:/, "")] ?? "";
  return names
    .split(" ")
    .some((name) => (name.endsWith("*") ? column.startsWith(name.slice(0, -1)) : column !== "" && name === column));
}
