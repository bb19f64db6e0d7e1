/*
 * Draws one entry of the product list: a row that opens to show the matching variants, or just the
 * variant where there is a single one. It keeps no state of its own; whether it is open and what
 * is chosen come in as props, and presses only call back. The product and variant rows carry
 * data-choice, the mark by which the arrow keys find them, while the button that adds all variants
 * does not.
 */
import { Check, ChevronDown, ChevronRight } from "lucide-react";
import { type CatalogueItem, ProductImage } from "../../catalogue";
import { tightRupees } from "../../core/text/rupees";
import { Button, classes, TwoLines } from "../../kit";
import type { LabelGroup } from "./labelGroups";
import { oneOfEach } from "./labelSelection";
import type { LabelSelection } from "./useLabelSelection";
import { variantDetails } from "./variantDetails";

interface Props {
  group: LabelGroup;
  selection: LabelSelection;
  isOpen: boolean;
  /**
   * The caller has to answer this with a changed isOpen, as the row does not open by itself.
   */
  onToggle(): void;
}

/** A product to choose variants of; one with a single variant is that variant. */
export function LabelArticle({ group: { product, variants }, selection, isOpen, onToggle }: Props) {
  // A lone variant needs no row to open, so isOpen and onToggle play no part here and one press
  // chooses it.
  if (variants.length === 1) return <VariantChoice item={product} selection={selection} />;
  // Counts among the matching variants only: with three matching and one of them chosen, the row
  // says "3 matching variants | 1 added". The function is handed to filter without its object, so
  // isChosen must work without "this".
  const added = variants.filter(selection.isChosen).length;
  const Arrow = isOpen ? ChevronDown : ChevronRight;
  return (
    <>
      <button type="button" data-choice aria-expanded={isOpen} onClick={onToggle} className="label-choice">
        <Arrow size={16} className="flex-none text-muted" aria-hidden />
        <ProductImage src={product.image} loading="lazy" className="label-picture" />
        <span className="min-w-0 flex-1" title={product.name}>
          <TwoLines main={product.name} sub={`${variants.length} matching variants | ${added} added`} />
        </span>
        {added === variants.length && <Check size={16} className="flex-none text-good" aria-label="All added" />}
      </button>
      {isOpen && (
        <>
          <div className="label-choice label-choice-within">
            <Button size="sm" disabled={added === variants.length} onClick={() => selection.add(oneOfEach(variants))}>
              Add all matching variants
            </Button>
          </div>
          {variants.map((item) => (
            <VariantChoice key={item.id} item={item} selection={selection} isWithin />
          ))}
        </>
      )}
    </>
  );
}

interface ChoiceProps {
  item: CatalogueItem;
  selection: LabelSelection;
  /** It stands below its product. */
  isWithin?: boolean;
}

/**
 * One press adds, the next removes. The state is read once per drawing, so the tick, aria-checked,
 * the text and the action of the press agree: a variant with a stock of 4 shows "4 in stock" until
 * it is added, then "Added ✓".
 */
function VariantChoice({ item, selection, isWithin }: ChoiceProps) {
  const isChosen = selection.isChosen(item);
  return (
    // biome-ignore lint/a11y/useSemanticElements: the whole row is pressed, by Enter too
    <button
      type="button"
      role="checkbox"
      aria-checked={isChosen}
      data-choice
      onClick={() => (isChosen ? selection.remove([item]) : selection.add(oneOfEach([item])))}
      className={classes("label-choice", isWithin && "label-choice-within")}
    >
      <span className="label-tick">{isChosen && <Check size={12} strokeWidth={3} aria-hidden />}</span>
      <ProductImage src={item.image} loading="lazy" className="label-picture" />
      <span className="min-w-0 flex-1" title={item.name}>
        <TwoLines main={item.name} sub={variantDetails(item)} />
      </span>
      <span className="flex-none text-right">
        <span className="block font-semibold">{tightRupees(item.price)}</span>
        <span className={classes("block text-sm", isChosen ? "font-semibold text-good" : "text-muted")}>
          {isChosen ? "Added ✓" : `${item.stock} in stock`}
        </span>
      </span>
    </button>
  );
}
