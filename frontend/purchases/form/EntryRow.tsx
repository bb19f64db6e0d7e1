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
import { asCounted, type EntryLine, isModelOpen } from "./purchaseEntry";
import type { PurchaseGoods } from "./purchaseGoods";
import { lowestPriceOf, newPriceOf } from "./receivedUnits";
import { type Asked, UnitNumbers } from "./UnitNumbers";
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
  asks: Asked;
  goods: PurchaseGoods;
  /** Adds new batches and units to the catalogue. */
  addTyped: AddTyped;
  edits: EntryEdits;
}

/** Its goods can't come into stock: says what to do. The purchase waits in its tab meanwhile. */
function UnknownItem({ isPhone }: { isPhone: boolean }) {
  const canOpen = useCanOpen();
  const navigate = useNavigate();
  return (
    <p className="mt-1 text-sm text-warn">
      {isPhone
        ? "Which phone is it? Scan the barcode of its box, choose it here, or "
        : "Not in the catalogue. Choose another item, or "}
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
  const { line, place, isLast, isWaiting, isOnly, isReceived, asks, goods, addTyped, edits } = props;
  const { key, productId, name, cost, typedCost } = line;
  const counted = isReceived ? asCounted(line) : line;
  const item = goods.item(productId);
  const lowest = lowestPriceOf(line, goods);
  const isDear = lowest > 0 && cost >= lowest;
  const newPrice = isReceived ? newPriceOf(line, goods) : undefined;
  const add = () => void addTyped(line, place);
  const cancel = () => {
    edits.changeLine(key, { batch: undefined });
    edits.goTo({ key, field: "qty" });
  };
  return (
    <tr data-line={key}>
      <td>
        <ItemField
          {...{ line, isLast, goods, edits }}
          after={isReceived && line.serials !== undefined ? "serials" : "qty"}
        />
        {productId === null && name.trim() && <UnknownItem isPhone={isModelOpen(line)} />}
        {isReceived && (
          <UnitNumbers
            line={line}
            asks={asks}
            // Goods that can come by quantity do so without them.
            onType={(typed) => edits.changeLine(key, { serials: typed || (item?.serial && "") })}
          />
        )}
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
              value={counted.qty}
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
          <td className="purchase-subtotal">{rupees(lineCost(counted))}</td>
          <td>
            <IconButton icon={Trash2} label="Remove item" disabled={isOnly} onClick={() => edits.dropLine(key)} />
          </td>
        </>
      )}
    </tr>
  );
});
