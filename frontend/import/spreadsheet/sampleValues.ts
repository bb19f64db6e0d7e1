/*
 * Supplies the two example cells that a sample spreadsheet shows under each column. A field key is
 * tried against the attributes that the business type declares, then against the values that
 * depend on the shop, then against a fixed table, and last falls back to a general pair. So a key
 * nobody has described still gets two filled cells.
 */
import {
  type AttributeField,
  type BusinessType,
  businessAttributeDefaults,
  optionName,
} from "../../../shared/catalogue/businessTypes";
import { PRODUCT_ATTR } from "../../../shared/catalogue/import/productFields";

type Pair = readonly [first: string, second: string];

const SAMPLES: Readonly<Record<string, Pair>> = {
  name: ["Sample Name", "Ayesha Khan"],
  sku: ["BC-1001", "BC-1002"],
  price: ["499", "899"],
  discount: ["10", "5"],
  stock: ["120", "75"],
  cost: ["420", "780"],
  lowStockLimit: ["10", "5"],
  category: ["Apparel", "Footwear"],
  brand: ["BrandX", "BrandY"],
  id: ["EXT-1001", "EXT-1002"],
  phone: ["03001234567", "03001234568"],
  address: ["Main Market, Lahore", "Gulshan, Karachi"],
  email: ["sample@example.com", "ayesha@example.com"],
  balance: ["2500", "5000"],
  total: ["1499", "2499"],
  subtotal: ["1299", "2199"],
  tax: ["200", "300"],
  time: ["2026-09-14 10:30", "2026-09-14 18:45"],
  paymentMethod: ["Cash", "Card"],
  supplierId: ["1", "2"],
  party: ["customer", "supplier"],
  partyId: ["1", "2"],
  date: ["2026-09-14", "2026-09-15"],
  notes: ["Initial stock", "Damaged return"],
  quantity: ["25", "12"],
  productId: ["1", "2"],
  description: ["Stock received", "Invoice adjustment"],
  amount: ["1500", "3200"],
  type: ["in", "out"],
  accountHead: ["Cash", "Inventory"],
};
const OTHER: Pair = ["Sample Value", "Sample Value 2"];

/** What the two rows of a sample file say of a field. */
export function sampleValuesForField(key: string, business: BusinessType): Pair {
  // "pattr:colour" gives "p" and "colour" and is sought among the product's attributes;
  // "attr:size" is sought among the variant's. A plain key such as "price" leaves the name
  // undefined, which matches no attribute.
  const [, isOfProduct, name] = /^(p?)attr:(.*)$/.exec(key) ?? [];
  const attributes = isOfProduct ? business.productAttributes : business.variantAttributes;
  const attribute = attributes.find((each) => each.key === name);
  return attribute ? attributeSamples(attribute) : (productSamples(key, business) ?? SAMPLES[key] ?? OTHER);
}

/** What a product's row can only say in the shop's own words. */
function productSamples(key: string, { id, variantAttributes }: BusinessType): Pair | undefined {
  switch (key) {
    case "businessType":
      return [id, id];
    case "status":
      return ["Active", "Active"];
    case `${PRODUCT_ATTR}unit`: {
      // With a single unit both rows repeat it, and with none both say "Pcs".
      const [first = "Pcs", second = first] = businessAttributeDefaults(id).units.map(optionName);
      return [first, second];
    }
    case `${PRODUCT_ATTR}loose`:
      return ["No", "No"];
    // Undefined lets the caller go on to the fixed table, with 120 and 75.
    case "stock":
      // A serial number names a single piece.
      return variantAttributes.some((each) => each.key === "serial_imei") ? ["1", "1"] : undefined;
  }
}

function attributeSamples({ kind, label, options = [], optionLabels = {} }: AttributeField): Pair {
  if (kind === "number") return ["1", "2"];
  if (kind === "date") return ["2027-12-31", "2028-06-30"];
  const [first, second = first] = options;
  // Only a select with options shows its choices; one without them, or a text labelled "Batch No",
  // gives "Batch No 1" and "Batch No 2".
  if (kind !== "select" || first === undefined || second === undefined) return [`${label} 1`, `${label} 2`];
  return [optionLabels[first] ?? first, optionLabels[second] ?? second];
}
