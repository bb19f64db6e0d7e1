import { currency } from "../../../shared/staff/staffText";
import type { Column } from "../../kit";

/** A column of rupees. A large amount goes on below its "Rs", since half an amount is another one. */
export const amountColumn = <Row,>(
  title: string,
  width: string,
  amountOf: (row: Row) => number,
  sign = "",
): Column<Row> => ({
  key: title,
  title,
  width,
  right: true,
  cell(row) {
    const amount = `${sign}${currency(amountOf(row))}`;
    return (
      <span title={amount} className="whitespace-normal">
        {amount}
      </span>
    );
  },
});
