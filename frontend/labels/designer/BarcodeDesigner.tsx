import { Copy, Save } from "lucide-react";
import { useEffect, useEffectEvent, useMemo, useState } from "react";
import type { LabelElementKey, LabelTemplate } from "../../../shared/records/label";
import { useBizInfo } from "../../core/settings/useBizInfo";
import { Button, Card, ConfirmDeleteDialog, DesignerToolbar, NameDialog, Page, useWorkTabActive } from "../../kit";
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

type Question = { about: "save" } | { about: "copy" | "delete"; template: LabelTemplate };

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
  const [question, ask] = useState<Question>();
  useUndoKey(designer.undo);

  const close = () => ask(undefined);
  const save = () => ask({ about: "save" });
  const edit = () => {
    setOpen(undefined);
    designer.edit();
  };
  return (
    <Page
      title="Barcode Designer"
      subtitle="Choose a label, make a copy of it and change its size, elements and fonts."
      actions={
        <div className="max-w-1/2">
          <DesignerToolbar
            name={design.name}
            editing={isEditing}
            dirty={designer.isDirty}
            savedCopy={isSaved}
            selected={open && LABEL_ELEMENTS[open].name}
            onEdit={edit}
            onSave={save}
          />
        </div>
      }
    >
      <div className="designer-columns">
        <Card title="Templates" className="flex max-h-96 min-h-0 flex-col lg:max-h-none">
          <div className="-mx-3.5 min-h-0 flex-1 overflow-y-auto px-3.5">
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
              onCopy={(template) => ask({ about: "copy", template })}
              onDelete={(template) => ask({ about: "delete", template })}
            />
          </div>
          {isEditing && (
            <footer className="-mx-3.5 border-t border-line px-3.5 pt-2.5">
              <Button icon={Save} className="w-full" onClick={save}>
                {isSaved ? "Save changes" : "Save as Copy"}
              </Button>
            </footer>
          )}
        </Card>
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
      </div>

      {question?.about === "save" && (
        <NameDialog
          title={isSaved ? "Save changes" : "Save as Copy"}
          note="Give your template a name"
          icon={Save}
          name={isSaved ? design.name : ""}
          placeholder="e.g. My Store Label"
          submitLabel="Save"
          busy={designer.isSaving}
          onSubmit={async (typed) => {
            if (!(await designer.save(typed))) return;
            setShowsSaved(true);
            close();
          }}
          onClose={close}
        />
      )}
      {question?.about === "copy" && (
        <NameDialog
          title="Duplicate Template"
          note="Give the copy a name"
          icon={Copy}
          name={`${question.template.name} (Copy)`}
          placeholder="e.g. My Store Label (Copy)"
          submitLabel="Duplicate"
          busy={designer.isSaving}
          onSubmit={(typed) => designer.duplicate(question.template, typed, close)}
          onClose={close}
        />
      )}
      <ConfirmDeleteDialog
        open={question?.about === "delete"}
        itemType="Template"
        itemName={question?.about === "delete" ? question.template.name : undefined}
        onConfirm={async () => {
          if (question?.about === "delete" && (await designer.remove(question.template))) close();
        }}
        onCancel={close}
      />
      {designer.discardDialog}
    </Page>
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
