import type { ItemColumn, ItemField, ReceiptOptions } from "../../../shared/records/receipt";
import { RECEIPT_OPTION_DEFAULTS } from "../../core/settings";
import { defaultItemColumns } from "../receipt/itemColumns";

/** The columns that stand beside each other come to 100. */
const COLUMNS: Readonly<Record<ItemField, Partial<ItemColumn>>> = {
  serial: { width: 5 },
  product: { width: 42 },
  barcode: { width: 5, placement: "below" },
  price: { width: 16 },
  quantity: { width: 10 },
  discount: { width: 8 },
  total: { width: 19 },
};

/** The layout that a ready-made design starts with. */
export function businessReceiptOptions(templateId: string): ReceiptOptions {
  return {
    ...RECEIPT_OPTION_DEFAULTS,
    compactItems: true,
    rowPadding: 1,
    showItemDiscount: true,
    showNTN: templateId.startsWith("tax-"),
    itemColumns: defaultItemColumns().map((column) => ({ ...column, ...COLUMNS[column.key] })),
  };
}
