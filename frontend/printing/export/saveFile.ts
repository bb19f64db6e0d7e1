/** Lets the browser save a file where it keeps its downloads. */
export function saveFile(name: string, content: Blob): void {
  const address = URL.createObjectURL(content);
  const link = document.createElement("a");
  link.href = address;
  link.download = name;
  link.click();
  URL.revokeObjectURL(address);
}

/**
 * Saves a table for spreadsheet programs, which take Urdu letters for what they are only after a byte-order mark; a plain
 * one for programs that take the mark for a part of the first title.
 */
export function saveCsv(name: string, csv: string, isPlain = false): void {
  saveFile(name, new Blob([isPlain ? "" : "\uFEFF", csv], { type: "text/csv;charset=utf-8" }));
}
