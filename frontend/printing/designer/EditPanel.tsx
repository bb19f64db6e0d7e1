/*
 * Lays out the settings of the receipt design on show, from the paper at the top to test print and
 * save at the bottom. The `designer` tells which design is shown and whether it is being edited,
 * while the `editor` goes to the panels that change its details. Outside editing, a notice offers
 * to start it and the design settings are disabled as one block. Sample size, printing and saving
 * are handed up to the parent.
 */
import { Lock, Printer, Save } from "lucide-react";
import { Button, Card, DesignerSection, SelectField } from "../../kit";
import { ReceiptPaperButtons } from "../designs/ReceiptPaperButtons";
import type { ReceiptEditor } from "./editor";
import { FooterPanel } from "./panels/FooterPanel";
import { HeaderPanel } from "./panels/HeaderPanel";
import { ItemsPanel } from "./panels/ItemsPanel";
import { ReceiptDesignerItemsPanel } from "./panels/ReceiptDesignerItemsPanel";
import { ReceiptDesignerLayoutPanel } from "./panels/ReceiptDesignerLayoutPanel";
import { ReceiptHeaderValues } from "./ReceiptHeaderValues";
import type { Designer } from "./useReceiptDesigner";

interface Props {
  designer: Designer;
  editor: ReceiptEditor;
  /**
   * Number of goods in the sample receipt. It should be one of ITEM_COUNTS, or the select has no
   * option to match it.
   */
  itemCount: number;
  onItemCount(count: number): void;
  onPrint(): void;
  /**
   * Reachable only while editing, as the button is disabled otherwise.
   */
  onSave(): void;
}

/**
 * The choices for the sample basket. The select works with texts, so a count is turned into "10"
 * on the way in and back into 10 on the way out.
 */
const ITEM_COUNTS = [3, 5, 10, 15, 20, 25, 50];

/** Everything about the design on show that can be changed, and its test print. */
export function EditPanel({ designer, editor, itemCount, onItemCount, onPrint, onSave }: Props) {
  // `preset` is set for a saved copy and undefined for a protected template. Together with
  // `isEditing` it words the save button: "Save changes" when a saved copy is being edited, "Save
  // copy" in the other cases.
  const { design, preset, isEditing, choosePaper } = designer;
  // The disabled `fieldset` switches off the form controls of all panels inside it, so they need
  // no check of their own. A control that must work on a locked design belongs outside it, as the
  // paper buttons, the basket size and the header values do.
  return (
    <Card title="Edit receipt" className="flex min-h-0 min-w-0 flex-col">
      <div className="-mx-3.5 min-h-0 flex-1 overflow-y-auto border-t border-line px-3.5">
        <DesignerSection title="Paper & sample">
          <div>
            <p className="field-label">Paper size</p>
            <ReceiptPaperButtons templateId={design.templateId} paper={design.paper} onChange={choosePaper} />
            <p className="mt-1 text-sm text-muted">
              Large invoice designs use A5, A4 or Letter. Saving applies this paper to real receipts.
            </p>
          </div>
          <SelectField
            label="Preview basket size"
            value={String(itemCount)}
            onChange={(count) => onItemCount(Number(count))}
          >
            {ITEM_COUNTS.map((count) => (
              <option key={count} value={count}>
                {`Sample: ${count} items`}
              </option>
            ))}
          </SelectField>
        </DesignerSection>
        {!isEditing && <LockNotice isSaved={preset !== undefined} onEdit={designer.edit} />}
        <ReceiptHeaderValues options={design.options} />
        <fieldset
          disabled={!isEditing}
          aria-label="Design settings"
          className="min-w-0 border-t border-line disabled:pointer-events-none disabled:opacity-55"
        >
          <HeaderPanel editor={editor} />
          <ItemsPanel editor={editor} />
          <DesignerSection title="Layout & columns">
            <ReceiptDesignerLayoutPanel editor={editor} />
            <ReceiptDesignerItemsPanel editor={editor} />
          </DesignerSection>
          <FooterPanel editor={editor} />
        </fieldset>
      </div>
      <footer className="-mx-3.5 grid gap-1.5 border-t border-line px-3.5 pt-2.5">
        <div className="flex gap-2">
          <Button icon={Printer} className="flex-1 px-1!" onClick={onPrint}>
            Print test receipt
          </Button>
          <Button variant="main" icon={Save} disabled={!isEditing} className="px-2!" onClick={onSave}>
            {isEditing && preset ? "Save changes" : "Save copy"}
          </Button>
        </div>
        <p className="text-center text-sm text-muted">{`Selected paper: ${design.paper}`}</p>
      </footer>
    </Card>
  );
}

/**
 * Shown in place of editing, with one button that leads into it. Both cases call the same
 * `onEdit`; `isSaved` changes only the wording, so the difference between editing a saved copy and
 * making a new one has to be settled by the function passed in.
 */
function LockNotice({ isSaved, onEdit }: { isSaved: boolean; onEdit(): void }) {
  return (
    <div role="note" className="mb-3 grid gap-1.5 rounded-lg border border-line bg-soft p-3">
      <p className="flex items-center gap-1.5 font-strong">
        <Lock size={14} aria-hidden />
        {isSaved ? "Saved copy" : "Template is protected"}
      </p>
      <p className="text-sm text-muted">
        {isSaved
          ? "Edit this saved copy and save changes without creating another copy."
          : "This design cannot be changed. You can print with it as it is, or make your own copy and edit that."}
      </p>
      <Button size="sm" className="justify-self-start" onClick={onEdit}>
        {isSaved ? "Edit saved copy" : "Make my own copy"}
      </Button>
    </div>
  );
}
