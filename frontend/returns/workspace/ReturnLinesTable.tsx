/*
 * Lists the lines of a bill and lets the cashier set how much of each comes back. The table holds
 * no quantities: a row reports typing and arrow keys through `choose`, and the parent passes the
 * new lines down again. Enter leaves the table for the reason, and the remaining keys are offered
 * to the shared focus handling. A line with nothing left shows a label where the input would be.
 */
import { type KeyboardEvent, memo } from "react";
import { formatQty, isLoose } from "../../../shared/money/quantities";
import { soldVariant } from "../../../shared/sale/soldVariant";
import { formatMoney, formatUnitPrice } from "../../core/text/rupees";
import { Badge, classes, DottedTexts, isUnread, NumberInput } from "../../kit";
import { ReturnTable } from "./ReturnTable";
import { moveReturnFocus, returnStop } from "./returnFocus";
import { type ReturnableLine, steppedQuantity, takenQuantity } from "./returnLines";
import { sayWhole } from "./sayWhole";

interface Props {
  lines: readonly ReturnableLine[];
  /** Everything comes back: the quantities can't be changed. */
  isFull: boolean;
  /**
   * Gets the quantity after it was limited or stepped, not the raw text.
   */
  choose(cartId: string, quantity: number): void;
  focusReason(): void;
}

/** The lines of the bill, with the quantity that comes back of each. */
export function ReturnLinesTable({ lines, ...actions }: Props) {
  return (
    <ReturnTable
      label="Items on this order"
      className="return-table"
      titles={["Product", "Remaining", "Return Qty", "Price", "Item amount"]}
    >
      {lines.map((each) => (
        <LineRow key={each.line.cartId} each={each} {...actions} />
      ))}
    </ReturnTable>
  );
}

type RowProps = Omit<Props, "lines"> & { each: ReturnableLine };

function LineRow({ each, isFull, choose, focusReason }: RowProps) {
  const { line, remaining, chosen } = each;
  // Decides three things together: the style of the row, input or "Returned", and amount or dash.
  const isOpen = remaining > 0;
  const quantityText = (quantity: number) => formatQty(quantity, line.unit, isLoose(line));

  const pressKey = (event: KeyboardEvent<HTMLInputElement>) => {
    // Combinations with Alt, Ctrl or Meta stay with the browser, and composing keys with the input
    // method.
    if (event.nativeEvent.isComposing || event.altKey || event.ctrlKey || event.metaKey) return;
    if (event.key === "ArrowLeft" || event.key === "ArrowRight") {
      // Returning before `preventDefault` lets the arrows move the cursor within a text that is
      // not read as a number.
      if (isUnread(event.currentTarget.value)) return;
      event.preventDefault();
      choose(line.cartId, steppedQuantity(each, event.key === "ArrowRight" ? 1 : -1));
    } else if (event.key === "Enter") {
      // Enter goes on to the reason and changes no quantity.
      event.preventDefault();
      focusReason();
    } else {
      // Gets every key not handled above, digits included, not just Up and Down.
      moveReturnFocus(event, "quantity");
    }
  };

  return (
    <tr className={classes("list-row", !isOpen && "return-row-closed")}>
      <td className="list-cell list-cell-wrap">
        <ReturnedProduct each={each} />
      </td>
      <td className="list-cell">{quantityText(remaining)}</td>
      <td className="list-cell">
        {isOpen ? (
          <NumberInput
            aria-label={`Return quantity for ${line.name}`}
            title="Left/Right: quantity. Up/Down: next item."
            className="return-quantity"
            data-line={line.cartId}
            {...returnStop("quantity")}
            min={0}
            max={remaining}
            step="any"
            disabled={isFull}
            value={chosen}
            limit={(typed) => takenQuantity(each, typed)}
            onValueChange={(quantity, typed) => {
              // `quantity` is what `takenQuantity` allowed and `typed` what was entered. For 0.5
              // of a shirt sold whole these are 0 and 0.5: the notice names both, and 0 is chosen.
              sayWhole({ name: line.name, loose: isLoose(line) }, quantity, typed);
              choose(line.cartId, quantity);
            }}
            onFocus={(event) => event.currentTarget.select()}
            onKeyDown={pressKey}
          />
        ) : (
          <span title="This item has already been fully returned.">Returned</span>
        )}
      </td>
      <td className="list-cell">{formatUnitPrice(line.price, line)}</td>
      <td className="list-cell font-strong">{isOpen ? formatMoney(line.price * chosen) : "—"}</td>
    </tr>
  );
}

/**
 * Drawn again only when `each` is another object, so the parent must pass a new object for a
 * changed line and not alter the old one.
 */
const ReturnedProduct = memo(function ReturnedProduct({ each }: { each: ReturnableLine }) {
  const { line, returned, remaining } = each;
  const quantityText = (quantity: number) => formatQty(quantity, line.unit, isLoose(line));
  // `||` and not `??`, so that an empty barcode also gives way to the SKU.
  const details = [line.barcode || line.sku, soldVariant(line)];
  // The name is struck through and the whole sold quantity is named, since nothing of it can be
  // chosen any more.
  if (remaining === 0) {
    return (
      <>
        <Badge tone="good">✓ Already Returned</Badge> <s className="font-strong">{line.name}</s>
        <p className="text-sm text-muted">
          <DottedTexts
            texts={[...details, `All ${quantityText(line.quantity)} returned`, "Fully returned — cannot return again"]}
          />
        </p>
      </>
    );
  }
  // Of 3 sold with 1 returned, the badges read "1 of 3 Returned" and "2 Available to Return"; an
  // untouched line gets plain text without badges.
  return (
    <>
      <span className="font-strong">{line.name}</span>
      <p className="text-sm text-muted">
        {returned > 0 ? (
          <>
            <DottedTexts texts={details} />{" "}
            <Badge tone="warn">{`${quantityText(returned)} of ${quantityText(line.quantity)} Returned`}</Badge>{" "}
            <Badge tone="good">{`${quantityText(remaining)} Available to Return`}</Badge>
          </>
        ) : (
          <DottedTexts texts={[...details, `${quantityText(remaining)} Available to Return`]} />
        )}
      </p>
    </>
  );
});
