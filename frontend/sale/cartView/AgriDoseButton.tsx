import { useState } from "react";
import type { CartLine } from "../../../shared/records/sale";
import { doseQuantity } from "../../agri";
import { showToast } from "../../core/showToast";
import { Button, classes, OWN_ESCAPE } from "../../kit";
import { cartLineAround } from "./cartPlaces";

interface Props {
  item: CartLine;
  /** Sets the item's quantity in all its batches, and answers the one that it has then. */
  onSetQty(quantity: number): number;
}

/** Works out from a field's acres how much of an item it needs. */
export function AgriDoseButton({ item, onSetQty }: Props) {
  const [isOpen, setOpen] = useState(false);
  const [acres, setAcres] = useState("");

  if (!isOpen) {
    return (
      <Button size="sm" tabIndex={-1} className="dose-button" onClick={() => setOpen(true)}>
        Acres
      </Button>
    );
  }

  const result = acres
    ? doseQuantity({
        acres: Number(acres),
        dose: item.agri?.dose ?? "",
        packSize: item.agri?.packSize ?? "",
        unit: item.unit?.trim() ?? "",
        loose: item.loose === true,
      })
    : null;

  const close = (control: Element) => {
    setOpen(false);
    cartLineAround(control)?.focus();
  };
  const apply = (control: Element) => {
    if (!result) return;
    if ("error" in result) return showToast.error(result.error);
    const set = onSetQty(result.quantity);
    if (set < result.quantity) showToast.warning(`Only ${set} in stock — ${result.explanation}`);
    else showToast.success(result.explanation);
    setAcres("");
    close(control);
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: presses inside don't make the line take the focus
    <span
      className="inline-flex max-w-full flex-wrap items-center gap-1.5 align-middle"
      {...{ [OWN_ESCAPE]: true }}
      onClick={(event) => event.stopPropagation()}
      onKeyDown={(event) => {
        const isEscape = event.key === "Escape";
        if (!isEscape && (event.key !== "Enter" || !(event.target instanceof HTMLInputElement))) return;
        event.preventDefault();
        event.stopPropagation();
        if (isEscape) close(event.currentTarget);
        else apply(event.currentTarget);
      }}
    >
      <label className="inline-flex items-center gap-1.5">
        Acres
        <input
          // biome-ignore lint/a11y/noAutofocus: opened by a press of its button
          autoFocus
          type="number"
          min={0}
          step={0.5}
          aria-label={`Acres for ${item.name}`}
          value={acres}
          onChange={(event) => setAcres(event.currentTarget.value)}
          className="control control-sm w-16"
        />
      </label>
      {result && (
        <span className={classes("error" in result && "text-bad")}>
          {"error" in result ? result.error : result.explanation}
        </span>
      )}
      <Button size="sm" tabIndex={-1} className="dose-button" onClick={(event) => apply(event.currentTarget)}>
        Set qty
      </Button>
      <Button
        size="sm"
        tabIndex={-1}
        aria-label="Close dose calculator"
        className="dose-button"
        onClick={(event) => close(event.currentTarget)}
      >
        Cancel
      </Button>
    </span>
  );
}
