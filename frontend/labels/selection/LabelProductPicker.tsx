/*
 * Finds goods and moves them into the selection. Typing narrows the list, while Enter and the
 * scanner go through takeCode, which compares the code with all products and not just with the
 * filtered ones. A code that belongs to one variant adds it and empties the search; several
 * matches, or none, leave the choice to the list. Filters, pages and open rows belong to the
 * picker and the chosen goods to the selection, so only the visibility of the filter panel is kept
 * here.
 */
import { SlidersHorizontal } from "lucide-react";
import { type KeyboardEvent, useEffect, useRef, useState } from "react";
import { type CatalogueItem, codeMeaning, scanItsNumber } from "../../catalogue";
import { showToast } from "../../core/showToast";
import {
  Badge,
  Button,
  Card,
  ClearFilterButton,
  PaginationBar,
  SCAN_FIELD,
  SearchField,
  SelectField,
  TextField,
  useScannedCodes,
} from "../../kit";
import { choicesIn, moveAmongChoices } from "../moveAmongChoices";
import { LabelArticle } from "./LabelArticle";
import { exactLabelMatches } from "./labelGroups";
import { oneOfEach } from "./labelSelection";
import type { LabelPicker } from "./useLabelPicker";
import type { LabelSelection } from "./useLabelSelection";

interface Props {
  picker: LabelPicker;
  selection: LabelSelection;
}

/** Finds goods by scanner, search and filters, and adds them to those that get labels. */
export function LabelProductPicker({ picker, selection }: Props) {
  const { filters, filterCount, choose, groups, page, pageItems } = picker;
  const [showsFilters, setShowsFilters] = useState(false);
  const list = useRef<HTMLDivElement>(null);
  // Includes the variants of articles that are closed: a page with one article of three variants
  // and one of a single variant gives four goods to "Add this page". On an empty page every() is
  // true, which disables that button.
  const onPage = pageItems.flatMap(({ variants }) => variants);
  const isFiltered = filters.query !== "" || filterCount > 0;

  // biome-ignore lint/correctness/useExhaustiveDependencies: another page, and other goods, begin at the top
  useEffect(() => {
    // The element stays the same when its rows are replaced, so it would otherwise keep the old
    // scroll position.
    if (list.current) list.current.scrollTop = 0;
  }, [page, filters]);

  // The search is emptied after adding, so the next code doesn't run into the last one. The other
  // filters are not named here.
  const addFound = (found: readonly CatalogueItem[]) => {
    selection.add(oneOfEach(found));
    choose({ query: "" });
  };
  /**
   * Answers the goods with this code, which are added when it is theirs alone, whatever the filters say. Nothing where the
   * box of a phone was scanned: the one that has its barcode can be sold, and have cost less.
   */
  const takeCode = (code: string) => {
    // Takes the first unit that is still in stock. Its name goes into the search and a notice asks
    // for its own number; with no such unit the code goes on to the exact comparison below.
    const unit = codeMeaning(picker.products, code, "count")?.units?.find(({ stock }) => stock > 0);
    if (unit) {
      choose({ query: unit.name });
      showToast.info(scanItsNumber(unit.name));
      return undefined;
    }
    // The answer has three meanings for the callers: undefined is already dealt with, one item is
    // already added, and an empty or longer list still needs a step from them.
    const found = exactLabelMatches(picker.products, code);
    if (found.length === 1) addFound(found);
    if (found.length > 1) showToast.info("This barcode matches several variants. Choose the required variant.");
    return found;
  };
  const enter = (text: string) => {
    const found = takeCode(text);
    // Both cases are finished by takeCode; going on would add the goods again or take the focus
    // out of the search.
    if (!found || found.length === 1) return;
    const [only] = groups;
    // The text is no known code, so it may be part of a name. If the filters leave one article
    // with one variant, Enter adds it: "coat" with a single coat left is enough. Otherwise the
    // focus goes to the first row, for a choice by arrow keys and Enter.
    if (found.length === 0 && groups.length === 1 && only?.variants.length === 1) return addFound(only.variants);
    choicesIn(list.current)[0]?.focus();
  };
  useScannedCodes(
    (code) => {
      // A scan needn't have gone through the search field, so a code that settled nothing is put
      // there and the list shows what it finds. After undefined the search already holds the name
      // of the unit, which the code must not replace.
      const found = takeCode(code);
      if (found && found.length !== 1) choose({ query: code });
    },
    (text) => exactLabelMatches(picker.products, text).length > 0,
  );

  const pressInSearch = (event: KeyboardEvent<HTMLInputElement>) => {
    // While an input method is composing, Enter and Escape belong to the composition and must
    // neither add goods nor empty the search.
    if (event.nativeEvent.isComposing) return;
    // Enter passes the text of the field itself. Keys other than Enter and Escape go to
    // moveAmongChoices, which acts on the up and down arrows alone and leaves ordinary typing to
    // the field.
    if (event.key === "Enter") enter(event.currentTarget.value);
    else if (event.key === "Escape") choose({ query: "" });
    else moveAmongChoices(event, list.current);
  };
  return (
    <Card
      title="Find products"
      className="flex min-h-0 flex-col"
      actions={
        <>
          <Button
            size="sm"
            disabled={onPage.every(selection.isChosen)}
            onClick={() => selection.add(oneOfEach(onPage))}
          >
            Add this page
          </Button>
          <Button
            size="sm"
            icon={SlidersHorizontal}
            aria-expanded={showsFilters}
            aria-label={filterCount > 0 ? `Filters (${filterCount} active)` : "Filters"}
            className={filterCount > 0 ? "border-focus!" : undefined}
            onClick={() => setShowsFilters(!showsFilters)}
          >
            Filters
            {filterCount > 0 && <Badge tone="accent">{filterCount}</Badge>}
          </Button>
        </>
      }
    >
      <search className="grid gap-2">
        <div className="flex gap-2">
          <SearchField
            {...SCAN_FIELD}
            autoFocus
            label="Search name / barcode"
            shortcut="F1"
            data-shortcut-action="labels.search"
            value={filters.query}
            onChange={(query) => choose({ query })}
            onKeyDown={pressInSearch}
          />
          <div className="w-36">
            <SelectField
              label="Category"
              hideLabel
              title={filters.category || "All Categories"}
              value={filters.category}
              onChange={(category) => choose({ category })}
            >
              <option value="">All Categories</option>
              {picker.categories.map((category) => (
                <option key={category}>{category}</option>
              ))}
            </SelectField>
          </div>
          <ClearFilterButton active={isFiltered} onClick={picker.clearFilters} />
        </div>
        {showsFilters && <LabelFilterPanel picker={picker} />}
      </search>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the arrow keys lead from choice to choice */}
      <div
        ref={list}
        onKeyDown={(event) => moveAmongChoices(event, list.current)}
        className="-mx-3.5 mt-2.5 min-h-0 flex-1 overflow-y-auto border-b border-line max-lg:max-h-96"
      >
        {groups.length === 0 && (
          <p className="px-6 py-10 text-center text-muted">No matching products. Try another name or barcode.</p>
        )}
        {pageItems.map((group) => (
          <LabelArticle
            key={group.id}
            group={group}
            selection={selection}
            isOpen={picker.isOpen(group.id)}
            onToggle={() => picker.toggle(group.id)}
          />
        ))}
      </div>
      <div className="pt-2.5">
        <PaginationBar pages={picker} itemLabel="articles" />
      </div>
    </Card>
  );
}

const PRICE_HINT =
  "250: exact price. 200-500: inclusive range. >500 or <1000: above/below. >=500 and <=1000 also work.";

/** Narrows the goods by what the shop's trade tells them apart by, and by their price. */
function LabelFilterPanel({ picker: { fields, filters, choose } }: { picker: LabelPicker }) {
  // An attribute without a filter may have no key yet, so its box falls back to an empty text. The
  // price goes on just as typed; nothing here checks it against the forms in the hint.
  const { attributes, price } = filters;
  return (
    <div className="grid grid-cols-[repeat(auto-fill,minmax(9.5rem,1fr))] gap-2 rounded-lg bg-soft p-2.5">
      {fields.map(({ key, label }) => (
        <TextField
          key={key}
          label={label}
          value={attributes[key] ?? ""}
          onChange={(text) => choose({ attributes: { ...attributes, [key]: text } })}
        />
      ))}
      <TextField
        label="Price"
        placeholder="250 / 200-500"
        title={PRICE_HINT}
        value={price}
        onChange={(text) => choose({ price: text })}
      />
    </div>
  );
}
