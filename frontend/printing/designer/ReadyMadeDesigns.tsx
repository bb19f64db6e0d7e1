/*
 * Draws the catalogue of ready-made receipt designs as a radio group of thumbnails, under two
 * filters whose state lives here. The paper on show passes through resolveReceiptPaper for each
 * template, and the result decides whether the design counts as roll or sheet, shapes its
 * thumbnail and goes to onChoose with its id. Arrow keys only move the focus; a click on a card
 * chooses it. The choice itself belongs to the caller and comes back as chosenId.
 */
import { type KeyboardEvent, useMemo, useState } from "react";
import type { ShopProfile } from "../../core/settings";
import { SelectField } from "../../kit";
import { RECEIPT_BUSINESS_LABELS, RECEIPT_TEMPLATES, receiptTemplateInfo } from "../designs/catalogue";
import { isSheet, type Paper, resolveReceiptPaper } from "../designs/papers";
import type { ReceiptTemplate } from "../designs/receiptTemplate";
import type { SampleBusiness } from "../receipt/sampleProducts";
import { DesignThumbnail } from "./DesignThumbnail";
import type { Sample } from "./sample";
import { readyMadeDesign } from "./shownDesign";

interface Props {
  /** The design on show, unless that is a saved copy. */
  chosenId: string | undefined;
  paper: Paper;
  sample: Sample;
  shop: ShopProfile;
  onChoose(templateId: string, paper: Paper): void;
}

/**
 * The kind "any" occurs in these texts only. The filter knows roll and sheet, and puts such a
 * design under the one that its resolved paper belongs to.
 */
const PAPER_KINDS = { roll: "Thermal roll", sheet: "Sheet A5 / A4 / Letter", any: "Roll or sheet" };
/**
 * Object.entries types its keys as plain strings, so the cast gives them their type back. The
 * order of the labels is the order of the options.
 */
const BUSINESSES = Object.entries(RECEIPT_BUSINESS_LABELS) as [SampleBusiness, string][];

/** The ready-made designs as pictures, narrowed by trade and paper. */
export function ReadyMadeDesigns({ chosenId, paper, sample, shop, onChoose }: Props) {
  const [category, setCategory] = useState<SampleBusiness | "all">("all");
  const [paperKind, setPaperKind] = useState<"all" | "roll" | "sheet">("all");
  const found = RECEIPT_TEMPLATES.filter(({ id }) => {
    // Judged by the paper this template resolves to, the same one its card draws and reports, so
    // the filter agrees with what a click gives.
    const kind = isSheet(resolveReceiptPaper(id, paper)) ? "sheet" : "roll";
    const isOfCategory = category === "all" || receiptTemplateInfo(id).businesses.includes(category);
    return isOfCategory && (paperKind === "all" || paperKind === kind);
  });
  // Empty while nothing is filtered out: 12 templates read "(12)", and with 5 of them found "(5 of
  // 12)".
  const count = found.length === RECEIPT_TEMPLATES.length ? "" : `${found.length} of `;
  // The Tab key leads to one design, the arrow keys to the others.
  const reached = found.some(({ id }) => id === chosenId) ? chosenId : found[0]?.id;

  return (
    <section aria-label="Ready-made designs" className="grid gap-2">
      <h3 className="font-semibold">{`Ready-made designs (${count}${RECEIPT_TEMPLATES.length})`}</h3>
      <SelectField<SampleBusiness | "all"> label="Design category" hideLabel value={category} onChange={setCategory}>
        <option value="all">All categories</option>
        {BUSINESSES.map(([business, name]) => (
          <option key={business} value={business}>
            {name}
          </option>
        ))}
      </SelectField>
      <SelectField<"all" | "roll" | "sheet">
        label="Design paper type"
        hideLabel
        value={paperKind}
        onChange={setPaperKind}
      >
        <option value="all">All paper types</option>
        <option value="roll">Thermal roll (58 / 80mm)</option>
        <option value="sheet">Sheet (A5 / A4 / Letter)</option>
      </SelectField>
      {found.length === 0 && <p className="py-4 text-center text-muted">No design in this category and paper type.</p>}
      <div role="radiogroup" aria-label="Ready-made designs" onKeyDown={moveFocus} className="design-choices">
        {found.map((template) => (
          <DesignChoice
            key={template.id}
            template={template}
            paper={resolveReceiptPaper(template.id, paper)}
            sample={sample}
            shop={shop}
            isChosen={template.id === chosenId}
            isReached={template.id === reached}
            onChoose={onChoose}
          />
        ))}
      </div>
    </section>
  );
}

/**
 * Other keys find no step here, so moveFocus leaves them to the browser.
 */
const STEPS: Readonly<Record<string, number>> = { ArrowUp: -1, ArrowDown: 1 };

/**
 * Reads the radios from the page at each key press, so it follows the filters and the order in
 * which the cards are drawn.
 */
function moveFocus(event: KeyboardEvent<HTMLElement>): void {
  const step = STEPS[event.key];
  if (!step) return;
  // Without this the arrow key would scroll as well as move the focus.
  event.preventDefault();
  const choices = [...event.currentTarget.querySelectorAll<HTMLElement>("[role=radio]")];
  // There is no wrapping: from the first card ArrowUp asks for index -1, which is undefined, and
  // the focus stays where it is.
  choices[choices.indexOf(document.activeElement as HTMLElement) + step]?.focus();
}

/**
 * The inherited paper is here the one resolved for the template, not the one on show.
 */
interface ChoiceProps extends Omit<Props, "chosenId"> {
  template: ReceiptTemplate;
  isChosen: boolean;
  /**
   * True for the chosen design while the filters let it through, otherwise for the first one
   * found. It gives the card tabIndex 0, and the others get -1.
   */
  isReached: boolean;
}

function DesignChoice({ template, paper, sample, shop, isChosen, isReached, onChoose }: ChoiceProps) {
  const { id, name, description } = template;
  const { businesses, paperKind } = receiptTemplateInfo(id);
  // Built again only for another id or paper, so a new choice hands the thumbnail the same object
  // as before.
  const design = useMemo(() => readyMadeDesign(id, paper), [id, paper]);
  return (
    // biome-ignore lint/a11y/useSemanticElements: a picture with its texts, which the arrow keys reach without choosing
    <button
      type="button"
      role="radio"
      aria-checked={isChosen}
      tabIndex={isReached ? 0 : -1}
      onClick={() => onChoose(id, paper)}
      className="design-choice"
    >
      <DesignThumbnail title={name} design={design} sample={sample} shop={shop} />
      <span className="mt-1.5 block font-strong">{name}</span>
      <span className="block text-sm text-muted">{description}</span>
      <span className="mt-0.5 block text-xs text-muted">
        {`${businesses.map((business) => RECEIPT_BUSINESS_LABELS[business]).join(" · ")} — ${PAPER_KINDS[paperKind]}`}
      </span>
    </button>
  );
}
