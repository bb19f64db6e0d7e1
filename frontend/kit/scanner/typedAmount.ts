import { SHORTEST_BARCODE } from "./keyBurst";

type AmountInput = Pick<HTMLInputElement, "value" | "inputMode">;

/** Finds a code in an amount: no quantity ends in a whole barcode, however slowly the scanner has typed it. */
export class TypedAmount<Input extends AmountInput = HTMLInputElement> {
  #field: Input | undefined;
  /** What the field held before each character. */
  #before: string[] = [];

  /** Takes every character that is about to be typed. */
  add(field: Input | undefined): void {
    if (field !== this.#field) this.#before = [];
    this.#field = field;
    if (field) this.#before.push(field.value);
  }

  scanAtEnd(field: Input | undefined, isCode: (text: string) => boolean) {
    if (!field || field !== this.#field || field.inputMode !== "decimal") return undefined;
    const { value } = field;
    for (let start = 0; start <= value.length - SHORTEST_BARCODE; start++) {
      const code = value.slice(start);
      const before = this.#before.at(-code.length);
      if (before !== undefined && isCode(code)) return { code, typedInto: new Map([[field, before]]) };
    }
    return undefined;
  }
}
