/*
 * Shows label designs as a searchable listbox of thumbnails and reports a clicked one through
 * onChoose. The search text and the group live here as state, while the chosen id belongs to the
 * parent and comes back as a prop. Each render filters the designs again with foundLabels, then
 * works out the one design that the Tab key can reach. From there moveFocus reads the drawn
 * buttons and moves the focus, which changes neither the state nor the choice.
 */
import { Check } from "lucide-react";
import { type KeyboardEvent, useLayoutEffect, useRef, useState } from "react";
import type { LabelTemplate } from "../../../shared/records/label";
import { Card, ClearFilterButton, SearchField, SelectField } from "../../kit";
import {
  businessText,
  LABEL_BUSINESS_NAMES,
  type LabelProduct,
  READY_MADE_LABELS,
  shortName,
  sizeText,
  TemplateThumbnail,
} from "../../labels";
import { foundLabels, type LabelGroup } from "./foundLabels";

/**
 * The gallery counts "My templates" as the length of designs less that of READY_MADE_LABELS, so
 * designs has to hold the ready-made ones together with the shop's own. With 20 ready-made and 23
 * in all, the option reads 3.
 */
interface Props {
  designs: readonly LabelTemplate[];
  chosenId: string;
  onChoose(id: string): void;
  product: LabelProduct;
}

/** All designs as pictures, to search and to choose from. */
export function LabelDesignGallery({ designs, chosenId, onChoose, product }: Props) {
  // Neither filter touches chosenId, so a chosen design can be filtered out of sight and still be
  // the chosen one.
  const [search, setSearch] = useState("");
  const [group, setGroup] = useState<LabelGroup>("all");
  const found = foundLabels(designs, group, search);
  // The Tab key leads to one design, the arrow keys to the others.
  const reached = found.some(({ id }) => id === chosenId) ? chosenId : found[0]?.id;

  const list = useRef<HTMLDivElement>(null);
  // The design in use is the first that somebody looks for.
  useLayoutEffect(() => {
    // Finds nothing when chosenId is not among the drawn designs, and the list then stays at its
    // top. The empty dependency list makes this run once on mounting, so a later click does not
    // make the list jump.
    const chosen = list.current?.querySelector("[aria-selected=true]");
    if (!list.current || !chosen) return;
    // Moves the list alone and not the page, by the distance between the two tops. With the chosen
    // design at 520 and the list at 200, it scrolls 316 further, which leaves a gap of 4 above the
    // design.
    list.current.scrollTop += chosen.getBoundingClientRect().top - list.current.getBoundingClientRect().top - 4;
  }, []);

  return (
    <Card title="Choose your label" subtitle="Click a design to see it on the right.">
      <search className="mb-2.5 flex flex-wrap gap-2">
        <SearchField
          className="min-w-28!"
          label="Search labels"
          placeholder="Search label name or size..."
          value={search}
          onChange={setSearch}
        />
        <SelectField<LabelGroup> label="Label category" hideLabel value={group} onChange={setGroup}>
          <option value="all">{`All labels (${designs.length})`}</option>
          <option value="mine">{`My templates (${designs.length - READY_MADE_LABELS.length})`}</option>
          {Object.entries(LABEL_BUSINESS_NAMES).map(([business, name]) => (
            <option key={business} value={business}>
              {name}
            </option>
          ))}
        </SelectField>
        <ClearFilterButton
          active={search !== "" || group !== "all"}
          onClick={() => {
            // Search and group are cleared together, since either one alone keeps the button
            // active and the list narrowed.
            setSearch("");
            setGroup("all");
          }}
        />
      </search>
      {found.length === 0 ? (
        <p className="py-8 text-center text-muted">No label matches your search or category.</p>
      ) : (
        <div
          ref={list}
          role="listbox"
          data-in-page
          aria-label="Label designs"
          onKeyDown={moveFocus}
          className="-m-1 grid max-h-104 grid-cols-[repeat(auto-fill,minmax(9.5rem,1fr))] gap-2.5 overflow-y-auto p-1"
        >
          {found.map((design) => (
            <DesignChoice
              key={design.id}
              design={design}
              product={product}
              isChosen={design.id === chosenId}
              isReached={design.id === reached}
              onChoose={() => onChoose(design.id)}
            />
          ))}
        </div>
      )}
    </Card>
  );
}

/** The arrows go to the design on that side. */
function moveFocus(event: KeyboardEvent<HTMLElement>): void {
  // The options come in document order, which is the order of the designs found, so a place in
  // this array can be counted from.
  const choices = [...event.currentTarget.querySelectorAll<HTMLElement>("[role=option]")];
  // The number of columns depends on the width of the card, so it is measured: the options at the
  // same height as the first one make up a full row.
  const inRow = choices.filter(({ offsetTop }) => offsetTop === choices[0]?.offsetTop).length;
  // One row up or down is as many places as there are columns. With 3 columns, ArrowDown goes from
  // place 4 to place 7 and ArrowUp to place 1.
  const steps: Partial<Record<string, number>> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -inRow, ArrowDown: inRow };
  const step = steps[event.key];
  // Leaves before preventDefault, so Tab, Enter and the space bar keep what the browser does with
  // them.
  if (!step) return;
  // Without this the arrow would also scroll the list.
  event.preventDefault();
  // A step past either end reads a place that does not exist, and the focus stays where it is
  // instead of going round.
  choices[choices.indexOf(document.activeElement as HTMLElement) + step]?.focus();
}

/**
 * isChosen marks the design in use, isReached the one with tabIndex 0. They differ when the filter
 * hides the chosen design: the first one found is then reached, but not chosen.
 */
interface ChoiceProps {
  design: LabelTemplate;
  product: LabelProduct;
  isChosen: boolean;
  isReached: boolean;
  onChoose(): void;
}

const HIGH = 96;
const WIDEST = 150;

/**
 * aria-selected carries the highlight styles and is also what the gallery looks for when it
 * scrolls to the chosen design, so it must stay on this button.
 */
function DesignChoice({ design, product, isChosen, isReached, onChoose }: ChoiceProps) {
  // Fits the design to HIGH by its proportions and then caps the width. A 50 × 30 design would be
  // 160 wide and gets 150, a square one gets 96.
  const width = Math.round(Math.min(WIDEST, (HIGH * design.canvasW) / design.canvasH));
  return (
    <button
      type="button"
      role="option"
      aria-selected={isChosen}
      tabIndex={isReached ? 0 : -1}
      onClick={onChoose}
      className="card relative flex flex-col overflow-hidden text-center hover:border-focus aria-selected:border-focus aria-selected:ring-2 aria-selected:ring-focus"
    >
      <span aria-hidden className="grid h-27 flex-none place-items-center bg-soft">
        <TemplateThumbnail tmpl={design} targetW={width} product={product} />
      </span>
      {isChosen && (
        <span className="absolute top-1 right-1 rounded-full bg-primary p-0.5 text-white">
          <Check size={14} strokeWidth={3} aria-hidden />
          <span className="sr-only">Selected</span>
        </span>
      )}
      <span className="p-2">
        <span className="block font-strong">{sizeText(design)}</span>
        <span className="block wrap-anywhere">{shortName(design)}</span>
        <span className="block text-sm text-muted">{businessText(design)}</span>
      </span>
    </button>
  );
}
