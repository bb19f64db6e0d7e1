/*
 * Renders one row of the purchase table from a `line`: the item with its unit numbers, cartons,
 * batch and notes, then quantity, price and subtotal. The row keeps no copy of the line. What is
 * typed goes to `edits` under the line's `key` and comes back as a new `line`, so fields, notes
 * and subtotal follow the same data. `memo` skips a row whose props are the same objects as
 * before, which is why a line must be replaced, not changed in place.
 */
import { Trash2 } from "lucide-react";
import { memo } from "react";
import { useNavigate } from "react-router";
import { lineCost } from "../../../shared/events/purchaseCost";
import { saleUnit } from "../../../shared/money/quantities";
import type { CatalogueItem } from "../../catalogue";
import { useBusinessType } from "../../core/settings";
import { rupees } from "../../core/text/rupees";
import { Button, IconButton, useCanOpen } from "../../kit";
import { AmountField } from "./AmountField";
import { BatchEntry } from "./BatchEntry";
import { CartonEntry } from "./CartonEntry";
import { ItemField } from "./ItemField";
import { PiecesField } from "./PiecesField";
import { asCounted, atShare, type EntryLine, isModelOpen } from "./purchaseEntry";
import type { PurchaseGoods } from "./purchaseGoods";
import { rowNotes } from "./rowNotes";
import { type Asked, UnitNumbers } from "./UnitNumbers";
import type { EntryEdits } from "./usePurchaseEntry";

/**
 * Used for the right to open the page as well as for going there, so the two can't drift apart.
 */
const ADD_PRODUCT = "/products/add";
/**
 * An opened but empty batch, which is not the same as `undefined`, where the line has none. The
 * rows share this one object, so it must not be changed in place.
 */
const NO_BATCH = { batchNo: "", expiry: "" };

interface Props {
  line: EntryLine;
  /** Counted from 0. */
  place: number;
  isLast: boolean;
  /** It stands ready for the next item and is no line of the purchase yet. */
  isWaiting: boolean;
  /**
   * Disables the remove button, so the last item can't be dropped from here.
   */
  isOnly: boolean;
  /** The goods of the purchase have come. */
  isReceived: boolean;
  /** As it is stored, the purchase has brought them already. */
  isInStock: boolean;
  asks: Asked;
  goods: PurchaseGoods;
  edits: EntryEdits;
}

/** As the till counts it. */
const soldIn = (item: CatalogueItem | undefined) => (item ? { ...item, unit: saleUnit(item) } : { unit: "" });

/** Nobody knows yet which goods have come: says what to do. The purchase waits in its tab meanwhile. */
function UnknownItem({ isPhone }: { isPhone: boolean }) {
  // Without the right to open the page, the sentence ends in plain words instead of a link.
  const canOpen = useCanOpen();
  const navigate = useNavigate();
  return (
    <p className="mt-1 text-sm text-warn">
      {isPhone
        ? "Which phone is it? Scan the barcode of its box, choose it here, or "
        : "Choose it from the list or, if it isn't there, "}
      {canOpen(ADD_PRODUCT) ? (
        <Button
          variant="link"
          onClick={() => navigate(ADD_PRODUCT, { state: { openWorkTab: true, isPurchased: true } })}
        >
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
  const { line, place, isLast, isWaiting, isOnly, isReceived, isInStock, asks, goods, edits } = props;
  const { key, productId, name, cost, typedCost } = line;
  // Quantity and subtotal both start from `counted`, so they agree. Before the goods have come it
  // is the line as it stands.
  const counted = isReceived ? asCounted(line) : line;
  const paid = atShare(counted);
  // Undefined for a line that matches no product. The row then shows no cartons, batch or notes,
  // and its quantity has an empty unit.
  const item = goods.item(productId);
  // Undefined if this type of business has no batch numbers, and then neither `isNewBatch` nor
  // `isFirstBatch` can hold. An item with an expiry gets the batch entry once received, or earlier
  // unless its batch still has to be chosen; other items get it on `isFirstBatch` alone.
  const batchNo = useBusinessType().variantAttributes.find(({ key: name }) => name === "batch_no");
  // Fresh goods are mostly of a batch of their own.
  const isNewBatch = isReceived && batchNo !== undefined && !line.isStored && !line.isOfNewBatch;
  // An imported list of medicines had none.
  const isFirstBatch = isNewBatch && batchNo.required && !item?.serial;
  const { hints, warnings } = rowNotes(line, goods, { isReceived, isInStock });
  // Takes the typed batch back and returns to the quantity. Where `isNewBatch` holds, the entry is
  // then given `NO_BATCH` again, so it is emptied rather than closed.
  const cancel = () => {
    edits.changeLine(key, { batch: undefined });
    edits.goTo({ key, field: "qty" });
  };
  // `data-line` and the `name` of each field are how `EntryTable` finds the row and the place of
  // the cursor, so they must stay in step with it. A waiting row fills its other four columns with
  // one empty cell and so has no quantity or price to go to. A price that is empty or no number
  // counts as 0. The price is rounded to four decimals for display only: the line keeps its exact
  // cost until somebody types another.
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
            {item.cartonQty && <CartonEntry name={item.packName} size={item.cartonQty} line={line} edits={edits} />}
            {(item.expiry ? isReceived || !line.batch?.isNeeded : isFirstBatch) && (
              <BatchEntry
                item={item}
                isNumbered={batchNo !== undefined}
                typed={line.batch ?? (isNewBatch ? NO_BATCH : undefined)}
                onType={(batch) => edits.changeLine(key, { batch })}
                onOpen={() => {
                  // The batch is set before the cursor is sent: until then `typed` may be
                  // undefined, and there may be no batch field to go to.
                  edits.changeLine(key, { batch: NO_BATCH });
                  edits.goTo({ key, field: "batch" });
                }}
                onKeep={cancel}
              />
            )}
            {hints.map((hint) => (
              <span key={hint} className="text-muted">
                {hint}
              </span>
            ))}
            {warnings.map((warning) => (
              <span key={warning} className="text-warn">
                {warning}
              </span>
            ))}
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
            <PiecesField name="qty" label={`Qty, row ${place + 1}`} line={counted} goods={soldIn(item)} edits={edits} />
          </td>
          <td>
            <AmountField
              name="cost"
              label={`Price, row ${place + 1}`}
              // A carton of 12 for Rs. 500 costs Rs. 41.6667 a piece.
              decimals={4}
              value={String(Math.round(cost * 10_000) / 10_000)}
              onChange={(text) => edits.changeLine(key, { cost: Number(text) || 0 })}
            />
          </td>
          <td className="purchase-subtotal">{rupees(lineCost(paid))}</td>
          <td>
            <IconButton icon={Trash2} label="Remove item" disabled={isOnly} onClick={() => edits.dropLine(key)} />
          </td>
        </>
      )}
    </tr>
  );
});
