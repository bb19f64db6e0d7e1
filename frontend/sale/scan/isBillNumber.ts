import { isImported } from "../../../shared/sale/importedBills";
import { normalizeSearch } from "../../../shared/searchText";
import { getInvoiceSettings } from "../../core/settings";
import { sharedRows } from "../../core/store/storeClient";
import { isBarcode } from "../../kit";

/** What stands before the first digit. */
const beginningOf = (number: string): string => /^\D*(?=\d)/.exec(normalizeSearch(number))?.[0] ?? "";

/** Whether a text begins like the shop's bill numbers, of which each of its PCs has its own: a receipt was scanned. */
export function isBillNumber(text: string): boolean {
  const prefix = normalizeSearch(getInvoiceSettings().prefix);
  const number = normalizeSearch(text);
  if (isBarcode(number)) return false;
  if (number.startsWith(prefix) && /^\d/.test(number.slice(prefix.length))) return true;
  const beginning = beginningOf(number);
  const isSame = (id: string) => beginningOf(id) === beginning;
  return (
    beginning !== "" &&
    (isSame(`${prefix}1`) || sharedRows("pos_completed_orders").some((bill) => !isImported(bill) && isSame(bill.id)))
  );
}
