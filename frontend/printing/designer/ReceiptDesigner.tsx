import { Copy, Pencil, Save } from "lucide-react";
import { useMemo, useRef, useState } from "react";
import type { ReceiptPreset } from "../../../shared/records/receipt";
import { getSellerTaxNumber } from "../../core/settings";
import { useBizInfo } from "../../core/settings/useBizInfo";
import { showFailure } from "../../core/showFailure";
import { useStored } from "../../core/store/useStored";
import { Button, Card, ConfirmDeleteDialog, DesignerToolbar, NameDialog, Page } from "../../kit";
import { receiptTemplate } from "../designs/catalogue";
import { printSampleReceipt } from "../runtime/printReceipts";
import { sampleReceiptHtml } from "../runtime/receiptPages";
import { EditPanel } from "./EditPanel";
import { type ElementKey, elementName } from "./editor";
import { ReadyMadeDesigns } from "./ReadyMadeDesigns";
import { ReceiptDesignerCanvas } from "./ReceiptDesignerCanvas";
import { SavedDesigns } from "./SavedDesigns";
import { shopSample } from "./sample";
import { useReceiptDesigner } from "./useReceiptDesigner";

type Question = { about: "save" } | { about: "copy" | "delete"; preset: ReceiptPreset };

const FIRST_COUNT = 3;

/** Where the shop looks at receipt designs and makes its own of them. */
export function ReceiptDesigner() {
  const designer = useReceiptDesigner();
  const { design, preset, presets, name, isEditing } = designer;
  const template = receiptTemplate(design.templateId);
  const shop = useBizInfo();
  const taxNumber = useStored(getSellerTaxNumber);
  const [sample] = useState(shopSample);
  const [itemCount, setItemCount] = useState(FIRST_COUNT);
  const [open, setOpen] = useState<ElementKey>();
  const [showsSaved, setShowsSaved] = useState(false);
  const [question, ask] = useState<Question>();
  const canvas = useRef<HTMLElement>(null);

  const receipt = useMemo(() => ({ ...design, ...sample, itemCount }), [design, sample, itemCount]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the receipt reads the shop's details itself
  const html = useMemo(() => sampleReceiptHtml(receipt), [receipt, shop, taxNumber]);

  const print = () => {
    if (!designer.may("print")) return;
    printSampleReceipt(receipt).catch((error) => showFailure(error, "The receipt could not be printed."));
  };
  const close = () => ask(undefined);
  const save = () => ask({ about: "save" });
  const editor = {
    ...design,
    change: designer.change,
    changeFooter: designer.changeFooter,
    open,
    toggleOpen: (key: ElementKey) => setOpen(open === key ? undefined : key),
    drawnShopNameSize: () => shopNameSize(canvas.current),
  };

  return (
    <Page
      title="Receipt Designer"
      subtitle="Choose a template, edit its elements and see your selected paper on the canvas."
      actions={
        <div className="max-w-1/2">
          <DesignerToolbar
            name={name}
            editing={isEditing}
            dirty={designer.isDirty}
            savedCopy={preset !== undefined}
            selected={open && elementName(open)}
            onEdit={designer.edit}
            onSave={save}
          />
        </div>
      }
    >
      <div className="designer-columns">
        <Card title="Templates" className="flex max-h-96 min-h-0 flex-col lg:max-h-none">
          <div className="-mx-3.5 min-h-0 flex-1 overflow-y-auto px-3.5">
            <ReadyMadeDesigns
              chosenId={preset ? undefined : template.id}
              paper={design.paper}
              sample={sample}
              shop={shop}
              onChoose={designer.chooseReadyMade}
            />
            <SavedDesigns
              presets={presets}
              shownId={preset?.id}
              isOpen={showsSaved}
              onToggle={() => setShowsSaved(!showsSaved)}
              sample={sample}
              shop={shop}
              onOpen={designer.openPreset}
              onEdit={(chosen) => designer.openPreset(chosen, true)}
              onCopy={(chosen) => ask({ about: "copy", preset: chosen })}
              onDelete={(chosen) => ask({ about: "delete", preset: chosen })}
            />
          </div>
          <footer className="-mx-3.5 border-t border-line px-3.5 pt-2.5">
            {isEditing ? (
              <Button icon={Save} className="w-full" onClick={save}>
                {preset ? "Save changes" : "Save copy"}
              </Button>
            ) : (
              <Button icon={Pencil} className="w-full" onClick={designer.edit}>
                {preset ? "Edit saved copy" : "Make editable copy"}
              </Button>
            )}
          </footer>
        </Card>
        <ReceiptDesignerCanvas
          ref={canvas}
          html={html}
          paper={design.paper}
          templateName={`${template.name} | Sample data`}
        />
        <EditPanel
          designer={designer}
          editor={editor}
          itemCount={itemCount}
          onItemCount={setItemCount}
          onPrint={print}
          onSave={save}
        />
      </div>

      {question?.about === "save" && (
        <NameDialog
          title={preset ? "Save changes" : "Save as Copy"}
          note={preset ? "Update this saved copy" : "Give your receipt design a name"}
          icon={Save}
          name={preset?.name ?? `${template.name} (Copy)`}
          placeholder="e.g. Ramzan Offer Receipt"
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
          name={`${question.preset.name} (Copy)`}
          placeholder="e.g. My Store Receipt (Copy)"
          submitLabel="Duplicate"
          busy={designer.isSaving}
          onSubmit={(typed) => designer.duplicate(question.preset, typed, close)}
          onClose={close}
        />
      )}
      <ConfirmDeleteDialog
        open={question?.about === "delete"}
        itemType="Template"
        itemName={question?.about === "delete" ? question.preset.name : undefined}
        onConfirm={async () => {
          if (question?.about === "delete" && (await designer.remove(question.preset))) close();
        }}
        onCancel={close}
      />
      {designer.discardDialog}
    </Page>
  );
}

/** In pixels, as the canvas draws it. */
function shopNameSize(canvas: HTMLElement | null): number | undefined {
  const shopName = canvas?.querySelector("iframe")?.contentDocument?.querySelector(".shop");
  return shopName ? Math.round(Number.parseFloat(getComputedStyle(shopName).fontSize) * 10) / 10 : undefined;
}
