/*
 * Takes one entry for a supplier's account and sends it one of two ways: through `shop.supplier`
 * when a shop is given, or else through the ledger's `addTxn`. Either way the dialog closes only
 * after the entry has gone through. While the shop is blocked it draws nothing but stays mounted,
 * which is what keeps the typed values.
 */
import { BookOpen } from "lucide-react";
import { useState } from "react";
import { currentBusinessDay } from "../../core/providers/businessDayClient";
import { useLedger } from "../../core/providers/ledger";
import { showToast } from "../../core/showToast";
import { entryProblems, entryRow, TXN_TYPES } from "../../customers";
import {
  DateField,
  FormDialog,
  NumberField,
  Segments,
  SelectField,
  TextField,
  useAction,
  useFeatureGuard,
  useForm,
} from "../../frame/kit";
import type { ShopPurchases } from "../rules/useShopPurchases";
import { rupees } from "../rupees";
import { isMoney, newSupplierEntry, supplierAction, typeLabel, withType } from "./supplierEntry";

/**
 * Offered only where the user may choose the side. For money types on the shop server the choice
 * is left out of the form.
 */
const SIDES = [
  { value: "debit", text: "Debit (Payment)", tone: "good" },
  { value: "credit", text: "Credit (Purchase)", tone: "bad" },
] as const;

interface Props {
  supplierId: string;
  /** Where the shop server keeps the accounts, the entry goes there. */
  shop: ShopPurchases | null;
  onClose(): void;
}

/** Adds a row to a supplier's account by hand, most often a payment. */
export function SupplierEntryDialog({ supplierId, shop, onClose }: Props) {
  const { addTxn } = useLedger();
  const may = useFeatureGuard("Suppliers");
  const form = useForm(newSupplierEntry(currentBusinessDay()), entryProblems);
  // `busy` also keeps the dialog in view during its own sending: a request under way makes the
  // shop blocked, and the form would otherwise vanish in the middle of a save.
  const action = useAction("Supplier payment could not be saved.", showToast.error);
  // Made once for each mounted dialog, so another try after a failure carries the same id. Only
  // `addTxn` gets it; the shop server's action is built without it.
  const [id] = useState(() => crypto.randomUUID());
  const { type, side } = form.values;
  const isShared = shop !== null;

  // The right is checked before the action starts. If sending throws, `onClose` is skipped and the
  // form stays open with its values.
  const save = () => {
    if (!may("account")) return;
    void action.run(async () => {
      if (shop) await sendEntry(shop.supplier);
      else await addTxn({ ...entryRow(supplierId, form.values), id, party: "supplier" });
      onClose();
    });
  };
  // A negative balance means the supplier now holds money of the shop. An answer of -200000 paisa
  // after a payment warns of a credit of 2000 rupees, as the sign is turned and the sum divided by
  // 100. An answer without a balance counts as 0 and gives no warning.
  const sendEntry = async (send: ShopPurchases["supplier"]) => {
    const { balancePaisa = 0 } = await send(supplierAction(supplierId, form.values));
    if (type === "payment" && balancePaisa < 0) {
      showToast.warning(`Payment recorded. Supplier credit is ${rupees(-balancePaisa / 100)}.`);
    }
  };
  // What was typed waits here until the shop server can be asked again.
  if (shop?.blocked && !action.busy) return null;
  return (
    <FormDialog
      title="Add Transaction"
      icon={BookOpen}
      dismissOnOverlay
      form={form}
      action={action}
      submitLabel="Save Transaction"
      onSave={save}
      onClose={onClose}
    >
      <div className="grid grid-cols-2 gap-3">
        <DateField label="Date" {...form.field("date")} />
        <SelectField label="Type" value={type} onChange={(chosen) => form.change(withType(chosen))}>
          {TXN_TYPES.map((each) => (
            <option key={each} value={each}>
              {typeLabel(each, isShared)}
            </option>
          ))}
        </SelectField>
      </div>
      <TextField label="Ref No (optional)" placeholder="e.g. PO-005, PMT-010" {...form.field("refNo")} />
      <TextField label="Description" placeholder="Transaction details…" {...form.field("description")} />
      <div className="grid grid-cols-2 gap-3">
        <NumberField label="Amount (Rs.)" placeholder="0" {...form.field("amount")} />
        {!(isShared && isMoney(type)) && (
          <div>
            <p className="field-label">Side</p>
            <Segments label="Side" choices={SIDES} value={side} onChange={(chosen) => form.change({ side: chosen })} />
          </div>
        )}
      </div>
    </FormDialog>
  );
}
