import { type KeyboardEvent, useState } from "react";
import { flushSync } from "react-dom";
import { NUMBER_BOX } from "../fields/selectWhole";
import { KeyBurst } from "./keyBurst";
import { isCharacter, isPassedOver } from "./typedKey";
import { typeInto } from "./typeInto";

interface Options {
  /** Where no code belongs. */
  fields?: string;
  /** Gets the code, which may belong into another field. */
  take?(code: string, from: HTMLInputElement): void;
}

const noCode = () => false;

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
    const scan = key === "Enter" && field?.matches(fields) ? burst.scanBefore(at, noCode) : undefined;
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
