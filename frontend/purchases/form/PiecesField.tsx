import { type ComponentProps, useRef } from "react";
import type { CountedIn } from "../../../shared/catalogue/typedQuantity";
import { AmountField } from "./AmountField";
import { piecesOf, piecesText } from "./pieces";
import type { EntryLine } from "./purchaseEntry";
import type { EntryEdits } from "./usePurchaseEntry";

interface Props extends Omit<ComponentProps<typeof AmountField>, "value" | "read" | "isRead" | "onChange"> {
  line: EntryLine;
  /** What a typed text counts. */
  goods: CountedIn;
  /** Of the packs in which it counts. */
  size?: number;
  edits: EntryEdits;
}

const NOTHING = { qty: 0, free: undefined };

/** How much has come: "10+1" stays so, and is 11 for the price of 10. */
export function PiecesField({ line, goods, size, edits, ...field }: Props) {
  /** What had come when the cursor arrived. */
  const start = useRef(line);
  const read = (text: string) => piecesOf(text, goods, size);
  // A scan leaves the cartons as empty as they were for 25 of 12 pieces each.
  const isBack = (text: string) => !text && !piecesText(start.current, size);
  return (
    <AmountField
      {...field}
      decimals={3}
      isRead={(text) => read(text) !== undefined}
      value={piecesText(line, size)}
      read={(text) => {
        const pieces = read(text);
        return pieces && piecesText(pieces, size);
      }}
      onFocus={() => {
        start.current = line;
      }}
      onChange={(text) => {
        const { qty, free } = isBack(text) ? start.current : (read(text) ?? NOTHING);
        edits.changeLine(line.key, { qty, free });
      }}
    />
  );
}
