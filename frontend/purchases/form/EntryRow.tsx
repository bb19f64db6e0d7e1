import { Trash2 } from "lucide-react";
import { memo } from "react";
import { IconButton } from "../../frame/kit";
import { rupees } from "../rupees";
import { AmountField } from "./AmountField";
import { BatchEntry } from "./BatchEntry";
import { CartonEntry } from "./CartonEntry";
import { ItemField } from "./ItemField";
import type { EntryLine } from "./purchaseEntry";
import type { PurchaseGoods } from "./purchaseGoods";
import { SerialReceive } from "./SerialReceive";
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
  /** New batches and units can be added to the catalogue from here. */
  canAddVariants: boolean;
  edits: EntryEdits;
}

/** One item of the purchase. */
export const EntryRow = memo(function EntryRow(props: Props) {
  const { line, place, isLast, isWaiting, isOnly, goods, canAddVariants, edits } = props;
  const { key, productId, name, qty, cost } = line;
  const item = goods.item(productId);
  const goToQuantity = () => edits.goTo({ key, field: "qty" });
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
            {canAddVariants && item.expiry && (
              <BatchEntry
                item={item}
                line={line}
                place={place}
                onAdded={(batch) => edits.pointAt(key, [batch])}
                onCancel={goToQuantity}
              />
            )}
            {canAddVariants && item.serial && (
              <SerialReceive line={line} onAdded={(units) => edits.pointAt(key, units)} onCancel={goToQuantity} />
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
          <td className="purchase-subtotal">{rupees(qty * cost)}</td>
          <td>
            <IconButton icon={Trash2} label="Remove item" disabled={isOnly} onClick={() => edits.dropLine(key)} />
          </td>
        </>
      )}
    </tr>
  );
});
