/*
 * Moves goods between the shop and its godown, or explains that the godown is off. `TransferForm`
 * keeps the typed values, checks them with the rules in `transfer.ts` and sends one transfer to
 * the shop. After it is saved, a toast offers the slip, the parent gets the activity and the
 * dialog closes. The slip is built later from the saved record, found by the id that the form gave
 * the transfer.
 */
import { ArrowLeftRight, Warehouse } from "lucide-react";
import { useState } from "react";
import { useNavigate } from "react-router";
import { isMoveOf, transferGoods } from "../../../../shared/events/godownTransfer";
import { roundQty } from "../../../../shared/money/quantities";
import { Refusal } from "../../../../shared/refusal";
import type { CatalogueItem } from "../../../catalogue";
import { useAuth } from "../../../core/auth";
import { useGodownSettings } from "../../../core/settings";
import type { Shop } from "../../../core/shopServer/useShop";
import { showFailure } from "../../../core/showFailure";
import { showToast } from "../../../core/showToast";
import { sharedRows } from "../../../core/store/storeClient";
import {
  Button,
  FormDialog,
  FormPopup,
  NumberField,
  PopupButtons,
  SelectField,
  TextField,
  useAction,
  useFeatureGuard,
  useForm,
} from "../../../kit";
import { stockText } from "../../rules/stockText";
import { printSlip } from "../../slips/printSlip";
import { transferSlipHtml } from "../../slips/transferSlip";
import type { StockActivity } from "./RecentActivity";
import { StockedItemSelect } from "./StockedItemSelect";
import { availableIn, isTransferReady, NO_TRANSFER, type Place, transferOf } from "./transfer";

interface Props {
  items: readonly CatalogueItem[];
  stock: Shop;
  onDone(activity: StockActivity): void;
  onClose(): void;
}

/** Carries goods between the shop and its godown. */
export function TransferDialog(props: Props) {
  const { enabled } = useGodownSettings();
  // The form is a component of its own, so its id and values exist just while the godown is on.
  return enabled ? <TransferForm {...props} /> : <GodownIsOff onClose={props.onClose} />;
}

function TransferForm({ items, stock, onDone, onClose }: Props) {
  const { user } = useAuth();
  const may = useFeatureGuard("Inventory");
  // Stays the same for as long as the form is open, so a retry repeats the same transfer id. The
  // slip is later looked up by it too.
  const [id] = useState(() => crypto.randomUUID());
  const form = useForm(NO_TRANSFER);
  const action = useAction("The transfer could not be saved.", showToast.error);
  const godownName = useGodownSettings().name;
  const places = { shop: "Shop", godown: godownName };
  const { values, field } = form;
  const { from, to, quantity, note } = values;
  const item = items.find(({ id }) => String(id) === values.itemId);
  // Undefined until a product is chosen, whereas 0 is a real amount, so the next check compares
  // with undefined instead of testing for truth.
  const available = item && availableIn(item, from);
  const isTooMuch = available !== undefined && Number(quantity) > available;
  // Names are for reading only. A godown may be called "Shop" as well, which gives "Shop → Shop",
  // so the rules compare `from` and `to` instead.
  const route = `${places[from]} → ${places[to]}`;

  const save = () => {
    // `isTransferReady` is also a type guard: past this line `item` is known to be defined, which
    // the code below relies on.
    if (!may("edit") || !isTransferReady(values, item)) return;
    void action.run(async () => {
      // `transferOf` runs before `perform` is called and throws for a fraction of a unit that is
      // not loose. Doing so inside `run` makes the refusal a failure of the action, and nothing is
      // sent. So 1.5 passes the readiness check but stops here.
      await stock.perform(transferGoods, { id, ...transferOf(values, item), user: user?.name || "Unknown" });
      const qty = roundQty(Number(quantity));
      // The callback holds on to the id and the item, so the slip can still be asked for after the
      // dialog has closed.
      const printing = { label: "Print slip", onClick: () => printTransferSlip(id, item) };
      showToast.todo(`${qty} ${item.name} moved to ${places[to]}`, printing, 10_000);
      // The quantity is positive here, unlike that of damage, as the goods remain in stock. An
      // empty note is dropped, so no " · " is left hanging after the route.
      onDone({ type: "transfer", item, qty, note: [route, note].filter(Boolean).join(" · ") });
      // Comes last and only after success, so a failed transfer keeps the form and its values.
      onClose();
    });
  };
  // Leaves the one place that isn't `from`. Setting "From" to the shop while "To" is the shop
  // makes both equal; the extra "Select place..." option then holds that value, and the form stays
  // incomplete until the godown is picked.
  const otherPlaces = (Object.keys(places) as Place[]).filter((place) => place !== from);
  return (
    <FormDialog
      title="Stock Transfer"
      icon={ArrowLeftRight}
      form={form}
      action={action}
      submitLabel="Confirm Transfer"
      isIncomplete={!isTransferReady(values, item)}
      onSave={save}
      onClose={onClose}
    >
      <StockedItemSelect
        {...{ items, quantity }}
        value={values.itemId}
        onChoose={(itemId, packed) => form.change({ itemId, ...(packed && { quantity: packed }) })}
      />
      <div className="grid grid-cols-2 gap-3">
        <SelectField label="From" {...field("from")}>
          <option value="shop">{places.shop}</option>
          <option value="godown">{places.godown}</option>
        </SelectField>
        <SelectField label="To" {...field("to")}>
          {from === to && <option value={to}>Select place...</option>}
          {otherPlaces.map((place) => (
            <option key={place} value={place}>
              {places[place]}
            </option>
          ))}
        </SelectField>
      </div>
      <p className="text-sm text-muted">
        {`Moves stock between the shop and the ${godownName.toLowerCase()}. The total stock stays the same.`}
      </p>
      {/* A chosen product leads on to its quantity. */}
      <NumberField
        key={values.itemId}
        autoFocus={values.itemId !== ""}
        label="Quantity"
        required
        decimals={3}
        placeholder="Quantity to transfer"
        {...field("quantity")}
        error={
          isTooMuch &&
          item &&
          `Only ${stockText(available, item)} available in the ${from === "shop" ? "shop" : godownName.toLowerCase()}`
        }
      />
      <TextField label="Note (optional)" placeholder="Transfer reason..." {...field("note")} />
      {item && quantity && from !== to && (
        <p className="rounded-md bg-soft px-3 py-2">{`${stockText(quantity, item)} of ${item.name}: ${route}`}</p>
      )}
    </FormDialog>
  );
}

/**
 * Nothing waits for the printing, so its failures are caught here and shown instead of being lost.
 */
function printTransferSlip(transferId: string, { name, variantLabel, unit }: CatalogueItem): void {
  printSlip(({ shop, godownName, fontCss }) => {
    // Read when the slip is asked for, not when the transfer is saved, because the record may
    // reach the shared rows later than the toast appears.
    const move = sharedRows("pos_godown_moves").find(isMoveOf(transferId));
    if (!move) throw new Refusal("The transfer is not in this PC's records yet. Try again in a moment.");
    return transferSlipHtml(move, { name, label: variantLabel, unit }, shop, godownName, fontCss);
  }).catch((error) => showFailure(error, "The transfer slip could not be printed."));
}

function GodownIsOff({ onClose }: Pick<Props, "onClose">) {
  const navigate = useNavigate();
  return (
    <FormPopup
      title="Stock Transfer"
      icon={Warehouse}
      onClose={onClose}
      footer={
        <PopupButtons>
          <Button onClick={onClose}>Close</Button>
          <Button
            variant="main"
            onClick={() => {
              onClose();
              navigate("/settings?tab=pos");
            }}
          >
            Open POS Settings
          </Button>
        </PopupButtons>
      }
    >
      <h3 className="font-strong">Transfers are between the shop and the godown</h3>
      <p className="text-muted">
        Godown stock is off. Turn it on in Settings → POS Settings to keep separate shop and godown stock and move goods
        between them.
      </p>
    </FormPopup>
  );
}
