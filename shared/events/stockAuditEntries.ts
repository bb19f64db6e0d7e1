import { dukaanOf, godownOf } from "../catalogue/godown";
import { roundQty } from "../money/quantities";
import type { Variant } from "../records/product";
import type { AuditEntry, StockAuditSession } from "../records/stock";

/** What an audit counts. Older audits have none: they count the total stock. */
export type AuditScope = StockAuditSession["scope"];
export type Place = "shop" | "godown";

/** The places that are counted apart, the shop first. */
export function placesOf(scope: AuditScope): readonly Place[] {
  if (!scope) return [];
  return scope === "both" ? ["shop", "godown"] : [scope];
}

/** What a count needs to know of a variant: its stock as it is now. */
export type Stocked = Pick<Variant, "id" | "stock" | "godownStock">;

const FIELDS = {
  shop: { count: "shopCount", base: "baseShop" },
  godown: { count: "godownCounted", base: "baseGodown" },
} as const;

export const newEntry = ({ id, stock }: Stocked): AuditEntry => ({
  productId: id,
  systemStock: stock,
  physicalCount: null,
});

/** What is recorded at a place now. */
export const systemAt = (variant: Stocked, place: Place): number =>
  place === "godown" ? godownOf(variant) : dukaanOf(variant);

/** What was counted at a place. */
export const countAt = (entry: AuditEntry, place: Place): number | null => entry[FIELDS[place].count] ?? null;

/** What was recorded at a place when it was counted. */
export const baseAt = (entry: AuditEntry, place: Place): number | null => entry[FIELDS[place].base] ?? null;

/** The entry with the count of one place, or without it, and with what was recorded there when it began. */
function setPlaceCount(
  scope: AuditScope,
  entry: AuditEntry,
  variant: Stocked,
  place: Place,
  count: number | null,
  recorded: number | null,
): AuditEntry {
  const { count: countField, base } = FIELDS[place];
  return totals(scope, { ...entry, [countField]: count, [base]: recorded }, variant);
}

/** What a count is typed or scanned into. Audits without places have the total, and the part of it in the godown. */
export type CountField = Place | "total" | "godownPart";

export function countIn(entry: AuditEntry, field: CountField): number | null {
  if (field === "total") return entry.physicalCount;
  return field === "godownPart" ? (entry.godownCount ?? null) : countAt(entry, field);
}

/** Whether two entries hold the same counts, whatever was recorded at the time. */
export function hasSameCounts(scope: AuditScope, one: AuditEntry, other: AuditEntry): boolean {
  const fields: readonly CountField[] = scope ? placesOf(scope) : ["total", "godownPart"];
  return fields.every((field) => countIn(one, field) === countIn(other, field));
}

/** The entry with a new count. What is recorded now is what it is compared with. */
export function withCount(
  scope: AuditScope,
  entry: AuditEntry,
  variant: Stocked,
  field: CountField,
  count: number | null,
): AuditEntry {
  if (field === "total") return { ...entry, physicalCount: count, systemStock: variant.stock };
  if (field === "godownPart") return { ...entry, godownCount: count, systemStock: variant.stock };
  return setPlaceCount(scope, entry, variant, field, count, count === null ? null : systemAt(variant, field));
}

/**
 * The entry with so many more. What was sold since the count began can be among them or not, so that the count stays
 * compared with what was recorded then.
 */
export function withMore(
  scope: AuditScope,
  entry: AuditEntry,
  variant: Stocked,
  field: CountField,
  quantity: number,
): AuditEntry {
  const before = countIn(entry, field);
  const count = roundQty((before ?? 0) + quantity);
  if (before === null) return withCount(scope, entry, variant, field, count);
  if (field === "total") return { ...entry, physicalCount: count };
  if (field === "godownPart") return { ...entry, godownCount: count };
  return setPlaceCount(scope, entry, variant, field, count, baseAt(entry, field));
}

/**
 * Adds the places up. One that isn't counted enters both sums with what is recorded there now, so that only counted
 * places make a difference.
 */
export function totals(scope: AuditScope, entry: AuditEntry, variant: Stocked): AuditEntry {
  const isCounted = placesOf(scope).every((place) => countAt(entry, place) !== null);
  const base = (place: Place) =>
    (countAt(entry, place) === null ? null : baseAt(entry, place)) ?? systemAt(variant, place);
  const found = (place: Place) => countAt(entry, place) ?? base(place);
  return {
    ...entry,
    systemStock: roundQty(base("shop") + base("godown")),
    systemGodown: base("godown"),
    physicalCount: isCounted ? roundQty(found("shop") + found("godown")) : null,
    godownCount: isCounted ? found("godown") : null,
  };
}

export const isCounted = ({ physicalCount }: AuditEntry): boolean => physicalCount !== null;

/** Counted in one of two places. */
export const isPartlyCounted = (scope: AuditScope, entry: AuditEntry): boolean =>
  scope === "both" && (countAt(entry, "shop") === null) !== (countAt(entry, "godown") === null);

/** Counted less recorded; null while it isn't counted. */
export const getDiff = ({ physicalCount, systemStock }: AuditEntry): number | null =>
  physicalCount === null ? null : roundQty(physicalCount - systemStock);

export function placeDifference(entry: AuditEntry, place: Place): number | null {
  const count = countAt(entry, place);
  const base = baseAt(entry, place);
  return count === null || base === null ? null : roundQty(count - base);
}

export const signed = (difference: number): string => (difference > 0 ? `+${difference}` : String(difference));

export function diffLabel(difference: number | null): string {
  if (difference === null) return "Not Counted";
  if (difference === 0) return "Match";
  return difference < 0 ? `Shortage ${difference}` : `Overage ${signed(difference)}`;
}

/** The counted places where something was sold, bought or carried since. */
export const changedPlaces = (scope: AuditScope, entry: AuditEntry, variant: Stocked): readonly Place[] =>
  placesOf(scope).filter(
    (place) => countAt(entry, place) !== null && baseAt(entry, place) !== systemAt(variant, place),
  );

/** Says of the counts that they hold for what is recorded now. */
export function keepCounts(scope: AuditScope, entry: AuditEntry, variant: Stocked): AuditEntry {
  const bases = changedPlaces(scope, entry, variant).map((place) => [FIELDS[place].base, systemAt(variant, place)]);
  return totals(scope, { ...entry, ...Object.fromEntries(bases) }, variant);
}
