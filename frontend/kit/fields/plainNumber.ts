import { normalizeSearch } from "../../../shared/searchText";

/** "1,250.50", "12 50 000" and "12,50,000", but not 0,250. What is typed of it has lost its first commas already. */
const GROUPED = /^(?!0+[, ])\d+([, ]\d{2,3})*[, ]\d{3}(\.\d*)?$/;

/** Pasted amounts have commas, and an Urdu keyboard has digits, a comma and a point of its own. */
export function plainNumber(text: string): string {
  const number = normalizeSearch(text)
    .replace(/^rs\.?/, "")
    // Between two digits alone a space says something.
    .replace(/(?<!\d)\s|\s(?!\d)/g, "")
    .replace(/[\u060c\u066c]/g, ",")
    .replace(/[\u066b\u06d4]/g, ".")
    .replace(/\u066a/g, "%")
    .replace(/^\./, "0.");
  return GROUPED.test(number) ? number.replace(/[, ]/g, "") : number;
}
