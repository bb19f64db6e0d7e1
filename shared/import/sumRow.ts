const SUM_WORDS =
  /^(?:(?:g|grand|sub|net)[ .-]*)?totals?(?: (?:amount|balance|dues?|stock|qty|quantity|per size))?$|^sum$|^(?:کل|ٹوٹل|میزان)$/i;

/** Whether a row only adds up those above it: programs end their lists with one. */
export function isSumRow({ name = "", phone, sku }: Readonly<Record<string, string | undefined>>): boolean {
  return !phone && !sku && SUM_WORDS.test(name.replace(/[\s:.=-]+$/, ""));
}

export const SUM_ROW = "This row holds a sum of the list, nothing of its own";
