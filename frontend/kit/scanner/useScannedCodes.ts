import { useEffect, useEffectEvent } from "react";
import { flushSync } from "react-dom";
import { useWorkTabActive } from "../behaviour/workTabActive";
import { KeyBurst } from "./keyBurst";
import { TypedAmount } from "./typedAmount";
import { isCharacter, isPassedOver } from "./typedKey";
import { typeInto } from "./typeInto";

/** Marks a field that takes scans by itself. */
export const SCAN_FIELD = { "data-takes-scans": "all" } as const;

/** Marks a field into which codes are scanned that the screen doesn't know, such as the number of a supplier's bill. */
export const OTHER_CODES = { "data-takes-scans": "unknown" } as const;

const noCode = () => false;

/**
 * Takes what a scanner types, wherever the cursor stands: a code must neither become a quantity, nor may its Enter press
 * a button. Codes that the screen knows (`isCode`) count even where a busy PC has stalled the scanner. Only a text of
 * several lines keeps all that is scanned into it. Turn it off while something over the screen takes the scans.
 */
export function useScannedCodes(
  onScan: (code: string) => void,
  isCode: (text: string) => boolean = noCode,
  isOn = true,
): void {
  const isShown = useWorkTabActive();
  const isActive = isOn && isShown;
  const take = useEffectEvent(onScan);
  const isKnown = useEffectEvent(isCode);

  useEffect(() => {
    if (!isActive) return;
    const burst = new KeyBurst();
    const amount = new TypedAmount();
    const press = (event: KeyboardEvent) => {
      if (isPassedOver(event) || event.target instanceof HTMLTextAreaElement) return;
      const field = event.target instanceof HTMLInputElement ? event.target : undefined;
      if (isCharacter(event)) {
        amount.add(field);
        if (!event.repeat) burst.add({ key: event.key, at: event.timeStamp, field, before: field?.value });
        return;
      }
      const quick = event.key === "Enter" && burst.scanBefore(event.timeStamp, isKnown);
      burst.end();
      if (event.key !== "Enter") return;
      const scan = quick && isKnown(quick.code) ? quick : (amount.scanAtEnd(field, isKnown) ?? quick);
      const taken = field?.dataset.takesScans;
      if (!scan || taken === "all" || (taken === "unknown" && !isKnown(scan.code))) return;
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
