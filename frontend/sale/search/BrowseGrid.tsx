/*
 * Lists products as a grid of cards that four filters narrow: category, name or barcode, price and
 * size. What is typed goes into the sale draft at once, while a second copy of the filters follows
 * in a transition, and the list is worked out from that copy. The products that are found pass to
 * a memoised grid, which draws up to GRID_LIMIT cards. A press on a card hands its whole group to
 * the caller.
 */
import { ArrowLeft, PackageSearch, Plus } from "lucide-react";
import { memo, startTransition, useEffect, useMemo, useState } from "react";
import { flushSync } from "react-dom";
import { grouped } from "../../../shared/money/grouped";
import { type CatalogueItem, limitsOf, useCategoryNames } from "../../catalogue";
import { usePosShortcuts } from "../../core/settings/usePosShortcuts";
import { Button, EmptyState, OTHER_CODES, SearchField, SelectField, TextField } from "../../kit";
import { ProductCard } from "../cartView/ProductCard";
import { ProductCardOptions } from "../cartView/ProductCardOptions";
import { useSaleDraft } from "../draft/saleDraft";
import { ALL_CATEGORIES, browseProducts, GRID_LIMIT } from "./browseProducts";
import { optionSummary } from "./optionLabels";
import { groupStock, hasColor, type ProductGroup, whyNoneIsSold } from "./productGroups";

interface Props {
  products: readonly CatalogueItem[];
  /**
   * Gets the group and not one variant, so a choice between several sizes or colours is left to
   * the caller. It is also a prop of the memoised Cards: a new function on each render would draw
   * the grid again for every letter.
   */
  pick(group: ProductGroup): void;
  /** Back to the cart. */
  onClose(): void;
}

/** Finds an item without its name or code. */
export function BrowseGrid({ products, pick, onClose }: Props) {
  const categories = useCategoryNames();
  const keys = usePosShortcuts();
  const [category, setCategory] = useSaleDraft("filterCategory");
  const [name, setName] = useSaleDraft("filterName");
  const [price, setPrice] = useSaleDraft("filterPrice");
  const [size, setSize] = useSaleDraft("filterSize");
  // The memo is needed for more than speed. The effect below depends on this object and sets state
  // with it, so a fresh object on each render would make it run and render without end.
  const wanted = useMemo(() => ({ category, name, price, size }), [category, name, price, size]);
  // Starts equal to the fields, so the first drawing already respects filters that the draft
  // holds.
  const [filter, setFilter] = useState(wanted);
  // The fields show a new letter at once, while the cards keep the earlier filter until the
  // transition is through. A further letter can interrupt that slower work.
  useEffect(() => startTransition(() => setFilter(wanted)), [wanted]);
  // Keeps its identity while products and filter stay the same, which is what lets Cards skip a
  // render when only a field has changed.
  const groups = useMemo(() => browseProducts(products, filter), [products, filter]);

  return (
    <section aria-label="Browse products" className="card flex min-h-0 flex-1 flex-col">
      <header className="flex items-center gap-2.5 px-2.5 pt-2">
        <Button size="sm" icon={ArrowLeft} shortcut={keys.cartView} onClick={onClose}>
          Back to Cart
        </Button>
        <h2 className="font-strong">Browse Products</h2>
      </header>
      {/* Whoever goes on to the cards must find the ones that were asked for. */}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it only draws them in time */}
      <div
        className="grid gap-2 p-2.5"
        onKeyDown={(event) => event.key === "Tab" && flushSync(() => setFilter(wanted))}
      >
        <SelectField label="Category" hideLabel value={category} onChange={setCategory}>
          <option value={ALL_CATEGORIES}>All Categories</option>
          {categories.map((name) => (
            <option key={name}>{name}</option>
          ))}
        </SelectField>
        <div className="flex gap-2">
          <SearchField
            label="Search by name or barcode"
            {...OTHER_CODES}
            autoFocus
            data-selects-whole
            value={name}
            onChange={setName}
          />
          <div className="w-28">
            <TextField label="Price" hideLabel placeholder="Price" value={price} onChange={setPrice} />
          </div>
          <div className="w-24">
            <TextField label="Size" hideLabel placeholder="Size" value={size} onChange={setSize} />
          </div>
        </div>
      </div>
      <div className="min-h-0 flex-1 overflow-y-auto border-t border-line p-2.5">
        {groups.length === 0 ? (
          <EmptyState icon={PackageSearch} title="No products found" note="Try another name, price or category." />
        ) : (
          <Cards groups={groups} pick={pick} />
        )}
      </div>
    </section>
  );
}

interface CardsProps extends Pick<Props, "pick"> {
  groups: readonly ProductGroup[];
}

/** Drawn again only when other products are found, and not for every letter. */
const Cards = memo(function Cards({ groups, pick }: CardsProps) {
  // The cut is made here and not in the search, so the line below can still name the full count.
  // With exactly GRID_LIMIT groups all of them are shown and the line is left out.
  return (
    <>
      <div className="grid grid-cols-2 gap-2 lg:grid-cols-3 xl:grid-cols-4">
        {groups.slice(0, GRID_LIMIT).map((group) => (
          <BrowseCard key={group.key} group={group} pick={pick} />
        ))}
      </div>
      {groups.length > GRID_LIMIT && (
        <p className="pt-3 text-center text-muted">
          {`Showing the first ${GRID_LIMIT} of ${grouped(groups.length)} products — search or pick a category to narrow the list.`}
        </p>
      )}
    </>
  );
});

/**
 * Name, picture, SKU, price and discount come from the first variant; stock and the low stock
 * limit take in the whole group.
 */
function BrowseCard({ group, pick }: { group: ProductGroup } & Pick<Props, "pick">) {
  const { first, variants } = group;
  const stock = groupStock(group);
  // A group with a single variant has no options to sum up, and one without stock gets the reason
  // in whyOut instead.
  const summary = variants.length > 1 && stock > 0 ? optionSummary(group) : undefined;
  // Missing parts drop out before the join. A loose product labelled "Basmati" with the unit "Kg"
  // gives "Basmati · per Kg", one without a label gives "per Kg", and one with neither gives an
  // empty text.
  const description = [first.variantLabel, first.loose && first.unit && `per ${first.unit}`]
    .filter(Boolean)
    .join(" · ");
  return (
    <ProductCard
      name={first.name}
      image={first.image}
      sku={first.sku}
      stock={stock}
      whyOut={stock === 0 ? whyNoneIsSold(group).label : undefined}
      lowStockLimit={limitsOf(variants)}
      price={first.price}
      discount={first.discount}
      details={
        <ProductCardOptions
          summary={summary}
          size={first.size}
          color={hasColor(first) ? first.color : undefined}
          description={description}
        />
      }
      action={<Plus size={16} className="text-accent" aria-hidden />}
      onPick={() => pick(group)}
    />
  );
}
