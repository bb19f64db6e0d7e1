import type { ComponentProps } from "react";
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
  const read = (text: string) => piecesOf(text, goods, size);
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
      onChange={(text) => edits.changeLine(line.key, read(text) ?? NOTHING)}
    />
  );
}
