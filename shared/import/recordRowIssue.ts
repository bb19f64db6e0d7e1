import type { RecordModule } from "./modules";
import { readNumber } from "./numberText";
import { isSumRow, SUM_ROW } from "./sumRow";

/** What a row says, by the keys of its module's fields, trimmed. */
export type RowValues = Readonly<Record<string, string | undefined>>;

/** The first thing that is wrong with a row of anything but products whose cells can be read; empty when it is a good one. */
export function tabularRowIssue(module: RecordModule, values: RowValues): string {
  const { type, productId, quantity } = values;
  if (isSumRow(values)) return SUM_ROW;
  if (module === "Cash Book" && !type) return "Type must be in or out.";
  if (module === "Stock" && !(productId && readNumber(quantity) > 0)) {
    return "Stock records need a local Variant ID and positive quantity.";
  }
  return "";
}
