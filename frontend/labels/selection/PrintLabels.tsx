import { History, Printer } from "lucide-react";
import { useMemo, useState } from "react";
import { useProducts } from "../../catalogue";
import { Page, type TabEntry, Tabs, useWhileShown } from "../../kit";
import { LabelHistoryPanel } from "../history/LabelHistoryPanel";
import { useHistoryChoice } from "../history/useHistoryChoice";
import { LabelProductPicker } from "./LabelProductPicker";
import { NarrowLabelQuestion } from "./NarrowLabelQuestion";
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
  const products = useMemo(() => all.filter(({ deletedAt }) => !deletedAt), [all]);
  const [view, setView] = useState<View>("print");
  const selection = useLabelSelection(products, catalogue.loading);
  const picker = useLabelPicker(products);
  const historyChoice = useHistoryChoice();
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
