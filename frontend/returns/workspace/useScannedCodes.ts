import { useEffect, useEffectEvent } from "react";
import { flushSync } from "react-dom";
import { useProducts } from "../../catalogue";
import { useWorkTabActive } from "../../frame/kit";
import { findByCode, KeyBurst } from "../../sale";

/** Marks a field that takes scans by itself. */
export const SCAN_FIELD = { "data-takes-scans": "" } as const;

/**
 * Takes what a scanner types while the cursor is elsewhere: a code must neither become a quantity, nor may its Enter
 * press a button. A code that is known counts even where a busy PC has stalled the scanner.
 */
export function useScannedCodes(onScan: (code: string) => void, isCode: (text: string) => boolean): void {
  const isActive = useWorkTabActive();
  const take = useEffectEvent(onScan);
  const isKnown = useEffectEvent(isCode);

  useEffect(() => {
    if (!isActive) return;
    const burst = new KeyBurst();
    const press = (event: KeyboardEvent) => {
      if (event.isComposing || event.key === "Shift") return;
      const field = event.target instanceof HTMLInputElement ? event.target : undefined;
      const isCharacter = event.key.length === 1 && !event.ctrlKey && !event.altKey && !event.metaKey;
      if (isCharacter) return burst.add({ key: event.key, at: event.timeStamp, field, before: field?.value });
      const scan = event.key === "Enter" && burst.scanBefore(event.timeStamp, isKnown);
      burst.end();
      if (!scan || field?.hasAttribute("data-takes-scans")) return;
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

/** The same where goods are scanned: the catalogue knows their codes. */
export function useScannedGoods(onScan: (code: string) => void): void {
  const { products } = useProducts();
  useScannedCodes(onScan, (text) => findByCode(products, text) !== undefined);
}

const setValue = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set;

/** Changes a field as typing does, so that its screen hears of it. */
function typeInto(field: HTMLInputElement, text: string): void {
  setValue?.call(field, text);
  field.dispatchEvent(new Event("input", { bubbles: true }));
}
