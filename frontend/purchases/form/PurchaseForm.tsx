/*
 * Shows the form for a new or a stored purchase and ties its parts together. `usePurchaseEntry`
 * holds what is entered; the fields, the table, the scanner and the size grid all change it
 * through `edits`, and the total and the notices are worked out from it on each render. Saving
 * runs through `store`, which leaves the form open, and `save`, which closes it on success.
 * Leaving with unsaved changes asks first.
 */
import { PackagePlus, Plus, Ruler, Save } from "lucide-react";
import { useEffect, useMemo, useRef, useState } from "react";
import { useProducts } from "../../catalogue";
import { getScaleBarcode } from "../../core/settings";
import { useStored } from "../../core/store/useStored";
import { rupees } from "../../core/text/rupees";
import {
  Button,
  ErrorLine,
  FormPopupHeader,
  Page,
  PausedFields,
  UnsavedChangesDialog,
  useDirtyGuard,
  useScannedCodes,
  useWhileShown,
} from "../../kit";
import { useCountNotice } from "../useCountNotice";
import type { PurchaseWork } from "../usePurchaseWork";
import { EntryFields } from "./EntryFields";
import { EntryTable } from "./EntryTable";
import { entryCost, type PurchaseEntry } from "./purchaseEntry";
import { purchaseGoods } from "./purchaseGoods";
import { SizeGridEntry } from "./SizeGridEntry";
import { sizedArticles } from "./sizedArticles";
import { useAddTyped } from "./useAddTyped";
import { usePurchaseEntry } from "./usePurchaseEntry";
import { useSavePurchase } from "./useSavePurchase";
import "./purchaseForm.css";

interface Props {
  /** What stands in it at first. */
  opened: PurchaseEntry;
  /**
   * Also decides whether `opened` counts as a stored purchase when the notices are worked out.
   */
  isNew: boolean;
  work: PurchaseWork;
  /** Where closing it leads. */
  backLabel: string;
  onClose(): void;
}

/** Writes down what a supplier has delivered. */
export function PurchaseForm({ opened, isNew, work, backLabel, onClose }: Props) {
  const catalogue = useProducts();
  const products = useWhileShown(catalogue.products);
  const scale = useStored(getScaleBarcode);
  // Must stay the same object while products and scale do. It is a prop of the memoised rows and a
  // dependency of the matching effect below, so a new one on each render would redraw each row and
  // run the matching again every time.
  const goods = useMemo(() => purchaseGoods(products, scale), [products, scale]);
  // If there are none, the button for adding by size isn't shown.
  const articles = useMemo(() => sizedArticles(products), [products]);
  // `opened` is what the entry starts from. `NewPurchase` gives the form the entry's id as its
  // key, so another purchase gets a fresh form instead of the old one's state.
  const form = usePurchaseEntry(opened);
  // Used to find the first field for the cursor, and handed on to the saving.
  const page = useRef<HTMLElement>(null);
  const [isLeaving, setLeaving] = useState(false);
  const [isSizing, setSizing] = useState(false);
  const { entry, edits, problems } = form;
  const addTyped = useAddTyped(edits, goods, opened);
  // The last argument turns false while the size grid is open, so that a scan doesn't go into the
  // rows behind it.
  useScannedCodes((code) => edits.scan(code, goods), goods.isCode, !isSizing);

  // The entry is forgotten before `onClose`, which may take the form off the page, as
  // `NewPurchase` does by clearing its entry.
  const close = () => {
    form.forget();
    onClose();
  };
  // Something that was missing may have been added to the catalogue meanwhile.
  useEffect(() => edits.matchItems(goods), [edits, goods]);

  // A field can't have the cursor before the shop server has answered.
  const hasBegun = useRef(false);
  // Runs again when `work.blocked` changes. While blocked it leaves `hasBegun` unset and so gets
  // another try on release; after that a later pause no longer moves the cursor. It also stays
  // away if some element has the focus already, since only then is `activeElement` not the body.
  useEffect(() => {
    if (work.blocked || hasBegun.current) return;
    hasBegun.current = true;
    if (document.activeElement === document.body) page.current?.querySelector<HTMLElement>("input:enabled")?.focus();
  }, [work.blocked]);

  // Shared by the back link, the heading and Cancel, so each of them asks before changes are lost.
  const askAndClose = () => (form.isDirty ? setLeaving(true) : close());

  const store = useSavePurchase({ form, goods, isNew, work, addTyped, page, close });
  // Gets `store` and not `save`, so the closing that `save` adds is not part of it.
  useDirtyGuard(form.isDirty, store);

  // If storing doesn't succeed, the form stays open with everything that was entered.
  const save = async () => {
    if (await store()) close();
  };

  // The same sum as in the foot of the table, so the notices and the total shown there can't
  // differ.
  const totalCost = entryCost(entry);
  // The purchase as it was before editing, for the notices to set against the entry as it is now.
  // A new one has nothing to compare with.
  const stored = isNew ? undefined : opened;
  const drawerNotice = work.drawerNotice(stored, { ...entry, totalCost });
  const countNotice = useCountNotice(stored, entry);

  // The fields, the table and the save button sit inside `PausedFields` and are disabled together
  // while `work.blocked` holds. The back link, the size grid and the question about unsaved
  // changes are outside it.
  return (
    <Page
      title={isNew ? "New Purchase" : "Edit Purchase"}
      subtitle="Enter supplier and stock details"
      back={{ label: backLabel, onClick: askAndClose }}
    >
      {work.panel}
      <section ref={page} className="card flex flex-1 flex-col">
        <PausedFields disabled={work.blocked} className="contents">
          <div className="purchase-heading">
            <FormPopupHeader
              icon={PackagePlus}
              title={isNew ? "New Purchase Order" : "Purchase Order"}
              note="Pick the supplier, then add the items received."
              onClose={askAndClose}
            />
          </div>
          <div className="grid flex-1 content-start gap-3 p-3.5">
            <EntryFields
              entry={entry}
              problems={problems}
              suppliers={catalogue.suppliers}
              change={(values) => edits.change(values, goods)}
            />
            {entry.status === "Received" && (
              <p className="text-sm text-muted">
                {"Marking this Received will increase stock for every matched item and write a "}
                {entry.paymentMode === "Credit" ? "supplier ledger credit" : "cash-book entry"}
                {` for ${rupees(totalCost)}.`}
              </p>
            )}
            {drawerNotice && <p className="text-warn">{drawerNotice}</p>}
            {countNotice && <p className="text-warn">{countNotice}</p>}
            <div className="flex items-center gap-2">
              <h2 className="flex-1 font-strong">Items</h2>
              {articles.length > 0 && (
                <Button size="sm" icon={Ruler} onClick={() => setSizing(true)}>
                  Add by Size
                </Button>
              )}
              <Button size="sm" icon={Plus} onClick={edits.addLine}>
                Add Row
              </Button>
            </div>
            <ErrorLine>{problems.items || ""}</ErrorLine>
            <EntryTable form={form} goods={goods} />
          </div>
          <footer className="purchase-bar">
            <Button onClick={askAndClose}>Cancel</Button>
            <Button
              variant="main"
              icon={Save}
              shortcut="F12"
              busy={work.busy}
              data-shortcut-action="form.save"
              onClick={save}
            >
              Save Purchase
            </Button>
          </footer>
        </PausedFields>
      </section>
      {isSizing && (
        <SizeGridEntry
          articles={articles}
          onAdd={(lines) => {
            // The grid hands over its lines all at once, and closing it lets scanned codes reach
            // the entry again.
            edits.receive(lines);
            setSizing(false);
          }}
          onClose={() => setSizing(false)}
        />
      )}
      <UnsavedChangesDialog
        open={isLeaving}
        description="What you have entered for this purchase is not saved yet."
        onSave={() => {
          // The question closes before saving starts, so after a failed save the form is in view
          // again. Discarding goes straight to `close` and stores nothing.
          setLeaving(false);
          return save();
        }}
        onDiscard={close}
        onCancel={() => setLeaving(false)}
      />
    </Page>
  );
}
