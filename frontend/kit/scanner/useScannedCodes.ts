import { useEffect, useEffectEvent } from "react";
import { flushSync } from "react-dom";
import { useWorkTabActive } from "../behaviour/workTabActive";
import { KeyBurst } from "./keyBurst";
import { TypedAmount } from "./typedAmount";
import { endsScan, isCharacter, isPassedOver } from "./typedKey";
import { isTextBox, type TextBox, typeInto } from "./typeInto";

/** Marks a field that takes scans by itself. */
export const SCAN_FIELD = { "data-takes-scans": "all" } as const;

/** Marks a text of several lines that doesn't keep what is scanned into it. */
export const NO_SCANS = { "data-takes-scans": "none" } as const;

/** Marks a field into which codes are scanned that the screen doesn't know, such as the number of a supplier's bill. */
export const OTHER_CODES = { "data-takes-scans": "unknown" } as const;

const noCode = () => false;

/**
 * Takes what a scanner types, wherever the cursor stands: a code must neither become a quantity, nor may its Enter press
 * a button. Some scanners end with Tab, which is Enter then. Codes that the screen knows (`isCode`) count even where a busy
 * PC has stalled the scanner. A text of several lines keeps all that is scanned into it, unless it says otherwise. Turn it
 * off while something over the screen takes the scans.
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
    const amount = new TypedAmount<TextBox>();
    const press = (event: KeyboardEvent) => {
      const field = isTextBox(event.target) ? event.target : undefined;
      const isText = field instanceof HTMLTextAreaElement && field.dataset.takesScans !== NO_SCANS["data-takes-scans"];
      if (isPassedOver(event) || isText) return;
      if (isCharacter(event)) {
        amount.add(field);
        if (!event.repeat) burst.add({ key: event.key, at: event.timeStamp, field, before: field?.value });
        return;
      }
      const isEnd = endsScan(event);
      const quick = isEnd && burst.scanBefore(event.timeStamp, isKnown);
      burst.end();
      if (!isEnd) return;
      const scan = quick && isKnown(quick.code) ? quick : (amount.scanAtEnd(field, isKnown) ?? quick);
      const taken = field?.dataset.takesScans;
      if (!scan || (taken === "unknown" && !isKnown(scan.code))) return;
      if (taken === "all" && event.key === "Enter") return;
      event.preventDefault();
      event.stopImmediatePropagation();
      if (taken === "all") {
        field?.dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", bubbles: true, cancelable: true }));
        return;
      }
      flushSync(() => {
        for (const [typedInto, before] of scan.typedInto) typeInto(typedInto, before);
      });
      take(scan.code);
    };
    window.addEventListener("keydown", press, { capture: true });
    return () => window.removeEventListener("keydown", press, { capture: true });
  }, [isActive]);
}
