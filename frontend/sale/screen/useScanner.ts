import { type RefObject, useEffect, useEffectEvent } from "react";
import { flushSync } from "react-dom";
import { KeyBurst, OTHER_CODES, SCANNER_GAP_MS, type Scan, typeInto } from "../../kit";
import { FILTER_NAME, textToGiveBack } from "../cartView/cartPlaces";
import { splitMultiplier } from "../scan/resolveScan";
import { fieldOf, isPopupOpen } from "./openPopups";
import { commitTypedQuantity } from "./typedQuantity";

const BARCODE = /^\d{8,}$/;

interface Inputs {
  isActive: boolean;
  /** The product search; empty while the cart isn't shown. */
  box: RefObject<HTMLInputElement | null>;
  isCode(text: string): boolean;
  /** A code that was scanned while the cursor was elsewhere; in the cart's filter it may be meant to find a line. */
  onScan(code: string, isInFilter: boolean): void;
}

/**
 * Sees to it that what a scanner types is taken as a scan wherever the cursor is: in the quantity that was typed last,
 * on a button, or in a popup that has just opened.
 */
export function useScanner({ isActive, box, isCode, onScan }: Inputs): void {
  const isKnown = useEffectEvent(isCode);

  /** Answers whether the scan was taken from whatever had the cursor. */
  const takeScan = useEffectEvent((target: EventTarget | null, { code, typedInto }: Scan): boolean => {
    const isInBox = target === box.current;
    if (!isInBox && !isMeantForSale(target, code, isCode)) return false;
    flushSync(() => {
      for (const [field, before] of typedInto) if (!isInBox || field !== target) typeInto(field, before);
    });
    if (!isInBox) {
      commitTypedQuantity();
      onScan(code, isFilter(target));
      return true;
    }
    // There the search takes the text from here, without what was left in front of the code.
    const field = target as HTMLInputElement;
    if (splitMultiplier(field.value).term !== code && !isCode(field.value)) typeInto(field, code);
    return false;
  });

  useEffect(() => {
    if (!isActive) return;
    const burst = new KeyBurst();
    /** Keys for a popup, where a single digit may choose something. They wait until it is sure that no code follows. */
    let waiting: KeyboardEvent[] = [];
    let timer: ReturnType<typeof setTimeout>;
    const replayed = new WeakSet<Event>();

    const letGo = () => {
      for (const { key, code, shiftKey, target } of waiting.splice(0)) {
        const again = new KeyboardEvent("keydown", { key, code, shiftKey, bubbles: true, cancelable: true });
        replayed.add(again);
        target?.dispatchEvent(again);
      }
    };

    const takeCharacter = (event: KeyboardEvent) => {
      const field = fieldOf(event.target);
      const input = field instanceof HTMLInputElement ? field : undefined;
      burst.add({ key: event.key, at: event.timeStamp, field: input, before: input && textToGiveBack(input) });
      if (field || event.key === " ") return;
      if (isPopupOpen()) {
        endHere(event);
        waiting.push(event);
        timer = setTimeout(letGo, SCANNER_GAP_MS);
      } else {
        // The letter goes where the cursor is by the time it is written.
        box.current?.focus();
        box.current?.select();
      }
    };

    const press = (event: KeyboardEvent) => {
      // Shift comes with the capitals of a code.
      if (event.isComposing || event.key === "Shift" || replayed.has(event)) return;
      clearTimeout(timer);
      const isCharacter = event.key.length === 1 && !event.ctrlKey && !event.altKey && !event.metaKey;
      if (isCharacter && !event.repeat) return takeCharacter(event);
      const scan = event.key === "Enter" && burst.scanBefore(event.timeStamp, isKnown);
      burst.end();
      if (scan) waiting = [];
      else letGo();
      if (scan && takeScan(event.target, scan)) endHere(event);
    };
    window.addEventListener("keydown", press, { capture: true });
    return () => {
      clearTimeout(timer);
      window.removeEventListener("keydown", press, { capture: true });
    };
  }, [isActive, box]);
}

function endHere(event: KeyboardEvent): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** No amount that somebody types is a code, and no name or phone number a barcode, be it of goods that nobody knows. */
function isMeantForSale(target: EventTarget | null, code: string, isCode: (text: string) => boolean): boolean {
  const field = fieldOf(target);
  if (!field || field.matches("[type=number], [inputmode=decimal], [inputmode=numeric]")) return true;
  if (field.matches("[type=password]")) return false;
  return isCode(code) || (BARCODE.test(code) && field.dataset.takesScans !== OTHER_CODES["data-takes-scans"]);
}

const isFilter = (target: EventTarget | null) => fieldOf(target)?.ariaLabel === FILTER_NAME;
