/*
 * Draws the form of one stock adjustment, while its content lives in the parent: typed texts,
 * chosen item and label switch come in as props, and each edit goes back through a callback. The
 * chosen kind decides what stands beside the quantity: cost and supplier for an addition, a reason
 * for a removal. Scanning or choosing a product runs through `ItemSelect`, which may fill in the
 * quantity too. Saving is left to the parent, and the button waits until `isComplete` agrees.
 */
import { type LucideIcon, Package, PackageMinus, PackagePlus, Tags } from "lucide-react";
import { type FormEvent, useMemo, useState } from "react";
import { RETURNED_TO_SUPPLIER } from "../../../shared/events/stockChangeReasons";
import { roundQty } from "../../../shared/money/quantities";
import { type CatalogueItem, itemTitle, ProductImage, STOCK_INKS, stockStatus } from "../../catalogue";
import { useBusinessType } from "../../core/settings";
import {
  Button,
  classes,
  FormCardTitle,
  FormSection,
  NumberField,
  PausedFields,
  SelectField,
  Switch,
  TextAreaField,
  TextField,
} from "../../kit";
import { stockText } from "../rules/stockText";
import { ScannedItemSelect } from "../scans/ScannedItemSelect";
import { BarcodeBox } from "./BarcodeBox";
import {
  isComplete,
  isTooMuch,
  needsSlip,
  removalReasons,
  type TypedAdjustment,
  typedQuantity,
} from "./typedAdjustment";
import { useLiveItems } from "./useLiveItems";
import "./adjustment.css";

interface Props {
  typed: TypedAdjustment;
  onType(changes: Partial<TypedAdjustment>): void;
  item: CatalogueItem | undefined;
  /**
   * Gets `undefined` when the choice is emptied.
   */
  onChoose(itemId: number | undefined): void;
  /** Whether labels are offered for what is added. */
  hasLabels: boolean;
  onLabels(hasLabels: boolean): void;
  /** Nothing can be saved now. */
  disabled: boolean;
  busy: boolean;
  onSave(): void;
  onCancel(): void;
}

/**
 * `as const` keeps each kind a literal, so that it fits `TypedAdjustment`. The tone ends up in a
 * class name, such as "tone-emerald".
 */
const KINDS = [
  { kind: "add", title: "Add Stock", note: "Found or counted goods", Icon: PackagePlus, tone: "emerald" },
  { kind: "remove", title: "Remove Stock", note: "Write off or correction", Icon: PackageMinus, tone: "red" },
] as const;

export function AdjustmentForm({
  typed,
  onType,
  item,
  onChoose,
  hasLabels,
  onLabels,
  disabled,
  busy,
  onSave,
  onCancel,
}: Props) {
  // Turns true once and never back. A later pause therefore leaves the key of the fields alone,
  // and they aren't drawn anew in the middle of the work.
  const [canBegin, setCanBegin] = useState(!disabled);
  // React allows a component to set its own state while it renders, if a condition ends it: the
  // next pass has `canBegin` true and goes by.
  if (!disabled && !canBegin) setCanBegin(true);
  // The save button names the quantity only above zero: "Add 5 Units", but "Add Units" while the
  // field is empty.
  const quantity = typedQuantity(typed);
  const isAddition = typed.kind === "add";
  // Ties a field to the text of the same name. `kind` is left out, as the cards set it and nobody
  // types it.
  const field = (name: Exclude<keyof TypedAdjustment, "kind">) => ({
    value: typed[name],
    onChange: (text: string) => onType({ [name]: text }),
  });
  // Without `preventDefault` the browser would send the form itself and load the page again. Enter
  // in a field comes this way too, not only the button.
  const submit = (event: FormEvent) => {
    event.preventDefault();
    onSave();
  };

  return (
    <form onSubmit={submit} className="mx-auto w-full max-w-3xl">
      {/* Drawn anew once it can first be used: only then does a field take the cursor. */}
      <PausedFields key={String(canBegin)} disabled={disabled} className="grid min-w-0 gap-2.5">
        <fieldset aria-label="Kind of adjustment" className="grid grid-cols-2 gap-2.5">
          {KINDS.map(({ kind, ...card }) => (
            <KindCard key={kind} {...card} isChosen={kind === typed.kind} onChoose={() => onType({ kind })} />
          ))}
        </fieldset>
        <FormSection icon={Package} title="Product Details">
          <ItemSelect {...{ typed, onType, item, onChoose }} />
          {item && <ChosenItem item={item} />}
          <div className="grid grid-cols-3 gap-2.5">
            {/* A chosen product leads on to its quantity. */}
            <QuantityField key={item?.id} typed={typed} item={item} {...field("quantity")} />
            {isAddition ? (
              <>
                <NumberField label="Cost Price (Rs.) (optional)" placeholder="0" {...field("cost")} />
                <TextField
                  label="Supplier (optional)"
                  placeholder="Supplier name..."
                  hint="Enter a delivery in Purchases: from here, no account hears of it."
                  {...field("supplier")}
                />
              </>
            ) : (
              <div className="col-span-2">
                <ReasonField {...field("reason")} />
              </div>
            )}
          </div>
          <NoteField needsSlip={needsSlip(typed)} {...field("note")} />
        </FormSection>
        {isAddition && (
          <section className="form-section flex items-center justify-between gap-4">
            <div className="grid gap-2.5">
              <FormCardTitle icon={Tags}>Print Barcode Labels</FormCardTitle>
              <Switch
                label="Print barcode labels after adjustment"
                hint={hasLabels && item ? "Labels will be ready to print after you save" : undefined}
                checked={hasLabels}
                onChange={onLabels}
              />
            </div>
            {hasLabels && item && <BarcodeBox value={item.barcode || item.sku} name={item.name} />}
          </section>
        )}
        <div className="card sticky bottom-0 z-10 flex justify-end gap-2 px-3.5 py-2">
          <Button onClick={onCancel}>Cancel</Button>
          <Button
            type="submit"
            variant={isAddition ? "main" : "danger"}
            busy={busy}
            data-shortcut-action="form.save"
            disabled={!isComplete(typed, item)}
          >
            {[isAddition ? "Add" : "Remove", quantity > 0 && quantity, "Units"].filter(Boolean).join(" ")}
          </Button>
        </div>
      </PausedFields>
    </form>
  );
}

interface KindCardProps {
  title: string;
  note: string;
  Icon: LucideIcon;
  tone: string;
  isChosen: boolean;
  onChoose(): void;
}

/**
 * A button inside a form submits it unless its type says otherwise, so choosing a kind needs
 * `type="button"`. The class names are the same for a chosen and an unchosen card: `aria-pressed`
 * alone tells them apart.
 */
function KindCard({ title, note, Icon, tone, isChosen, onChoose }: KindCardProps) {
  return (
    <button
      type="button"
      aria-pressed={isChosen}
      onClick={onChoose}
      className={classes("card adjustment-kind", `tone tone-${tone}`)}
    >
      <Icon size={20} aria-hidden />
      <span>
        <span className="block font-strong">{title}</span>
        <span className="text-sm text-muted">{note}</span>
      </span>
    </button>
  );
}

/**
 * Offers the live items for choosing or scanning. The field works with texts, so an id becomes a
 * string on the way in and a number again on the way out.
 */
function ItemSelect({ typed, onType, item, onChoose }: Pick<Props, "typed" | "onType" | "item" | "onChoose">) {
  const items = useLiveItems();
  // The list is built again only when the items change, not at each letter typed elsewhere in the
  // form. `sharedName` is filled only for an item with a serial.
  const options = useMemo(
    () =>
      items.map((each) => ({
        value: String(each.id),
        label: `${itemTitle(each)} — ${each.sku} (Current: ${stockText(each.stock, each)})`,
        code: each.gtin,
        sharedName: each.serial && each.name,
      })),
    [items],
  );
  return (
    <ScannedItemSelect
      label="Select Product"
      placeholder="Choose a product..."
      {...{ items, options }}
      value={item ? String(item.id) : ""}
      quantity={typed.quantity}
      onChoose={(id, packed) => {
        // An empty text must become `undefined`: `Number("")` is 0 and would pass for an id.
        onChoose(id ? Number(id) : undefined);
        // A quantity comes along only with some scans. Without one, the quantity already typed
        // stays as it is.
        if (packed) onType({ quantity: packed });
      }}
    />
  );
}

function ChosenItem({ item }: { item: CatalogueItem }) {
  return (
    <div className="flex items-center gap-3 rounded-md bg-soft p-2.5">
      <ProductImage src={item.image} className="size-11 flex-none rounded-md object-cover" />
      <div className="min-w-0 flex-1">
        <p className="truncate font-strong">{itemTitle(item)}</p>
        <p className="truncate text-sm text-muted">{`${item.sku} · ${item.category}`}</p>
      </div>
      <div className="text-right">
        <p className={classes("text-lg font-strong", STOCK_INKS[stockStatus(item)])}>{stockText(item.stock, item)}</p>
        <p className="text-sm text-muted">current stock</p>
      </div>
    </div>
  );
}

interface TypedFieldProps {
  value: string;
  onChange(text: string): void;
}

/**
 * Previews the stock that the adjustment would leave: from 10, a quantity of 5 gives 15 when added
 * and 5 when removed. The parent uses the item's id as the key, so each newly chosen item mounts
 * this field afresh and `autoFocus` works again.
 */
function QuantityField({ typed, item, ...field }: TypedFieldProps & Pick<Props, "typed" | "item">) {
  const quantity = typedQuantity(typed);
  const isAddition = typed.kind === "add";
  const isOver = item !== undefined && isTooMuch(typed, item);
  // Sums of fractions leave a tail in floating point, as 0.1 + 0.2 = 0.30000000000000004 does, so
  // the result is rounded. The 0 for a missing item is never shown, as the hint needs an item.
  const newStock = roundQty((item?.stock ?? 0) + (isAddition ? quantity : -quantity));
  return (
    <NumberField
      label="Quantity"
      required
      decimals={3}
      placeholder="0"
      autoFocus={item !== undefined}
      {...field}
      error={isOver && `Only ${stockText(item.stock, item)} available`}
      hint={
        quantity > 0 &&
        item && (
          <span className={isAddition ? "text-good" : "text-bad"}>{`New stock: ${stockText(newStock, item)}`}</span>
        )
      }
    />
  );
}

const UNCLAIMED =
  "This changes the stock alone. Enter the claim in the supplier's ledger, or lower the quantity in the purchase instead.";

/**
 * The reasons depend on the kind of business. An option without a `value` gives its text as the
 * value, so the hint about the supplier's claim appears only while the listed wording equals
 * `RETURNED_TO_SUPPLIER`.
 */
function ReasonField(field: TypedFieldProps) {
  const { id } = useBusinessType();
  return (
    <SelectField
      label="Removal Reason"
      required
      hint={field.value === RETURNED_TO_SUPPLIER ? UNCLAIMED : undefined}
      {...field}
    >
      <option value="">Select reason...</option>
      {removalReasons(id).map((reason) => (
        <option key={reason}>{reason}</option>
      ))}
    </SelectField>
  );
}

/**
 * Both variants edit the same `note`, so what was typed stays when another reason changes the
 * label. The prop gets a new name here because `needsSlip` is also an imported function.
 */
function NoteField({ needsSlip: isSlip, ...field }: TypedFieldProps & { needsSlip: boolean }) {
  return isSlip ? (
    <TextAreaField
      label="Sample slip no and inspector"
      required
      rows={2}
      placeholder="Intimation slip no, inspector name; one sealed portion stays with the shop (Pesticides Ordinance s.17)"
      {...field}
    />
  ) : (
    <TextAreaField label="Notes (optional)" rows={2} placeholder="Additional details..." {...field} />
  );
}
