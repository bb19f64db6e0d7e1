/*
 * Turns a shop's stored arrangement of item fields into a complete list of receipt columns,
 * however incomplete the stored value is. Stored entries are read first and the defaults after
 * them, so the shop's order wins and absent fields follow in default order. Each entry that is
 * kept is rebuilt property by property against the default column of the same field.
 */
import type { ItemColumn, ItemField, ReceiptOptions } from "../../../shared/records/receipt";

/** The fields of a bought item by the headings they start with. */
export const ITEM_FIELD_LABELS: Readonly<Record<ItemField, string>> = {
  serial: "Sr.",
  product: "Product",
  barcode: "Barcode",
  price: "Price",
  quantity: "Qty",
  discount: "Disc.",
  total: "Total",
};

const ITEM_FIELDS = Object.keys(ITEM_FIELD_LABELS) as readonly ItemField[];

/** Of a hundred. */
const WIDTHS: Readonly<Record<ItemField, number>> = {
  serial: 5,
  product: 49,
  barcode: 16,
  price: 9,
  quantity: 7,
  discount: 5,
  total: 9,
};
const NARROWEST = 2;
const WIDEST = 70;
const LONGEST_LABEL = 40;
const FONT_SIZES = { smallest: 6, largest: 24 };

const PLACEMENTS: readonly unknown[] = ["column", "inline", "above", "below", "hidden"];
const ALIGNMENTS: readonly unknown[] = ["left", "center", "right"];

/** Every field in a column of its own. */
export function defaultItemColumns(): ItemColumn[] {
  return ITEM_FIELDS.map(defaultColumn);
}

function defaultColumn(key: ItemField): ItemColumn {
  return {
    key,
    label: ITEM_FIELD_LABELS[key],
    placement: "column",
    anchor: "product",
    width: WIDTHS[key],
    align: key === "serial" || key === "product" || key === "barcode" ? "left" : "right",
    fontSize: key === "barcode" ? 8 : undefined,
    bold: false,
  };
}

/** The shop's arrangement of the item fields: all seven of them, once each, whatever was stored. */
export function itemColumns({ itemColumns: stored }: Pick<ReceiptOptions, "itemColumns">): ItemColumn[] {
  const columns = new Map<ItemField, ItemColumn>();
  // The first entry of a key wins, so the defaults only fill gaps. With just total and price
  // stored, the result begins with those two and goes on with serial, product, barcode, quantity
  // and discount.
  for (const candidate of [...(Array.isArray(stored) ? stored : []), ...defaultItemColumns()]) {
    const key: unknown = candidate?.key;
    if (isField(key) && !columns.has(key)) columns.set(key, soundColumn(candidate, defaultColumn(key)));
  }
  return [...columns.values()];
}

const isField = (key: unknown): key is ItemField => ITEM_FIELDS.some((field) => field === key);

/**
 * NaN fails the comparisons and a numeric string fails the type test, so neither passes as a font
 * size.
 */
const within = (value: unknown, least: number, most: number): value is number =>
  typeof value === "number" && value >= least && value <= most;

function soundColumn(given: Partial<ItemColumn>, usual: ItemColumn): ItemColumn {
  const { key } = usual;
  // The product heads every item: nothing hides it or hangs it on another field.
  const isPlaced = key !== "product" && PLACEMENTS.includes(given.placement);
  const placement = isPlaced ? (given.placement as ItemColumn["placement"]) : "column";
  // Finite widths are clamped: 90 becomes 70 and 1 becomes 2. The least width of the field is
  // applied after that, so a serial stored with 1 ends at 5.
  const width = Number.isFinite(given.width) ? Math.min(WIDEST, Math.max(NARROWEST, Number(given.width))) : usual.width;
  return {
    key,
    label: typeof given.label === "string" ? given.label.slice(0, LONGEST_LABEL) : usual.label,
    placement,
    anchor: isField(given.anchor) ? given.anchor : "product",
    width: Math.max(width, leastWidth(key, placement)),
    align: ALIGNMENTS.includes(given.align) ? (given.align as ItemColumn["align"]) : usual.align,
    fontSize: within(given.fontSize, FONT_SIZES.smallest, FONT_SIZES.largest) ? given.fontSize : undefined,
    bold: given.bold === true,
  };
}

/**
 * A serial keeps its 5 wherever it is placed, while a barcode needs its 16 only in a column of its
 * own and may shrink to 2 elsewhere.
 */
function leastWidth(key: ItemField, placement: ItemColumn["placement"]): number {
  const needsRoom = key === "serial" || (key === "barcode" && placement === "column");
  return needsRoom ? WIDTHS[key] : NARROWEST;
}
