import { type KeyboardEvent, useState } from "react";
import { flushSync } from "react-dom";
import { barcodeKey } from "../../../shared/catalogue/barcodes";
import { sharedRows } from "../../core/store/storeClient";
import { NUMBER_BOX } from "../fields/selectWhole";
import { isBarcode, KeyBurst, SHORTEST_CODE } from "./keyBurst";
import { endsScan, isCharacter, isPassedOver } from "./typedKey";
import { typeInto } from "./typeInto";

interface Options {
  /** Where no code belongs. */
  fields?: string;
  /** Gets the code, which may belong into another field. */
  take?(code: string, from: HTMLInputElement): void;
}

/** A label of the shop's own can be as short as an amount. A longer word is what somebody types, unless it came too fast. */
function isShopCode(text: string): boolean {
  const code = barcodeKey(text);
  return (
    (code.length < SHORTEST_CODE || isBarcode(code)) &&
    sharedRows("pos_variants").some(
      ({ sku, barcode, deletedAt }) => !deletedAt && [sku, barcode].some((each) => barcodeKey(each) === code),
    )
  );
}

/**
 * For what Enter saves: a code that is scanned into an amount is no money. Its Enter saves nothing, and the field gets
 * back what it held. Answers what the fields' surroundings do with a key before the fields see it.
 */
export function useScansKeptOut({ fields = NUMBER_BOX, take }: Options = {}): (event: KeyboardEvent) => void {
  const [burst] = useState(() => new KeyBurst());
  return (event) => {
    const { key, target, nativeEvent, timeStamp: at } = event;
    if (isPassedOver(nativeEvent)) return;
    const field = target instanceof HTMLInputElement ? target : undefined;
    if (isCharacter(nativeEvent)) {
      // A nought that is held down comes as fast as a scan.
      if (!event.repeat) burst.add({ key, at, field, before: field?.value });
      return;
    }
    const scan = endsScan(event) && field?.matches(fields) ? burst.scanBefore(at, isShopCode) : undefined;
    burst.end();
    if (!scan || !field) return;
    event.preventDefault();
    event.stopPropagation();
    flushSync(() => {
      for (const [typedInto, before] of scan.typedInto) typeInto(typedInto, before);
    });
    take?.(scan.code, field);
  };
}
