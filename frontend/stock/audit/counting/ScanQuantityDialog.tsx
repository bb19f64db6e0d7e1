/*
 * Asks for the amount of a scanned item whenever the scan hook has something in asked, and shows
 * nothing otherwise. Typing writes the text back through ask, confirm takes it over into the
 * count, and ask(null) closes the popup. All state is the hook's, so this component only shows and
 * forwards it.
 */
import { ScanBarcode } from "lucide-react";
import { type FormEvent, useId } from "react";
import { formatQty } from "../../../../shared/money/quantities";
import { type CatalogueItem, expiryText, type ScaleLabel } from "../../../catalogue";
import { formatMoney, formatUnitPrice } from "../../../core/text/rupees";
import { FormPopup, FormPopupFooter, NumberField } from "../../../kit";
import type { CountScans } from "./useCountScans";

interface Props {
  scans: CountScans;
  /** The place that is counted, where there are two. */
  place: string;
}

/** Why a scale's label doesn't say how much there is. */
function labelText({ price, discount, unit, loose }: CatalogueItem, { rupees }: ScaleLabel): string {
  // No amount in rupees means that the label can't be turned into a quantity, so the text just
  // asks for it.
  if (!rupees) return `Sold by ${unit}, which the scale's label can't say. Enter how much it is.`;
  // The quantity rests on today's price after discount. A label of ₹50 at ₹100 per kg means 0.5
  // kg, but if the packet was labelled at ₹125 it holds only 0.4 kg, hence the advice to check.
  const today = formatUnitPrice(price - discount, { unit, loose });
  const check = `If the packet was labelled at another price, ${loose ? "weigh it" : "count what is in it"}.`;
  return `The label says ${formatMoney(rupees)}: it is so much at today's price of ${today}. ${check}`;
}

/** Asks how many of a scanned item there are. */
export function ScanQuantityDialog({ scans: { asked, ask, countedOf, confirm }, place }: Props) {
  // Must stay above the early return, since hooks have to run in the same order on every render.
  // The id ties the submit button in the footer to the form.
  const id = useId();
  if (!asked) return null;
  const { item, quantity, label } = asked;
  // What is already counted of this item; above zero, the note warns that the new amount is added
  // and doesn't replace it.
  const counted = countedOf(item);
  const close = () => ask(null);
  const submit = (event: FormEvent) => {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    confirm();
  };
  return (
    <FormPopup
      key={item.id}
      size="sm"
      icon={ScanBarcode}
      label="Quantity counted"
      title={item.name}
      note={[item.sku, expiryText(item.expiry)].filter(Boolean).join(" · ")}
      onClose={close}
      footer={
        <FormPopupFooter
          label="Confirm"
          submitProps={{ type: "submit", form: id, "data-shortcut-action": "form.save" }}
          onCancel={close}
        />
      }
    >
      <form id={id} onSubmit={submit}>
        <NumberField
          label={`Quantity Counted${place && ` (${place})`}`}
          decimals={3}
          value={quantity}
          onChange={(text) => ask({ ...asked, quantity: text })}
        />
        {label && <p className="mt-2">{labelText(item, label)}</p>}
        {counted > 0 && (
          <p className="text-sm text-muted">{`${formatQty(counted, "")} counted already. What you enter is added.`}</p>
        )}
      </form>
    </FormPopup>
  );
}
