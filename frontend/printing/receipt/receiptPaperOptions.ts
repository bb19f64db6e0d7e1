import type { ItemField } from "../../../shared/records/receipt";
import type { PrintedOptions } from "../designs/receiptTemplate";
import { itemColumns } from "./itemColumns";

const LEFT_OUT: readonly ItemField[] = ["discount", "serial", "barcode"];

/** The narrow roll has room for name, price, quantity and total of an item; other papers print what the shop chose. */
export function receiptPaperOptions(options: PrintedOptions, paper: string): PrintedOptions {
  if (paper !== "58mm") return options;
  return {
    ...options,
    compactItems: true,
    showItemDiscount: false,
    hideItemDiscountDetails: true,
    itemColumns: itemColumns(options).map((column) => ({
      ...column,
      placement: LEFT_OUT.includes(column.key) ? "hidden" : "column",
      fontSize: undefined,
    })),
    rowPadding: 1,
  };
}
