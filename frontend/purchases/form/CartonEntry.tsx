import { money } from "../../../shared/money/money";
import { roundQty } from "../../../shared/money/quantities";
import type { PurchaseLine } from "../../../shared/records/purchase";
import { rupees } from "../../core/text/rupees";
import { AmountField } from "./AmountField";

interface Props {
  /** What the business calls a carton: to a chemist it is a strip. */
  name: string;
  /** Pieces in a carton. */
  size: number;
  line: PurchaseLine;
  /** Takes the pieces of all cartons. */
  onChange(pieces: number): void;
}

/** Counts a line in whole cartons. */
export function CartonEntry({ name, size, line: { qty, cost }, onChange }: Props) {
  const isWhole = qty > 0 && Number.isInteger(qty / size);
  return (
    <div className="flex items-center gap-1.5">
      Cartons
      <AmountField
        label="Cartons"
        decimals={3}
        placeholder="0"
        className="control-sm purchase-cartons"
        value={isWhole ? qty / size : undefined}
        onChange={(cartons) => onChange(roundQty(cartons * size))}
      />
      <span className="text-muted">
        {`carton × ${size} pcs · ${rupees(money(cost * size))}/carton`}
        {name !== "carton" && ` · a carton here is one ${name}`}
      </span>
    </div>
  );
}
