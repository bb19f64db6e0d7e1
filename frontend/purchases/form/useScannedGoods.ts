import { useEffect, useEffectEvent } from "react";
import { flushSync } from "react-dom";
import type { PurchaseLine } from "../../../shared/records/purchase";
import { useWorkTabActive } from "../../frame/kit";
import { KeyBurst } from "../../sale";
import { lineOf } from "./purchaseEntry";
import type { PurchaseGoods } from "./purchaseGoods";
import { TypedAmount } from "./typedAmount";

/** Marks a field into which codes are scanned that are none of the shop's goods. */
export const OTHER_CODES = { "data-other-codes": "" } as const;

/**
 * Takes what a scanner types as goods that have come, wherever the cursor stands: a code must neither become a quantity,
 * nor may its Enter press a button. Only a text of several lines keeps all that is scanned into it.
 */
export function useScannedGoods(isOn: boolean, goods: PurchaseGoods, onScan: (line: PurchaseLine) => void): void {
  const isShown = useWorkTabActive();
  const isActive = isOn && isShown;
  const isKnown = useEffectEvent((code: string) => goods.find(code) !== undefined);
  const take = useEffectEvent((code: string) => {
    const item = goods.find(code);
    onScan(item ? lineOf(item) : { productId: null, name: code, sku: "", qty: 1, cost: 0 });
  });

  useEffect(() => {
    if (!isActive) return;
    const burst = new KeyBurst();
    const amount = new TypedAmount();
    const press = (event: KeyboardEvent) => {
      if (event.isComposing || event.key === "Shift" || event.target instanceof HTMLTextAreaElement) return;
      const field = event.target instanceof HTMLInputElement ? event.target : undefined;
      const isCharacter = event.key.length === 1 && !event.ctrlKey && !event.altKey && !event.metaKey;
      if (isCharacter) {
        amount.add(field);
        return burst.add({ key: event.key, at: event.timeStamp, field, before: field?.value });
      }
      const quick = event.key === "Enter" && burst.scanBefore(event.timeStamp, isKnown);
      burst.end();
      if (event.key !== "Enter") return;
      const scan = quick && isKnown(quick.code) ? quick : (amount.scanAtEnd(field, isKnown) ?? quick);
      if (!scan || (field?.hasAttribute("data-other-codes") && !isKnown(scan.code))) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      flushSync(() => {
        for (const [typedInto, before] of scan.typedInto) typeInto(typedInto, before);
      });
      take(scan.code);
    };
    window.addEventListener("keydown", press, { capture: true });
    return () => window.removeEventListener("keydown", press, { capture: true });
  }, [isActive]);
}

const setValue = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set;

/** Changes a field as typing does, so that its screen hears of it. */
function typeInto(field: HTMLInputElement, text: string): void {
  setValue?.call(field, text);
  field.dispatchEvent(new Event("input", { bubbles: true }));
}
