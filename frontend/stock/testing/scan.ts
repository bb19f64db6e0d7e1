/*
 * Plays a barcode scanner in tests: each character is sent as a key press to the focused element
 * and typed into it if that is an input, and Enter ends the code.
 */
import { act } from "react";
import { typeInto } from "../../kit";

/** Scans a code into whatever has the cursor. */
export const scan = (code: string) =>
  act(async () => {
    const key = (name: string) =>
      document.activeElement?.dispatchEvent(
        new KeyboardEvent("keydown", { key: name, bubbles: true, cancelable: true }),
      );
    for (const character of code) {
      key(character);
      // Looked up again after the key, as its handler may have moved the focus.
      const input = document.activeElement;
      if (input instanceof HTMLInputElement) typeInto(input, input.value + character);
    }
    key("Enter");
  });
