/*
 * Gives a batch a button that opens a small form, where the supplier is chosen and the return
 * saved. Saving sends the batch's whole shown stock with its cost value as one event through the
 * shop handle, and the claimed amount that comes back is what the success message names. The form
 * exists only while it is open, so its supplier choice and return id last from one opening to the
 * next closing. When a save fails, the step that closes the form isn't reached.
 */
import { X } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { localDay } from "../../../shared/day/businessDay";
import { returnToSupplier } from "../../../shared/events/supplierReturn";
import { momentId } from "../../../shared/ids";
import { costValue } from "../../../shared/money/costValue";
import { Refusal } from "../../../shared/refusal";
import { type CatalogueItem, useProducts } from "../../catalogue";
import { useAuth } from "../../core/auth";
import { type SupplierSummary, useSuppliers } from "../../core/providers/suppliers";
import { unclaimedText } from "../../core/shopServer/shopSubjects";
import type { Shop } from "../../core/shopServer/useShop";
import { showToast } from "../../core/showToast";
import { rupees } from "../../core/text/rupees";
import { supplierLabels } from "../../core/text/supplierLabels";
import {
  Button,
  FloatingPanel,
  IconButton,
  IconSelect,
  useAction,
  useFeatureGuard,
  useFocusReturn,
  usePressBeside,
} from "../../kit";
import { batchText } from "./expiryRows";

interface Props {
  batch: CatalogueItem;
  stock: Shop;
}

/** Sends the batch of a line back to where it came from; its form hangs from the button. */
export function ReturnToSupplier({ batch, stock }: Props) {
  const [isOpen, setOpen] = useState(false);
  const anchor = useRef<HTMLDivElement>(null);
  const close = () => setOpen(false);
  usePressBeside(anchor, isOpen, close);
  return (
    <div ref={anchor}>
      <Button
        variant="link"
        aria-label={`Return ${batchText(batch)}`}
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      >
        Return
      </Button>
      {isOpen && (
        <FloatingPanel label={`Return ${batch.name}`} className="p-2.5" onClose={close}>
          <ReturnForm batch={batch} stock={stock} onClose={close} />
        </FloatingPanel>
      )}
    </div>
  );
}

function ReturnForm({ batch, stock, onClose }: Props & { onClose(): void }) {
  const { productList } = useProducts();
  const suppliers = useSuppliers();
  // Matched to the suppliers by place in the options below, so both lists must keep the same
  // order.
  const labels = supplierLabels(suppliers);
  const userName = useAuth().user?.name || "Unknown";
  const may = useFeatureGuard("Inventory");
  const { busy, run } = useAction("The return could not be saved.", showToast.error);
  // Made once for each opening of the form, so a second try after a failure goes out under the
  // same id instead of looking like another return.
  const [id] = useState(() => momentId("SRT-", Date.now()));
  // Starts with the supplier of the batch's product, as text because a select holds text. If the
  // product isn't found or has no supplier, it is "" and the "Supplier…" option shows.
  const [supplierId, chooseSupplier] = useState(() =>
    String(productList.find(({ id }) => id === batch.headerId)?.supplierId ?? ""),
  );
  const value = costValue([batch]);
  const returnFocus = useFocusReturn();
  // Only the cleanup does anything: it runs when the form goes away, so focus is handed back
  // whether the return was saved, cancelled or left by a press beside it.
  useEffect(() => () => returnFocus(), [returnFocus]);

  // Resolves to the amount claimed. An answer without one is turned into a refusal, which skips
  // the success message and the closing in save. Only undefined is refused: a claim of 0 goes
  // through.
  const giveBack = async (supplier: SupplierSummary) => {
    const goods = { productId: batch.id, quantity: batch.stock, goods: batchText(batch), value };
    const returned = { id, supplier, ...goods, date: localDay(new Date()), user: userName };
    const { claimed } = await stock.perform(returnToSupplier, returned);
    if (claimed === undefined) throw new Refusal(unclaimedText({ supplier: supplier.name, amount: value }, id));
    return claimed;
  };
  // The right to edit and the supplier are checked before run starts, so nothing is sent when
  // either is missing. An id that is no longer among the suppliers counts as no choice.
  const save = () => {
    if (!may("edit")) return;
    const supplier = suppliers.find(({ id }) => id === supplierId);
    if (!supplier) return showToast.error("Choose the supplier");
    void run(async () => {
      const claimed = await giveBack(supplier);
      showToast.success(`${batch.stock} returned to ${supplier.name} · ${rupees(claimed)} claimed`);
      onClose();
    });
  };
  return (
    <div className="flex items-center gap-2">
      <IconSelect
        autoFocus
        aria-label={`Supplier of ${batch.name}`}
        className="control-sm"
        value={supplierId}
        onChange={(event) => chooseSupplier(event.currentTarget.value)}
      >
        <option value="">Supplier…</option>
        {suppliers.map(({ id }, place) => (
          <option key={id} value={id}>
            {labels[place]}
          </option>
        ))}
      </IconSelect>
      <Button size="sm" busy={busy} onClick={save}>
        {busy ? "Saving…" : `Return ${rupees(value)}`}
      </Button>
      <IconButton icon={X} label="Don't return" disabled={busy} onClick={onClose} />
    </div>
  );
}
