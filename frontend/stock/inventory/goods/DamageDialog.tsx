/*
 * Takes damaged goods out of stock through a form and then shows a short confirmation in its
 * place. The typed values are checked against the chosen item on every render, and `save` checks
 * them again before it sends one negative adjustment to the shop. Once that has succeeded, the
 * parent gets the activity and the form gives way to `DamageReported`, which closes itself after a
 * moment.
 */
import { CircleCheck, PackageX, TriangleAlert } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { changeStock } from "../../../../shared/events/stockChange";
import { DAMAGE } from "../../../../shared/events/stockChangeReasons";
import { roundQty } from "../../../../shared/money/quantities";
import type { CatalogueItem } from "../../../catalogue";
import { useAuth } from "../../../core/auth";
import type { Shop } from "../../../core/shopServer/useShop";
import { showToast } from "../../../core/showToast";
import {
  FormDialog,
  FormPopup,
  NumberField,
  SelectField,
  useAction,
  useFeatureGuard,
  useFocusReturn,
  useForm,
} from "../../../kit";
import { stockText } from "../../rules/stockText";
import type { StockActivity } from "./RecentActivity";
import { StockedItemSelect } from "./StockedItemSelect";

interface Props {
  items: readonly CatalogueItem[];
  stock: Shop;
  onDone(activity: StockActivity): void;
  onClose(): void;
}

/**
 * An option without a value of its own submits its text, so these words are what is saved as the
 * note of the adjustment. Rewording one changes what later entries say.
 */
const REASONS = [
  "Physical damage",
  "Water damage",
  "Expired / Expired shelf life",
  "Theft / Loss",
  "Manufacturing defect",
  "Other",
];

/** Writes damaged goods off. */
export function DamageDialog({ items, stock, onDone, onClose }: Props) {
  // With `||` an empty name also becomes "Unknown", which `??` would let through.
  const userName = useAuth().user?.name || "Unknown";
  // Made once for as long as the dialog is open, so a second submit or a retry after a failure
  // sends the same id again.
  const [id] = useState(() => crypto.randomUUID());
  const may = useFeatureGuard("Inventory");
  const form = useForm({ itemId: "", quantity: "", reason: "" });
  const action = useAction("The damage entry could not be saved.", showToast.error);
  const [isSaved, setSaved] = useState(false);
  // The form that the good news takes the place of can't be returned to.
  const returnFocus = useFocusReturn();
  // The effect does its work in the cleanup, when the dialog unmounts. It sits here and not in the
  // form because this component outlives the swap to the confirmation.
  useEffect(() => () => returnFocus(), [returnFocus]);
  const { quantity, reason, itemId } = form.values;
  const item = items.find(({ id }) => String(id) === itemId);
  // Measured against the total stock, godown included: with 10 in stock, 8 of them in the godown,
  // up to 10 can be written off. Exactly 10 still passes.
  const isTooMuch = item !== undefined && Number(quantity) > item.stock;
  // An empty quantity becomes 0 and unreadable text becomes NaN, and neither is above 0.
  const isComplete = item !== undefined && Number(quantity) > 0 && reason !== "";

  const save = () => {
    if (!may("edit") || !isComplete || isTooMuch) return;
    void action.run(async () => {
      const delta = -roundQty(Number(quantity));
      const damage = { productId: item.id, expectedStock: item.stock, delta, reason: DAMAGE, note: reason };
      // Everything below waits for this. If it rejects, no activity is reported and the form stays
      // open with what was typed.
      await stock.perform(changeStock, { id, adjustments: [damage], user: userName });
      onDone({ type: "damage", item, qty: delta, note: reason });
      setSaved(true);
    });
  };
  if (isSaved) return <DamageReported onClose={onClose} />;
  return (
    <FormDialog
      title="Report Damaged Stock"
      icon={PackageX}
      form={form}
      action={action}
      submitLabel="Report Damage"
      isDanger
      isIncomplete={!isComplete || isTooMuch}
      onSave={save}
      onClose={onClose}
    >
      <StockedItemSelect
        {...{ items, quantity }}
        value={itemId}
        onChoose={(itemId, packed) => form.change({ itemId, ...(packed && { quantity: packed }) })}
      />
      <div className="grid grid-cols-2 gap-3">
        {/* A chosen product leads on to its quantity. */}
        <NumberField
          key={itemId}
          autoFocus={itemId !== ""}
          label="Damaged Quantity"
          required
          decimals={3}
          placeholder="Number of damaged units"
          {...form.field("quantity")}
          error={isTooMuch && `Only ${stockText(item.stock, item)} available`}
        />
        <SelectField label="Damage Reason" required {...form.field("reason")}>
          <option value="">Select reason...</option>
          {REASONS.map((name) => (
            <option key={name}>{name}</option>
          ))}
        </SelectField>
      </div>
      {isComplete && (
        <div className="flex gap-2.5 rounded-md bg-warn-soft px-3 py-2 text-warn">
          <TriangleAlert size={16} className="mt-0.5 flex-none" aria-hidden />
          <div>
            <p className="font-strong">Write-off confirmation</p>
            <p>{`${stockText(quantity, item)} of ${item.name} will be permanently removed from stock.`}</p>
          </div>
        </div>
      )}
    </FormDialog>
  );
}

const SHOWN_MS = 1_500;

function DamageReported({ onClose }: Pick<Props, "onClose">) {
  // The timer calls the latest `onClose` without depending on it. As a dependency, a new function
  // from a rendering parent would start the wait afresh.
  const close = useEffectEvent(onClose);
  useEffect(() => {
    const timer = setTimeout(() => close(), SHOWN_MS);
    // Someone who closes the popup earlier unmounts it, and the timer must not call `onClose` a
    // second time.
    return () => clearTimeout(timer);
  }, []);
  return (
    <FormPopup title="Report Damaged Stock" icon={PackageX} onClose={onClose}>
      <div role="status" className="flex flex-col items-center gap-1 py-6 text-center">
        <CircleCheck size={40} className="mb-2 text-good" aria-hidden />
        <p className="text-lg font-strong">Damage Reported</p>
        <p className="text-muted">Stock has been written off and logged.</p>
      </div>
    </FormPopup>
  );
}
