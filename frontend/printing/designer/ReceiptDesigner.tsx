/*
 * Puts the receipt designer page together from the ready-made designs, the saved ones, the canvas
 * and the edit panel. The design and its presets come from useReceiptDesigner, while this
 * component keeps only what concerns the view: the sample, the item count, the open element and
 * whether the saved list is unfolded. Design, sample and count are merged into one receipt, which
 * becomes the canvas's page and is also what gets printed. Edits travel from the panel through the
 * editor object to the designer and return as a changed design. The dialogs for saving and
 * discarding are rendered after the page.
 */
import { Pencil, Save } from "lucide-react";
import { useMemo, useRef, useState } from "react";
import { getSellerTaxNumber } from "../../core/settings";
import { useBizInfo } from "../../core/settings/useBizInfo";
import { showFailure } from "../../core/showFailure";
import { useStored } from "../../core/store/useStored";
import { Button, DesignerPage, useDesignQuestions } from "../../kit";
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

/**
 * The number of items on the sample receipt until the edit panel changes it.
 */
const FIRST_COUNT = 3;

/** Where the shop looks at receipt designs and makes its own of them. */
export function ReceiptDesigner() {
  const designer = useReceiptDesigner();
  // A preset is there while a saved copy is on show; without one the design is a ready-made one.
  // The button texts, the save question and the marks in both lists depend on this.
  const { design, preset, presets, name, isEditing } = designer;
  const template = receiptTemplate(design.templateId);
  const shop = useBizInfo();
  const taxNumber = useStored(getSellerTaxNumber);
  // The function is passed uncalled, so React uses it for the first render only. The sample then
  // stays the same object, which keeps the receipt below from being rebuilt on each render.
  const [sample] = useState(shopSample);
  const [itemCount, setItemCount] = useState(FIRST_COUNT);
  // One key for all elements, so at most one has its settings open; undefined means that all are
  // closed.
  const [open, setOpen] = useState<ElementKey>();
  const [showsSaved, setShowsSaved] = useState(false);
  const canvas = useRef<HTMLElement>(null);

  // Later spreads win: a sample field replaces a design field of the same name, and itemCount
  // replaces both. The memo keeps the object the same while only the view changes, so opening an
  // element does not rebuild the page.
  const receipt = useMemo(() => ({ ...design, ...sample, itemCount }), [design, sample, itemCount]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the receipt reads the shop's details itself
  const html = useMemo(() => sampleReceiptHtml(receipt), [receipt, shop, taxNumber]);

  // Prints the very receipt that the canvas shows, with its item count. A failed print ends in a
  // message instead of an unhandled rejection.
  const print = () => {
    if (!designer.may("print")) return;
    printSampleReceipt(receipt).catch((error) => showFailure(error, "The receipt could not be printed."));
  };
  // With a saved copy on show, saving offers to update it under its present name. Otherwise it
  // proposes a new name, so a template called Classic gives "Classic (Copy)". The last argument
  // unfolds the saved designs when the hook calls it.
  const { askToSave, askToCopy, askToDelete, questions } = useDesignQuestions(
    designer,
    {
      saving: {
        title: preset ? "Save changes" : "Save as Copy",
        note: preset ? "Update this saved copy" : "Give your receipt design a name",
        name: preset?.name ?? `${template.name} (Copy)`,
      },
      examples: { design: "Ramzan Offer Receipt", copy: "My Store Receipt (Copy)" },
    },
    () => setShowsSaved(true),
  );
  const editor = {
    ...design,
    change: designer.change,
    changeFooter: designer.changeFooter,
    open,
    // The same key closes its settings, and another key takes over from the one that was open.
    toggleOpen: (key: ElementKey) => setOpen(open === key ? undefined : key),
    // A function, so that the size is measured when a panel asks for it; the frame's page is not
    // yet laid out while this renders.
    drawnShopNameSize: () => shopNameSize(canvas.current),
  };

  return (
    <>
      <DesignerPage
        title="Receipt Designer"
        subtitle="Choose a template, edit its elements and see your selected paper on the canvas."
        toolbar={{
          name,
          editing: isEditing,
          dirty: designer.isDirty,
          savedCopy: preset !== undefined,
          selected: open && elementName(open),
          onEdit: designer.edit,
          onSave: askToSave,
        }}
        templates={
          <>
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
              onCopy={askToCopy}
              onDelete={askToDelete}
            />
          </>
        }
        footer={
          isEditing ? (
            <Button icon={Save} className="w-full" onClick={askToSave}>
              {preset ? "Save changes" : "Save copy"}
            </Button>
          ) : (
            <Button icon={Pencil} className="w-full" onClick={designer.edit}>
              {preset ? "Edit saved copy" : "Make editable copy"}
            </Button>
          )
        }
      >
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
          onSave={askToSave}
        />
      </DesignerPage>
      {questions}
      {designer.discardDialog}
    </>
  );
}

/** In pixels, as the canvas draws it. */
function shopNameSize(canvas: HTMLElement | null): number | undefined {
  // Any link of this chain may be missing, for instance before the page has loaded, and the size
  // is then undefined. The canvas zoom does not enter, because scaling the frame from outside
  // leaves the font size inside it unchanged.
  const shopName = canvas?.querySelector("iframe")?.contentDocument?.querySelector(".shop");
  // The computed size is a text in pixels, and parseFloat drops its unit. It is rounded to tenths:
  // "18.6667px" becomes 186.667, then 187, then 18.7.
  return shopName ? Math.round(Number.parseFloat(getComputedStyle(shopName).fontSize) * 10) / 10 : undefined;
}
