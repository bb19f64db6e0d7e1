import { NUMBER_BOX, useScansKeptOut } from "../../kit";
import type { VariantRow } from "./formTypes";
import type { FormEdits } from "./useTypedProduct";

/**
 * Many scan a pack wherever the cursor stands: its code is neither a name nor a stock, and belongs under Barcode. One
 * that stands there is replaced in its own field alone.
 */
export function useCodesUnderBarcode(rows: readonly VariantRow[], { patchRow }: Pick<FormEdits, "patchRow">) {
  return useScansKeptOut({
    fields: `${NUMBER_BOX}, [name=name]`,
    take(code, from) {
      const place = from.closest("[data-variant-row]")?.id;
      const row = rows.find(({ key }) => place === `variant-row-${key}`) ?? rows[0];
      if (row?.barcode.trim() === "") patchRow(row.key, { barcode: code });
    },
  });
}
