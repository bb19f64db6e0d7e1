import { type MoneyValue, toPaisa } from "../../../../shared/money/money";
import { Refusal } from "../../../../shared/refusal";
import type { Fields, ReadColumn, TableMapping } from "../importProfile";
import { isPresent } from "../sourceColumns";
import { isSaleTime, MONEY, numeric, withLeadingZero } from "./normalize";

/** Fields that must be numbers. */
const QUANTITIES = ["stock", "quantity", "qty", "taxRate"];
const LONGEST_SHOWN = 50;

/** A row that one of its cells has stopped. Those with the same fault in the same column are counted together. */
export class UnreadableCell extends Refusal {
  override name = "UnreadableCell";

  constructor(
    readonly fault: string,
    value: unknown,
  ) {
    super(`${fault}: "${String(value).slice(0, LONGEST_SHOWN)}"`);
  }
}

/** Names the column of a refused row that holds something else than it should, and what stands there. */
export function unreadableCell(
  { columns, targetEntity }: TableMapping,
  fields: Fields,
  read: ReadColumn,
): UnreadableCell | undefined {
  for (const [field, column] of Object.entries(columns)) {
    const value = fields[field];
    if (!isPresent(value)) continue;
    const problem =
      (MONEY.includes(field) && refusal(() => toPaisa(withLeadingZero(value) as MoneyValue))) ||
      (QUANTITIES.includes(field) && refusal(() => numeric(value))) ||
      (targetEntity === "sale" && field === "time" && !isSaleTime(value) && "Invalid sale date");
    if (problem) return new UnreadableCell(`${problem} in ${column}`, read(column) ?? value);
  }
  return undefined;
}

function refusal(convert: () => unknown): string | undefined {
  try {
    convert();
    return undefined;
  } catch (error) {
    return (error as Error).message;
  }
}
