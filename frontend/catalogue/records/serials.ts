/** The serial numbers in a pasted text, in its order, repeats included. */
export function parseSerials(text: string): string[] {
  return text.split(/[\s,;]+/).filter(Boolean);
}

/** The code of a new batch that a purchase brings; `index` is the line's place in the purchase. */
export function newBarcode(index: number): string {
  return `MV-${Date.now()}${index}`;
}
