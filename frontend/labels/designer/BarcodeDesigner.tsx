/*
 * Puts the label designer's page together: lists of ready-made and saved designs, a canvas with
 * sample goods, and a panel beside it. The design, its templates and the editing state live in
 * `useBarcodeDesigner`; the component itself only remembers which sample is shown, which element
 * is open and whether the saved list is unfolded. Choosing a design goes through `select`, and
 * only editing swaps the read-only panel for the properties. Saving, copying and deleting go
 * through the dialogs of `useDesignQuestions`, while printing a sample first asks `designer.may`.
 */
import { Lock, Pencil, Save } from "lucide-react";
import { useEffect, useEffectEvent, useMemo, useState } from "react";
import type { LabelElementKey } from "../../../shared/records/label";
import { getBusinessTypeId } from "../../core/settings";
import { useBizInfo } from "../../core/settings/useBizInfo";
import { Button, Card, DesignerPage, useDesignQuestions, useWorkTabActive } from "../../kit";
import { receiptBusiness, sampleReceiptData } from "../../printing";
import type { LabelProduct } from "../drawing/labelFields";
import { printProductLabels } from "../jobs/printLabels";
import { LABEL_ELEMENTS } from "./elementLooks";
import { LabelDesignerCanvas } from "./LabelDesignerCanvas";
import { PropertiesPanel } from "./PropertiesPanel";
import { ReadyMadeLabelList } from "./ReadyMadeLabelList";
import { SavedLabelList } from "./SavedLabelList";
import { useBarcodeDesigner } from "./useBarcodeDesigner";

/** Where the shop looks at label designs and makes its own of them. */
export function BarcodeDesigner() {
  const designer = useBarcodeDesigner();
  const { design, templates, isSaved, isEditing, select } = designer;
  const { name: shop } = useBizInfo();
  // Made anew only when the shop's name changes, so the samples stay the same objects from one
  // render to the next.
  const samples = useMemo(() => sampleLabels(shop), [shop]);
  const [sampleIndex, setSampleIndex] = useState(0);
  // An index without a sample falls back to the first one. The cast relies on the list having at
  // least one entry.
  const sample = (samples[sampleIndex] ?? samples[0]) as LabelProduct;
  const [open, setOpen] = useState<LabelElementKey>();
  const [showsSaved, setShowsSaved] = useState(false);
  useUndoKey(designer.undo);
  const { askToSave, askToCopy, askToDelete, questions } = useDesignQuestions(
    designer,
    {
      saving: {
        title: isSaved ? "Save changes" : "Save as Copy",
        note: "Give your template a name",
        name: isSaved ? design.name : "",
      },
      examples: { design: "My Store Label", copy: "My Store Label (Copy)" },
    },
    () => setShowsSaved(true),
  );

  // Editing starts with all elements closed. Otherwise the one opened in an earlier design would
  // still be open, and its name would still stand in the toolbar.
  const edit = () => {
    setOpen(undefined);
    designer.edit();
  };
  return (
    <>
      <DesignerPage
        title="Barcode Designer"
        subtitle="Choose a label, make a copy of it and change its size, elements and fonts."
        toolbar={{
          name: design.name,
          editing: isEditing,
          dirty: designer.isDirty,
          savedCopy: isSaved,
          selected: open && LABEL_ELEMENTS[open].name,
          onEdit: edit,
          onSave: askToSave,
        }}
        templates={
          <>
            <ReadyMadeLabelList shownId={design.id} sample={sample} onChoose={select} />
            <SavedLabelList
              templates={templates}
              shownId={design.id}
              sample={sample}
              isOpen={showsSaved}
              onToggle={() => setShowsSaved(!showsSaved)}
              onChoose={select}
              onEdit={(template) => {
                // Same rule as in `edit`: a saved template also opens with no element's settings
                // showing.
                setOpen(undefined);
                designer.editSaved(template);
              }}
              onCopy={askToCopy}
              onDelete={askToDelete}
            />
          </>
        }
        footer={
          isEditing && (
            <Button icon={Save} className="w-full" onClick={askToSave}>
              {isSaved ? "Save changes" : "Save as Copy"}
            </Button>
          )
        }
      >
        <LabelDesignerCanvas
          design={design}
          samples={samples}
          sample={sample}
          onSample={setSampleIndex}
          onPrint={() => designer.may("print") && void printProductLabels(design, sample, 1, shop)}
        />
        {isEditing ? (
          <PropertiesPanel
            designer={designer}
            sample={sample}
            open={open}
            onToggle={(key) => setOpen(key === open ? undefined : key)}
          />
        ) : (
          <ReadOnlyTemplatePanel name={design.name} isSaved={isSaved} onEdit={edit} />
        )}
      </DesignerPage>
      {questions}
      {designer.discardDialog}
    </>
  );
}

/** Ctrl+Z takes the last change back, except in a field, where it belongs to what is typed. */
function useUndoKey(undo: () => void): void {
  // The listener hangs on the window, so it is there only while this tab is active. Otherwise
  // Ctrl+Z in another tab would change a design that nobody sees.
  const isShown = useWorkTabActive();
  // As an effect event it calls the `undo` of the latest render, although the effect below
  // subscribes again only when `isShown` changes.
  const press = useEffectEvent((event: KeyboardEvent) => {
    const isTyping = event.target instanceof HTMLInputElement;
    // With Caps Lock on the key arrives as a capital Z, hence the lower case. Ctrl+Shift+Z is left
    // alone, since it commonly means redo.
    if (event.key.toLowerCase() !== "z" || !event.ctrlKey || event.shiftKey || isTyping) return;
    event.preventDefault();
    undo();
  });
  useEffect(() => {
    if (!isShown) return;
    window.addEventListener("keydown", press);
    return () => window.removeEventListener("keydown", press);
  }, [isShown]);
}

interface PanelProps {
  name: string;
  /** It is one that the shop saved, and no ready-made one. */
  isSaved: boolean;
  /**
   * Serves both cases: the panel changes its words with `isSaved`, but its button calls the same
   * function.
   */
  onEdit(): void;
}

/** Stands in the place of the properties while a design is only looked at. */
function ReadOnlyTemplatePanel({ name, isSaved, onEdit }: PanelProps) {
  return (
    <Card title={isSaved ? "Saved copy" : "Template is protected"} subtitle={name} icon={Lock} className="min-w-0">
      <p className="mb-3 text-muted">
        {isSaved
          ? "Edit this saved copy and use Save changes to update it. Choose Copy only when you want another template."
          : "Templates cannot be overwritten. Make an editable copy, change its label size, fields or fonts, then use Save as Copy to create a new template. Choose the default for printing in Settings > Barcode."}
      </p>
      <Button variant="main" icon={Pencil} className="w-full" onClick={onEdit}>
        {isSaved ? "Edit saved copy" : "Make editable copy"}
      </Button>
    </Card>
  );
}

const SAMPLES = 3;

/** Goods of the shop's trade, for looking at designs. */
function sampleLabels(shopName: string): LabelProduct[] {
  const shop = { name: shopName, address: "", phone: "", ntn: "", logo: "" };
  // Only the name of the shop is filled in; the goods come from the same samples that receipts
  // use, picked by the shop's type of business.
  const { lines } = sampleReceiptData(shop, "", "DEMO", SAMPLES, receiptBusiness(getBusinessTypeId()));
  return lines.map(({ name, sku = "", price, size: details = "" }) => {
    // Size and colour come as one text. "M / Red" gives the size M and the color Red, "500 g"
    // gives a size and an empty color, and a line without details leaves both empty.
    const [size = "", color = ""] = details.split(" / ");
    return { name, sku, price, size, color, brand: shopName, productBrand: "" };
  });
}
