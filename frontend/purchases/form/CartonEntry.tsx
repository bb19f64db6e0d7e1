import { money } from "../../../shared/money/money";
import { rupees } from "../../core/text/rupees";
import { PiecesField } from "./PiecesField";
import type { EntryLine } from "./purchaseEntry";
import type { EntryEdits } from "./usePurchaseEntry";

interface Props {
  /** What the business calls a carton: to a chemist it is a strip. */
  name: string;
  /** Pieces in a carton. */
  size: number;
  line: EntryLine;
  edits: EntryEdits;
}

/** Counts a line in whole cartons. */
export function CartonEntry({ name, size, line, edits }: Props) {
  return (
    <div className="flex items-center gap-1.5">
      Cartons
      <PiecesField
        name="cartons"
        label="Cartons"
        placeholder="0"
        className="control-sm purchase-cartons"
        goods={{ unit: name }}
        {...{ line, size, edits }}
      />
      <span className="text-muted">
        {`carton × ${size} pcs · ${rupees(money(line.cost * size))}/carton`}
        {name !== "carton" && ` · a carton here is one ${name}`}
      </span>
    </div>
  );
}
