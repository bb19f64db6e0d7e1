import { Trash2 } from "lucide-react";
import { memo } from "react";
import { useNavigate } from "react-router";
import { localDay } from "../../../shared/day/businessDay";
import { lineCost } from "../../../shared/events/purchaseCost";
import { whyOffSale } from "../../../shared/sale/whyOffSale";
import { rupees } from "../../core/text/rupees";
import { Button, IconButton, useCanOpen } from "../../kit";
import { AmountField } from "./AmountField";
import { BatchEntry } from "./BatchEntry";
import { CartonEntry } from "./CartonEntry";
import { ItemField } from "./ItemField";
import { asCounted, type EntryLine } from "./purchaseEntry";
import type { PurchaseGoods } from "./purchaseGoods";
import { lowestPriceOf, newPriceOf } from "./receivedUnits";
import { SerialReceive } from "./SerialReceive";
import type { AddTyped } from "./useAddTyped";
import type { EntryEdits } from "./usePurchaseEntry";

const ADD_PRODUCT = "/products/add";

interface Props {
  line: EntryLine;
  /** Counted from 0. */
  place: number;
  isLast: boolean;
  /** It stands ready for the next item and is no line of the purchase yet. */
  isWaiting: boolean;
  isOnly: boolean;
  /** The goods of the purchase have come. */
  isReceived: boolean;
  goods: PurchaseGoods;
  /** Adds new batches and units to the catalogue. */
  addTyped: AddTyped;
  edits: EntryEdits;
}

/** Its goods can't come into stock: says what to do. The purchase waits in its tab meanwhile. */
function UnknownItem() {
  const canOpen = useCanOpen();
  const navigate = useNavigate();
  return (
    <p className="mt-1 text-sm text-warn">
      {"Not in the catalogue. Choose another item, or "}
      {canOpen(ADD_PRODUCT) ? (
        <Button variant="link" onClick={() => navigate(ADD_PRODUCT, { state: { openWorkTab: true } })}>
          add it to Products first
        </Button>
      ) : (
        "have it added to Products first"
      )}
      .
    </p>
  );
}

/** One item of the purchase. */
export const EntryRow = memo(function EntryRow(props: Props) {
  const { line, place, isLast, isWaiting, isOnly, isReceived, goods, addTyped, edits } = props;
  const { key, productId, name, qty, cost, typedCost } = line;
  const item = goods.item(productId);
  const lowest = lowestPriceOf(line, goods);
  const isDear = lowest > 0 && cost >= lowest;
  const newPrice = isReceived ? newPriceOf(line, goods) : undefined;
  const asksForNumbers = isReceived && line.isNewUnit && line.serials !== undefined;
  const add = () => void addTyped(line, place);
  const cancel = () => {
    edits.changeLine(key, { batch: undefined, serials: undefined });
    edits.goTo({ key, field: "qty" });
  };
  return (
    <tr data-line={key}>
      <td>
        <ItemField {...{ line, isLast, goods, edits }} after={asksForNumbers ? "serials" : "qty"} />
        {productId === null && name.trim() && <UnknownItem />}
        {item && (
          <div className="purchase-extras">
            {item.cartonQty && (
              <CartonEntry
                name={item.packName}
                size={item.cartonQty}
                line={line}
                onChange={(pieces) => edits.changeLine(key, { qty: pieces })}
              />
            )}
            {item.expiry && (isReceived || !line.batch?.isNeeded) && (
              <BatchEntry
                item={item}
                typed={line.batch}
                onType={(batch) => edits.changeLine(key, { batch })}
                onAdd={add}
                onCancel={cancel}
              />
            )}
            {item.serial && (isReceived || !line.isNewUnit) && (
              <SerialReceive
                typed={line.serials}
                onType={(serials) => edits.changeLine(key, { serials })}
                onOpen={() => {
                  edits.changeLine(key, { serials: "" });
                  edits.goTo({ key, field: "serials" });
                }}
                onAdd={add}
                onCancel={cancel}
              />
            )}
            {/* Whatever is sold before a zero too many is noticed keeps this cost in the profit. */}
            {isDear && (
              <span className="text-warn">
                {`Costs ${cost > lowest ? "more than" : "as much as"} it sells for: ${rupees(lowest)}`}
              </span>
            )}
            {newPrice !== undefined && !(isDear && newPrice === lowest) && (
              <span className="text-muted">{`${item.serial ? "A new one" : "The new batch"} will sell for ${rupees(newPrice)}`}</span>
            )}
            {whyOffSale(item, localDay(new Date())) === "unpriced" && (
              <span className="text-warn">No selling price yet: enter it in Products, or it can't be sold.</span>
            )}
            {typedCost !== undefined && typedCost !== cost && (
              <Button variant="link" onClick={() => edits.changeLine(key, { cost: typedCost })}>
                {`Back to the typed price: ${rupees(typedCost)}`}
              </Button>
            )}
          </div>
        )}
      </td>
      {isWaiting ? (
        <td colSpan={4} />
      ) : (
        <>
          <td>
            <AmountField
              name="qty"
              label={`Qty, row ${place + 1}`}
              decimals={3}
              value={qty}
              onChange={(typed) => edits.changeLine(key, { qty: typed })}
            />
          </td>
          <td>
            <AmountField
              name="cost"
              label={`Price, row ${place + 1}`}
              // A carton of 12 for Rs. 500 costs Rs. 41.6667 a piece.
              decimals={4}
              value={cost}
              onChange={(typed) => edits.changeLine(key, { cost: typed })}
            />
          </td>
          <td className="purchase-subtotal">{rupees(lineCost(isReceived ? asCounted(line) : line))}</td>
          <td>
            <IconButton icon={Trash2} label="Remove item" disabled={isOnly} onClick={() => edits.dropLine(key)} />
          </td>
        </>
      )}
    </tr>
  );
});
