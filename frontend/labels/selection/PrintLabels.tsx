/*
 * Joins the parts of the label screen: the products feed the picker and the selection, the
 * selection feeds the printing, and the history tab adds to that same selection. The hooks are
 * called here, above the tabs, because changing the tab removes its panels; filters, chosen goods
 * and the choice in the history outlive that. When a job needs wider labels, printing.offer holds
 * the question that is shown with the page.
 */
import { History, Printer, TriangleAlert } from "lucide-react";
import { useMemo, useRef, useState } from "react";
import { useProducts } from "../../catalogue";
import { Button, ConfirmationCard, Page, type TabEntry, Tabs, useWhileShown } from "../../kit";
import { sizeText } from "../designs/designTexts";
import { LabelHistoryPanel } from "../history/LabelHistoryPanel";
import { useHistoryChoice } from "../history/useHistoryChoice";
import type { NarrowLabel } from "../jobs/narrowLabel";
import { LabelProductPicker } from "./LabelProductPicker";
import { SelectedLabels } from "./SelectedLabels";
import { useLabelPicker } from "./useLabelPicker";
import { useLabelPrinting } from "./useLabelPrinting";
import { useLabelSelection } from "./useLabelSelection";
import "./printLabels.css";

type View = "print" | "history";

const TABS: readonly TabEntry<View>[] = [
  { id: "print", label: "Print Labels", icon: Printer },
  { id: "history", label: "From History", icon: History, shortcutAction: "labels.purchase" },
];

/** Where barcode labels are printed for any goods, without a change to their stock. */
export function PrintLabels() {
  const catalogue = useProducts();
  const all = useWhileShown(catalogue.products);
  // Deleted goods are left out before the picker and the selection see them, so both work on the
  // same list. The memo keeps that list the same array until the products change.
  const products = useMemo(() => all.filter(({ deletedAt }) => !deletedAt), [all]);
  const [view, setView] = useState<View>("print");
  // The loading state goes along because an empty list while loading doesn't mean that the goods
  // are gone.
  const selection = useLabelSelection(products, catalogue.loading);
  const picker = useLabelPicker(products);
  const historyChoice = useHistoryChoice();
  // Needs the selection, so it comes after it.
  const printing = useLabelPrinting(selection);

  return (
    <Page title="Print Labels" subtitle="Print barcode labels without changing stock">
      <Tabs<View> label="Label printing views" tabs={TABS} value={view} onChange={setView} fill>
        {view === "print" ? (
          <div className="label-columns">
            <LabelProductPicker picker={picker} selection={selection} />
            <SelectedLabels selection={selection} printing={printing} />
          </div>
        ) : (
          <LabelHistoryPanel
            products={products}
            choice={historyChoice}
            onAdd={(items) => {
              // The goods join those already selected, then the view changes to the one where
              // their quantities can be edited.
              selection.add(items);
              setView("print");
            }}
            onBack={() => setView("print")}
          />
        )}
      </Tabs>
      {printing.offer && <NarrowLabelQuestion {...printing.offer} />}
    </Page>
  );
}

/**
 * An offer is spread into these props, so it must carry both the narrow label and the function
 * that takes the decision.
 */
interface QuestionProps {
  narrow: NarrowLabel;
  answer(isAccepted: boolean): void;
}

/** Offers labels that are wide enough for the longest barcode of a job. */
function NarrowLabelQuestion({ narrow: { message, fitting }, answer }: QuestionProps) {
  // Handed to the card too, which needs the element of the print button for its focusRef.
  const print = useRef<HTMLButtonElement>(null);
  return (
    <ConfirmationCard
      title="These labels are too narrow"
      description={[message, fitting && `Put a roll of ${sizeText(fitting)} labels into the printer first.`]
        .filter(Boolean)
        .join(" ")}
      icon={TriangleAlert}
      focusRef={print}
      onCancel={() => answer(false)}
      actions={
        <>
          <Button onClick={() => answer(false)}>Cancel</Button>
          <Button ref={print} variant="main" icon={Printer} onClick={() => answer(true)}>
            {`Print on ${fitting && sizeText(fitting)}`}
          </Button>
        </>
      }
    />
  );
}
