/*
 * Asks for a quantity of loose goods in two fields that belong together, the weight and the amount
 * of money. Both live in one state, and typing in either builds the pair anew. The quantity to
 * sell is derived from that pair on each render and must lie above 0 and within the stock before
 * the button or Enter can add it. Keys pass through one handler on the dialog, which keeps most of
 * them from the screen behind it.
 */
import { Scale } from "lucide-react";
import { type KeyboardEvent, type MouseEvent, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { isAmount } from "../../../shared/catalogue/typedQuantity";
import { grouped } from "../../../shared/money/grouped";
import { wholeRupees } from "../../../shared/money/money";
import { roundQty } from "../../../shared/money/quantities";
import type { CatalogueItem } from "../../catalogue";
import { usePosShortcuts } from "../../core/settings/usePosShortcuts";
import { rupees } from "../../core/text/rupees";
import { Button, Dialog, DialogContent, DialogHeading, NumberField } from "../../kit";
import { firstWeighed, type LoosePrice, stepped, weighedQuantity, withAmount, withQuantity } from "./weighedQuantity";

interface Props {
  product: CatalogueItem;
  price: LoosePrice;
  onAdd(quantity: number): void;
  onClose(): void;
  /** Complete Sale was pressed: it goes on once the question is closed. */
  onCheckout(): void;
}

/** Asks how much of loose goods is sold, by weight or for how much money. */
export function QtyPrompt({ product, price, onAdd, onClose, onCheckout }: Props) {
  const { stock, onBill } = price;
  const unit = price.unit.toLowerCase();
  // The stock in price leaves out what is on the bill, so both are added for display: 48 and 2
  // read "50 kg in stock, 2 on this bill". Without any on the bill, the second part is dropped.
  const inStock = `${grouped(roundQty(stock + onBill))} ${unit} in stock${onBill > 0 ? `, ${grouped(onBill)} on this bill` : ""}`;
  const [weighed, setWeighed] = useState(() => firstWeighed(price));
  const value = weighedQuantity(weighed, price);
  // Compares with the stock alone, since what is on the bill is already taken off: with 48 left,
  // 48 passes and 49 does not.
  const isValid = value > 0 && value <= stock;
  const quantityField = useRef<HTMLInputElement>(null);
  const { checkout } = usePosShortcuts();

  // Checks again because Enter comes here without the button, whose disabled state would stop a
  // click.
  const add = () => isValid && onAdd(value);
  // The order matters: Escape and the checkout key leave before stopPropagation, everything else
  // ends at the dialog. A held checkout key does not ask for the checkout again.
  const pressKey = (event: KeyboardEvent) => {
    if (event.key === "Escape") return;
    if (event.key === checkout && !event.repeat) return onCheckout();
    event.stopPropagation();
    // Typed over the 1 that stands there, "half" and Enter must not sell one.
    if (isLetter(event) && isAllSelected(quantityField.current)) setWeighed({ quantity: "", amount: "" });
    // Undefined for any other key, and the arrows step the weight only while the cursor is in its
    // field.
    const change = { ArrowUp: 1, ArrowDown: -1 }[event.key] as 1 | -1 | undefined;
    if (change && event.target === quantityField.current) {
      // Drawn at once, because the selection below must cover the new number and not the one it
      // replaces.
      flushSync(() => setWeighed(stepped(weighed, change, price)));
      // What is typed next takes its place.
      quantityField.current?.select();
    } else if (event.key === "Enter" && !event.repeat && !isCloseButton(event.target)) add();
    else return;
    // Reached after a step or an Enter. It keeps the arrow from moving the cursor, and Enter on
    // the focused Add button from also clicking it, which would add twice.
    event.preventDefault();
  };

  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent
        aria-label={`Quantity of ${product.name}`}
        aria-labelledby={undefined}
        onKeyDown={pressKey}
        onMouseDown={keepInField}
        onOpenAutoFocus={(event) => {
          event.preventDefault();
          quantityField.current?.focus();
        }}
      >
        <div className="flex gap-3">
          <span className="round-icon round-icon-info">
            <Scale aria-hidden />
          </span>
          <DialogHeading title={product.name} description={`${rupees(price.rate)} per ${unit} · ${inStock}`} />
        </div>
        <div className="grid grid-cols-2 gap-3">
          <NumberField
            ref={quantityField}
            label={`Quantity (${unit})`}
            decimals={3}
            value={weighed.quantity}
            isRead={(text) => isAmount(text, price)}
            onChange={(typed) => setWeighed(withQuantity(typed, price))}
          />
          <NumberField
            label="Amount (Rs.)"
            value={weighed.amount}
            onChange={(typed) => setWeighed(withAmount(typed, price))}
          />
        </div>
        {value > stock && <p role="alert" className="mt-2 text-bad">{`Only ${inStock}`}</p>}
        <Button variant="main" size="lg" className="mt-4 w-full" disabled={!isValid} onClick={add}>
          {`Add ${value > 0 ? `${value} ${unit} ` : ""}— ${rupees(wholeRupees(value > 0 ? price.costOf(value) : 0))}`}
        </Button>
      </DialogContent>
    </Dialog>
  );
}

/** After a press beside the fields, a typed weight would be lost, and Enter would sell the one unit that stood there. */
function keepInField(press: MouseEvent): void {
  if (press.target instanceof Element && !press.target.closest("input, button")) press.preventDefault();
}

/**
 * Exactly one letter of any script, so named keys such as "Enter" do not match, nor does a
 * shortcut such as Ctrl+A.
 */
const isLetter = ({ key, ctrlKey, altKey, metaKey }: KeyboardEvent) =>
  /^\p{L}$/u.test(key) && !ctrlKey && !altKey && !metaKey;

/**
 * An empty field with the cursor in it counts as well, as its selection runs from 0 to 0.
 */
const isAllSelected = (field: HTMLInputElement | null) =>
  field !== null &&
  field === document.activeElement &&
  field.selectionStart === 0 &&
  field.selectionEnd === field.value.length;

/**
 * Enter on the close button has to close the dialog and must not sell the weight.
 */
const isCloseButton = (target: EventTarget) =>
  target instanceof Element && target.closest("[data-popup-close]") !== null;
