/*
 * Offers the ready-made designs as a group of radio buttons with thumbnails, which a select
 * narrows to one trade. The category is local state, whereas the chosen design belongs to the
 * parent and comes back as shownId. Filtering can hide the design on show, so being checked and
 * being reachable by the Tab key are tracked apart. Arrow keys are handled on the group, by
 * moveAmongChoices.
 */
import { useEffect, useRef, useState } from "react";
import type { LabelTemplate } from "../../../shared/records/label";
import { SelectField } from "../../kit";
import { businessesOf, businessText, shortName, sizeText } from "../designs/designTexts";
import { LABEL_BUSINESS_NAMES, type LabelBusiness, READY_MADE_LABELS } from "../designs/readyMadeLabels";
import type { LabelProduct } from "../drawing/labelFields";
import { moveAmongChoices } from "../moveAmongChoices";
import { TemplateThumbnail } from "../preview/TemplateThumbnail";

interface Props {
  /** The design on show. */
  shownId: string;
  /**
   * Fills the thumbnails, so each design is seen with the same product.
   */
  sample: LabelProduct;
  onChoose(design: LabelTemplate): void;
}

/** The ready-made designs as pictures, narrowed by trade. */
export function ReadyMadeLabelList({ shownId, sample, onChoose }: Props) {
  const [category, setCategory] = useState<LabelBusiness | "all">("all");
  // A design may belong to several trades and then turns up under each of them.
  const found = READY_MADE_LABELS.filter((design) => category === "all" || businessesOf(design).includes(category));
  // The Tab key leads to one design, the arrow keys to the others.
  const reached = found.some(({ id }) => id === shownId) ? shownId : found[0]?.id;
  const list = useRef<HTMLDivElement>(null);
  // Runs once after mounting, so a later choice doesn't make the list jump. "nearest" scrolls no
  // further than needed, and if no design is checked nothing happens.
  useEffect(() => {
    list.current?.querySelector("[aria-checked=true]")?.scrollIntoView({ block: "nearest" });
  }, []);
  return (
    <section aria-label="Ready-made designs" className="grid gap-2">
      <h3 className="font-semibold">Ready-made designs</h3>
      <SelectField<LabelBusiness | "all"> label="Design category" hideLabel value={category} onChange={setCategory}>
        <option value="all">{`All categories (${READY_MADE_LABELS.length})`}</option>
        {Object.entries(LABEL_BUSINESS_NAMES).map(([business, name]) => (
          <option key={business} value={business}>
            {name}
          </option>
        ))}
      </SelectField>
      {found.length === 0 && <p className="py-4 text-center text-muted">No design in this category.</p>}
      <div
        ref={list}
        role="radiogroup"
        aria-label="Ready-made designs"
        onKeyDown={(event) => moveAmongChoices(event, event.currentTarget)}
        className="design-choices"
      >
        {found.map((design) => (
          <DesignChoice
            key={design.id}
            design={design}
            sample={sample}
            isShown={design.id === shownId}
            isReached={design.id === reached}
            onChoose={onChoose}
          />
        ))}
      </div>
    </section>
  );
}

interface ChoiceProps extends Pick<Props, "sample" | "onChoose"> {
  design: LabelTemplate;
  /**
   * Sets aria-checked. It is false for the whole list when the category hides the design on show.
   */
  isShown: boolean;
  /**
   * Puts the button in the Tab order. If the design on show is filtered out, the first one found
   * gets this, as otherwise the keyboard could not enter the list.
   */
  isReached: boolean;
}

/**
 * Choosing takes a click or its keyboard equivalent; merely having the focus leaves the design on
 * show unchanged.
 */
function DesignChoice({ design, sample, isShown, isReached, onChoose }: ChoiceProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a picture with its texts, which the arrow keys reach without choosing
    <button
      type="button"
      role="radio"
      aria-checked={isShown}
      data-choice
      tabIndex={isReached ? 0 : -1}
      onClick={() => onChoose(design)}
      className="design-choice flex! scroll-my-10 items-center gap-2.5"
    >
      <span aria-hidden className="flex-none">
        <TemplateThumbnail tmpl={design} targetW={THUMBNAIL} product={sample} />
      </span>
      <span className="min-w-0">
        <span className="block font-strong">{sizeText(design)}</span>
        <span className="block">{shortName(design)}</span>
        <span className="block text-sm text-muted">{businessText(design)}</span>
      </span>
    </button>
  );
}

/**
 * Declared below its use, which works because it is read only on rendering, when the module has
 * been evaluated.
 */
const THUMBNAIL = 56;
