import { type RefObject, useEffect, useEffectEvent, useRef } from "react";
import { flushSync } from "react-dom";
import { showToast } from "../../core/showToast";
import {
  endsScan,
  isBarcode,
  isCharacter,
  isPassedOver,
  KeyBurst,
  NUMBER_BOX,
  OTHER_CODES,
  SCANNER_GAP_MS,
  type Scan,
  STALLED_GAP_MS,
  typeInto,
} from "../../kit";
import { FILTER_NAME, textToGiveBack } from "../cartView/cartPlaces";
import { beginsUnit } from "../scan/beginsUnit";
import { barcodesIn, splitMultiplier, waitingQuantity } from "../scan/resolveScan";
import { selectSearch } from "../search/selectSearch";
import { fieldOf, isPopupOpen } from "./openPopups";
import { isStopText, stopNow } from "./stop";
import { commitTypedQuantity } from "./typedQuantity";
import { endHere, WaitingKeys } from "./waitingKeys";

/** A number as it stands before the star of a quantity. A longer one is an amount or a part of a code. */
const FEW = /^[\d٠-٩۰-۹]{1,2}(?:[./][\d٠-٩۰-۹]{1,2})?$/;

interface Inputs {
  isActive: boolean;
  /** The product search; empty while the cart isn't shown. */
  box: RefObject<HTMLInputElement | null>;
  isCode(text: string): boolean;
  /** A code that was scanned while the cursor was elsewhere; in the cart's filter it may be meant to find a line. */
  onScan(code: string, isInFilter: boolean): void;
  /** What a person types over the last receipt. */
  onTypedOver(text: string): void;
}

/**
 * Sees to it that what a scanner types is taken as a scan wherever the cursor is: in the quantity that was typed last,
 * on a button, or in a popup that has just opened. Not every scanner ends its codes with Enter. Answers whether what the
 * search takes now was scanned.
 */
export function useScanner(inputs: Inputs): (text: string) => boolean {
  const { isActive, box, isCode, onScan, onTypedOver } = inputs;
  const scannedLast = useRef("");
  const isKnown = useEffectEvent((text: string) => isCode(text) || barcodesIn(text, isCode).length > 0);
  const typeOver = useEffectEvent(onTypedOver);

  /** Answers whether the scan was taken from whatever had the cursor, or is left to the search that has it. */
  const takeScan = useEffectEvent((target: EventTarget | null, { code, typedInto }: Scan) => {
    const codes = isCode(code) ? [code] : barcodesIn(code, isCode);
    const search = target === box.current && codes.length < 2 ? box.current : null;
    if (!search && target !== box.current && !isMeantForSale(target, code, isKnown)) return "left";
    flushSync(() => {
      for (const [field, before] of typedInto) if (field !== search) typeInto(field, before);
    });
    if (search) {
      scannedLast.current = code;
      // The search takes the text from here, without what was left in front of the code.
      const isWhole = splitMultiplier(search.value).term === code || isCode(search.value);
      if (!isWhole) {
        const left = typedInto.get(search) ?? search.value;
        if (FEW.test(left)) showToast.warning(`“${left}” was typed without *: the article counts once.`);
        typeInto(search, waitingQuantity(left) + code);
      }
      return "search";
    }
    commitTypedQuantity();
    flushSync(() => {
      for (const each of codes.length > 0 ? codes : [code]) onScan(each, codes.length < 2 && isFilter(target));
    });
    return "taken";
  });

  useEffect(() => {
    if (!isActive) return;
    const burst = new KeyBurst();
    const waiting = new WaitingKeys();
    let timer: ReturnType<typeof setTimeout>;
    let letters = { text: "", at: 0, behind: "" };

    /** Does what the Enter would have done that a scan lacks, or has as `tab`. Answers whether there was one. */
    const endScan = (tab?: KeyboardEvent): boolean => {
      clearTimeout(timer);
      const scan = tab ? burst.scanBefore(tab.timeStamp, isKnown) : burst.scanWithoutEnter(isKnown);
      burst.end();
      waiting.letGo(scan, typeOver);
      const target = document.activeElement;
      const taken = scan && takeScan(target, scan);
      if (taken === "search") waiting.press({ key: "Enter" }, target);
      return taken === "search" || taken === "taken";
    };

    /** Three letters one after the other in a number are a name: the next article's, and no number takes it. */
    const leaveNumber = ({ key, timeStamp }: KeyboardEvent) => {
      const field = fieldOf(document.activeElement);
      const isInNumber = /^\p{L}$/u.test(key) && field?.matches(NUMBER_BOX) && !isPopupOpen();
      // Behind a number that was typed, they can be its unit.
      const numbered = field instanceof HTMLInputElement && textToGiveBack(field) !== "" ? field : undefined;
      const isUnit = (text: string) => numbered !== undefined && beginsUnit(text);
      const pause = timeStamp - letters.at;
      const goesOn = SCANNER_GAP_MS < pause && (pause < STALLED_GAP_MS || isUnit(letters.text + key));
      const before = isInNumber && goesOn ? letters.text : "";
      const number = before ? letters.behind : (numbered?.value ?? "");
      letters = { text: isInNumber ? before + key : "", at: timeStamp, behind: number };
      if (before.length < 2 || isUnit(letters.text)) return;
      // The first of them can have looked like a unit: 5 and "green tea" are no 5 grams.
      if (numbered && numbered.value !== number) flushSync(() => typeInto(numbered, number));
      commitTypedQuantity();
      typeOver(before);
    };

    const takeCharacter = (event: KeyboardEvent) => {
      if (burst.isOverBefore(event.timeStamp, isKnown)) endScan();
      clearTimeout(timer);
      leaveNumber(event);
      const focused = document.activeElement;
      const isForButton = event.key === " " && waiting.isEmpty && !isStopText(focused);
      const isElsewhere = !fieldOf(focused) && !isForButton;
      const isWaiting = isElsewhere && isPopupOpen();
      if (isWaiting) waiting.add(event);
      else if (isElsewhere) {
        // The letter goes where the cursor is by the time it is written.
        box.current?.focus();
        selectSearch(box.current);
      }
      const field = isWaiting ? null : fieldOf(document.activeElement);
      const input = field instanceof HTMLInputElement ? field : undefined;
      burst.add({ key: event.key, at: event.timeStamp, field: input, before: input && textToGiveBack(input) });
      timer = setTimeout(() => {
        if (burst.scanWithoutEnter(isKnown)) timer = setTimeout(endScan, STALLED_GAP_MS - SCANNER_GAP_MS);
        else waiting.letGo(undefined, typeOver);
      }, SCANNER_GAP_MS);
    };

    const takeEnter = (event: KeyboardEvent) => {
      clearTimeout(timer);
      const scan = burst.scanBefore(event.timeStamp, isKnown);
      burst.end();
      scannedLast.current = "";
      const isInSearch = waiting.letGo(scan, typeOver);
      if (scan && takeScan(event.target, scan) === "taken") endHere(event);
      // What was typed over a card is in the search under it.
      else if (stopNow() && isStopText(event.target)) pressElsewhere(event, box.current);
      else if (isInSearch) pressElsewhere(event);
    };

    /** The cursor has moved since the key was pressed. */
    const pressElsewhere = (event: KeyboardEvent, target: Element | null = document.activeElement) => {
      endHere(event);
      waiting.press(event, target);
    };

    const press = (event: KeyboardEvent) => {
      if (isPassedOver(event) || waiting.hasPressed(event)) return;
      if (isCharacter(event)) {
        if (!event.repeat) takeCharacter(event);
        return;
      }
      // Tab has sold one name, and the next one begins.
      letters.text = "";
      if (event.key === "Enter") takeEnter(event);
      else if (event.key === "Backspace" && !waiting.isEmpty) waiting.takeBack(event);
      else if (endScan(endsScan(event) ? event : undefined)) {
        if (event.key === "Tab") endHere(event);
        else pressElsewhere(event);
      }
    };
    window.addEventListener("keydown", press, { capture: true });
    const endBeforePress = () => void endScan();
    window.addEventListener("pointerdown", endBeforePress, { capture: true });
    return () => {
      clearTimeout(timer);
      window.removeEventListener("keydown", press, { capture: true });
      window.removeEventListener("pointerdown", endBeforePress, { capture: true });
    };
  }, [isActive, box]);

  return (text) => scannedLast.current !== "" && text.trim().endsWith(scannedLast.current);
}

/** No amount that somebody types is a code, and no name or phone number a barcode, be it of goods that nobody knows. */
function isMeantForSale(target: EventTarget | null, code: string, isCode: (text: string) => boolean): boolean {
  const field = fieldOf(target);
  if (!field || field.matches("[inputmode=decimal], [inputmode=numeric]")) return true;
  if (field.matches("[type=password]")) return false;
  return isCode(code) || (isBarcode(code) && field.dataset.takesScans !== OTHER_CODES["data-takes-scans"]);
}

const isFilter = (target: EventTarget | null) => fieldOf(target)?.ariaLabel === FILTER_NAME;
