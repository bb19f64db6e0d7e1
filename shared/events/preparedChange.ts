import { clampGodown, godownOf } from "../catalogue/godown";
import { roundQty } from "../money/quantities";
import type { Variant } from "../records/product";
import { stableEditJson } from "../stableJson";
import type { ListChanges, StagedChange } from "./writes";

/** A variant as an import or an audit has found it, and as it is now. */
type Sold = readonly [found: Variant, now: Variant];

/** The variants that were sold since a change was prepared; nothing when more has happened to the list. */
export function soldSince(found: readonly Variant[], now: readonly Variant[]): readonly Sold[] | undefined {
  if (found === now) return [];
  if (found.length !== now.length) return undefined;
  const changed = now.flatMap((variant, place): Sold[] => {
    const before = found[place];
    return before && before !== variant ? [[before, variant]] : [];
  });
  return changed.every(([before, variant]) => butForStock(before) === butForStock(variant)) ? changed : undefined;
}

const butForStock = ({ stock: _, godownStock: _godown, updatedAt: _at, ...variant }: Variant) =>
  stableEditJson(variant);

/** What the change writes, with the stock as it is after those sales. Without `sold`, it was worked out just now. */
export function afterSales(
  changes: ListChanges,
  sold: readonly Sold[] | undefined,
  staged: StagedChange | undefined,
): { changes: ListChanges; staged?: StagedChange } {
  if (!sold) return { changes };
  const soldById = new Map(sold.map((each) => [each[0].id, each]));
  const late: Variant[] = [];
  const variants = changes.pos_variants?.upsert?.map((variant) => {
    const [found, now] = soldById.get(variant.id) ?? [];
    if (!found || !now) return variant;
    const stock = roundQty(now.stock + variant.stock - found.stock);
    const hasGodown = (variant.godownStock ?? now.godownStock) !== undefined;
    const godownStock = roundQty(godownOf(now) + godownOf(variant) - godownOf(found));
    const renewed = clampGodown({ ...variant, stock, ...(hasGodown && { godownStock }) });
    late.push(renewed);
    return renewed;
  });
  const all = late.length > 0 ? { ...changes, pos_variants: { upsert: variants } } : changes;
  if (!staged) return { changes: all };
  return { changes: late.length > 0 ? { pos_variants: { upsert: late } } : {}, staged: { ...staged, changes: all } };
}
