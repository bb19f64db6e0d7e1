import { Trash2 } from "lucide-react";
import { memo } from "react";
import { rupees } from "../../core/text/rupees";
import { IconButton } from "../../kit";
import { lineCost } from "../rules/purchaseCost";
import { AmountField } from "./AmountField";
import { BatchEntry } from "./BatchEntry";
import { CartonEntry } from "./CartonEntry";
import { ItemField } from "./ItemField";
import type { EntryLine } from "./purchaseEntry";
import type { PurchaseGoods } from "./purchaseGoods";
import { SerialReceive } from "./SerialReceive";
import type { AddTyped } from "./useAddTyped";
import type { EntryEdits } from "./usePurchaseEntry";

interface Props {
  line: EntryLine;
  /** Counted from 0. */
  place: number;
  isLast: boolean;
  /** It stands ready for the next item and is no line of the purchase yet. */
  isWaiting: boolean;
  isOnly: boolean;
  goods: PurchaseGoods;
  /** Adds new batches and units to the catalogue, where that can be done from here. */
  addTyped: AddTyped | undefined;
  edits: EntryEdits;
}

/** One item of the purchase. */
export const EntryRow = memo(function EntryRow(props: Props) {
  const { line, place, isLast, isWaiting, isOnly, goods, addTyped, edits } = props;
  const { key, productId, name, qty, cost } = line;
  const item = goods.item(productId);
  const add = () => void addTyped?.(line, place);
  const cancel = () => {
    edits.changeLine(key, { batch: undefined, serials: undefined });
    edits.goTo({ key, field: "qty" });
  };
  return (
    <tr data-line={key}>
      <td>
        <ItemField {...{ line, isLast, goods, edits }} />
        {productId === null && name.trim() && (
          <p className="mt-1 text-sm text-warn">Not in catalog — won't affect stock</p>
        )}
        {item && (
          <div className="purchase-extras">
            {item.cartonQty && (
              <CartonEntry
                size={item.cartonQty}
                line={line}
                onChange={(pieces) => edits.changeLine(key, { qty: pieces })}
              />
            )}
            {addTyped && item.expiry && (
              <BatchEntry
                item={item}
                typed={line.batch}
                onType={(batch) => edits.changeLine(key, { batch })}
                onAdd={add}
                onCancel={cancel}
              />
            )}
            {addTyped && item.serial && (
              <SerialReceive
                typed={line.serials}
                onType={(serials) => edits.changeLine(key, { serials })}
                onAdd={add}
                onCancel={cancel}
              />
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
              value={cost}
              onChange={(typed) => edits.changeLine(key, { cost: typed })}
            />
          </td>
          <td className="purchase-subtotal">{rupees(lineCost(line))}</td>
          <td>
            <IconButton icon={Trash2} label="Remove item" disabled={isOnly} onClick={() => edits.dropLine(key)} />
          </td>
        </>
      )}
    </tr>
  );
});
