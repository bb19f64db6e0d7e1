/*
 * Lists the shop's saved designs, each with a button that shows it and a set of actions to edit,
 * copy or delete it. Nothing is changed here: each click hands the whole design to the parent,
 * which also decides whether the list is open and which design is on show.
 */
import type { LabelTemplate } from "../../../shared/records/label";
import { SavedDesignActions, SavedDesignList } from "../../kit";
import { sizeText } from "../designs/designTexts";
import type { LabelProduct } from "../drawing/labelFields";
import { TemplateThumbnail } from "../preview/TemplateThumbnail";

interface Props {
  /**
   * Its length is also the count given to the list.
   */
  templates: readonly LabelTemplate[];
  /** The design on show. */
  shownId: string;
  sample: LabelProduct;
  /**
   * Held by the parent, so the list opens or closes only when onToggle leads to a new value.
   */
  isOpen: boolean;
  onToggle(): void;
  onChoose(design: LabelTemplate): void;
  onEdit(design: LabelTemplate): void;
  onCopy(design: LabelTemplate): void;
  onDelete(design: LabelTemplate): void;
}

const THUMBNAIL = 44;

/** The shop's own labels, and what can be done with them. */
export function SavedLabelList({ templates, shownId, sample, isOpen, onToggle, ...actions }: Props) {
  // The actions stand beside the choosing button and not inside it, since HTML allows no button
  // within a button. On rows not on show aria-current becomes undefined, which makes React leave
  // the attribute out.
  return (
    <SavedDesignList
      count={templates.length}
      shownId={shownId}
      isOpen={isOpen}
      onToggle={onToggle}
      none="No saved templates"
    >
      {templates.map((design) => (
        <div key={design.id} className="scroll-mt-10 scroll-mb-2" aria-current={design.id === shownId || undefined}>
          <button
            type="button"
            aria-pressed={design.id === shownId}
            onClick={() => actions.onChoose(design)}
            className="design-choice flex! items-center gap-2.5"
          >
            <span aria-hidden className="flex-none">
              <TemplateThumbnail tmpl={design} targetW={THUMBNAIL} product={sample} />
            </span>
            <span className="min-w-0">
              <span className="block truncate font-strong" title={design.name}>
                {design.name}
              </span>
              <span className="block text-sm text-muted">{sizeText(design)}</span>
            </span>
          </button>
          <SavedDesignActions
            name={design.name}
            onEdit={() => actions.onEdit(design)}
            onCopy={() => actions.onCopy(design)}
            onDelete={() => actions.onDelete(design)}
          />
        </div>
      ))}
    </SavedDesignList>
  );
}
