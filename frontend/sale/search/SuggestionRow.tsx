/*
 * Draws one found product as an option button: picture, name and details on the left, price,
 * discount note and stock on the right. The stock sum decides whether a count or the reason for
 * selling none is shown, and a row without stock still reports a press. The row keeps no state and
 * tells its parent through the two callbacks.
 */
import { grouped } from "../../../shared/money/grouped";
import { ProductImage } from "../../catalogue";
import { rupees } from "../../core/text/rupees";
import { classes } from "../../kit";
import { DiscountNote } from "../cartView/DiscountNote";
import { optionLabel, optionSummary } from "./optionLabels";
import { groupStock, hasColor, type ProductGroup, retailPrice, whyNoneIsSold } from "./productGroups";

interface Props {
  id: string;
  group: ProductGroup;
  isHighlighted: boolean;
  onHighlight(): void;
  onPick(): void;
}

/** One product that the search has found. */
export function SuggestionRow({ id, group, isHighlighted, onHighlight, onPick }: Props) {
  const { first } = group;
  // Packs that can't be sold count as none, so 0 can also mean expired or unpriced goods that
  // still stand on the shelf.
  const stock = groupStock(group);
  return (
    <button
      type="button"
      id={id}
      role="option"
      aria-selected={isHighlighted}
      tabIndex={-1}
      // Pressed all the same, it says why.
      aria-disabled={stock === 0}
      onMouseMove={onHighlight}
      onMouseDown={(event) => {
        // The cursor stays in the search box.
        event.preventDefault();
        onPick();
      }}
      className={classes("suggestion", isHighlighted && "suggestion-current")}
    >
      <ProductImage src={first.image} alt="" loading="lazy" className="size-9 flex-none rounded-md object-cover" />
      <span className="min-w-0 flex-1">
        <span className="block truncate font-strong">{first.name}</span>
        <span className="block truncate text-sm text-muted">{detailsOf(group)}</span>
      </span>
      <span className="flex-none text-right">
        <span className="block font-strong">{rupees(retailPrice(first))}</span>
        <DiscountNote price={first.price} discount={first.discount} />
        <span className={classes("block text-sm", stock === 0 ? "text-bad" : "text-muted")}>
          {stock === 0 ? whyNoneIsSold(group).label : `${grouped(stock)} in stock`}
        </span>
      </span>
    </button>
  );
}

function detailsOf(group: ProductGroup): string {
  const { sku, size, variantLabel, loose, unit, color } = group.first;
  if (group.variants.length > 1) return `${optionSummary(group)} · pick one`;
  // Empty parts drop out before the join, so no separator is left over. The label is asked for
  // only with a size or variant label, since it falls back to the sku, which would then stand here
  // twice.
  return [
    sku,
    (size || variantLabel) && optionLabel(group.first),
    loose && unit && `per ${unit}`,
    hasColor(group.first) && color.name,
  ]
    .filter(Boolean)
    .join(" · ");
}
