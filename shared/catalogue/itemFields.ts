import { expiryText } from "../day/expiry";
import type { ProductHeader, Variant } from "../records/product";
import type { AgriDetails } from "../records/sale";
import { plainOption, SIZE_KEYS } from "./sizes";
import { isSameUnit } from "./typedQuantity";

type Attributes = Readonly<Record<string, string>>;

/** What is worked out from the attributes of a variant and its product. Empty values are absent. */
export interface ItemFields {
  /** Tells a variant from the others of its product: "500 Gram · Batch B7 · Exp 06/2025". */
  variantLabel: string;
  /** The same for all batches and single units of one item. */
  baseLabel: string;
  shade?: string;
  batch?: string;
  /** YYYY-MM-DD or YYYY-MM. */
  expiry?: string;
  serial?: string;
  warrantyMonths?: number;
  wholesalePrice?: number;
  udhaarPrice?: number;
  /** Units in a pack, above 1; none where the pack itself is the unit. */
  cartonQty?: number;
  /** The business type's word for a pack. */
  packName: string;
  formula?: string;
  /** The maker's code, shared by all batches. */
  gtin?: string;
  /** Sold on prescription only. */
  rx: boolean;
  agri?: AgriDetails;
}

/** What is only said of a pack, and can be said anew of the same one. */
const SAID_OF_PACK = [
  "wholesale_price",
  "udhaar_price",
  "warranty_months",
  "carton_qty",
  "mfg_date",
  "germination_pct",
];

/** Attributes that never stand in a variant's label. */
const NOT_LABELS: ReadonlySet<string> = new Set(["size", "color", ...SAID_OF_PACK]);

/** What names a batch: its number or, in trades without one, its expiry. */
export const OF_BATCH: readonly string[] = ["batch_no", "expiry_date"];

/** Attributes that tell batches and single units of the same item apart. */
const BATCH_KEYS: ReadonlySet<string> = new Set([...OF_BATCH, "serial_imei"]);

/** Attributes in which packs of the same item can differ. */
export const NOT_COMPARED: ReadonlySet<string> = new Set([...SAID_OF_PACK, ...OF_BATCH]);

/** Whether an attribute can be another one with each batch or single unit of an item. */
export const isOfBatch = (name: string): boolean => NOT_COMPARED.has(name) || BATCH_KEYS.has(name);

/** Whether two variants of a product, by their attributes, differ by their batch at most. */
export function isSamePack(a: Attributes | undefined, b: Attributes | undefined): boolean {
  // Rows of old backups may have null in their place.
  const names = new Set([...Object.keys(a ?? {}), ...Object.keys(b ?? {})]);
  return [...names].every((name) => {
    const [one, other] = [a?.[name] || "", b?.[name] || ""];
    return (
      NOT_COMPARED.has(name) ||
      one === other ||
      (SIZE_KEYS.includes(name) && plainOption(name, one) === plainOption(name, other))
    );
  });
}

/** How an attribute's value is written in a label. */
export function word(key: string, value: string, unit = ""): string {
  switch (key) {
    case "pack_size":
      return unit.trim() && /^\d+(\.\d+)?$/.test(value.trim()) ? `${value} ${unit}` : value;
    case "batch_no":
      return `Batch ${value}`;
    case "expiry_date":
      return expiryText(value) || value;
    case "serial_imei":
      return /^\d{15}$/.test(value) ? `IMEI ${value}` : `S/N ${value}`;
    default:
      return value;
  }
}

const trimmed = (value: unknown): string | undefined => String(value ?? "").trim() || undefined;

function numberAbove(limit: number, value: unknown): number | undefined {
  const number = Number(value);
  return number > limit ? number : undefined;
}

function agriDetails(attributes: Attributes, packSize = ""): AgriDetails | undefined {
  const kind = trimmed(attributes.product_kind);
  if (!kind) return undefined;
  return {
    kind,
    packSize: packSize.trim(),
    registrationNo: trimmed(attributes.registration_no),
    dose: trimmed(attributes.dose_per_acre),
    toxicity: trimmed(attributes.toxicity),
    crops: trimmed(attributes.target_crops),
    season: trimmed(attributes.season),
    variety: trimmed(attributes.variety),
    notifiedPrice: numberAbove(0, attributes.notified_price),
  };
}

/** Of goods that are kept by the strip, five strips are five. */
function unitsInPack(own: Attributes, shared: Attributes, packName: string): number | undefined {
  const count = numberAbove(1, own.carton_qty || shared.carton_qty);
  return count && isSameUnit(shared.unit ?? "", packName) ? undefined : count;
}

export function itemFields(
  header: Pick<ProductHeader, "attributes">,
  variant: Pick<Variant, "attributes">,
  packName: string,
): ItemFields {
  // Rows of old imports have no attributes until they are repaired.
  const shared: Attributes = header.attributes ?? {};
  const own: Attributes = variant.attributes ?? {};
  const label: string[] = [];
  const base: string[] = [];
  for (const [key, value] of Object.entries(own)) {
    if (!value || NOT_LABELS.has(key)) continue;
    const written = word(key, value, shared.unit);
    label.push(written);
    if (!BATCH_KEYS.has(key)) base.push(written);
  }
  return {
    variantLabel: label.join(" · "),
    baseLabel: base.join(" · "),
    shade: own.shade || undefined,
    batch: own.batch_no || undefined,
    expiry: own.expiry_date || undefined,
    serial: trimmed(own.serial_imei),
    warrantyMonths: numberAbove(0, own.warranty_months),
    wholesalePrice: numberAbove(0, own.wholesale_price),
    udhaarPrice: numberAbove(0, own.udhaar_price),
    cartonQty: unitsInPack(own, shared, packName),
    packName,
    formula: trimmed(shared.formula),
    gtin: trimmed(shared.gtin),
    rx: shared.rx_required === "Yes",
    agri: agriDetails(shared, own.pack_size),
  };
}
