/** `partially_returned` as "Partially Returned". */
export function statusLabel(status: string | null | undefined): string {
  // Lower case comes first, so "FULLY_RETURNED" also reads "Fully Returned"; null gives empty
  // text.
  const words = (status ?? "").replaceAll("_", " ").trim().toLowerCase();
  return words.replace(/(^|\s)\S/g, (start) => start.toUpperCase());
}
