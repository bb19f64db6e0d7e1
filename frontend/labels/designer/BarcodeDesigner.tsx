import { Save } from "lucide-react";
import { useEffect, useEffectEvent, useMemo, useState } from "react";
import type { LabelElementKey } from "../../../shared/records/label";
import { useBizInfo } from "../../core/settings/useBizInfo";
import { Button, DesignerPage, useDesignQuestions, useWorkTabActive } from "../../kit";
import type { LabelProduct } from "../drawing/labelFields";
import { printProductLabels } from "../jobs/printLabels";
import { LABEL_ELEMENTS } from "./elementLooks";
import { LabelDesignerCanvas } from "./LabelDesignerCanvas";
import { PropertiesPanel } from "./PropertiesPanel";
import { ReadOnlyTemplatePanel } from "./ReadOnlyTemplatePanel";
import { ReadyMadeLabelList } from "./ReadyMadeLabelList";
import { SavedLabelList } from "./SavedLabelList";
import { sampleLabels } from "./sampleLabels";
import { useBarcodeDesigner } from "./useBarcodeDesigner";

/** Where the shop looks at label designs and makes its own of them. */
export function BarcodeDesigner() {
  const designer = useBarcodeDesigner();
  const { design, templates, isSaved, isEditing, select } = designer;
  const { name: shop } = useBizInfo();
  const samples = useMemo(() => sampleLabels(shop), [shop]);
  const [sampleIndex, setSampleIndex] = useState(0);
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
  const isShown = useWorkTabActive();
  const press = useEffectEvent((event: KeyboardEvent) => {
    const isTyping = event.target instanceof HTMLInputElement;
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
