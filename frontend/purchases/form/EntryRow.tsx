import { Trash2 } from "lucide-react";
import { memo } from "react";
import { useNavigate } from "react-router";
import { localDay } from "../../../shared/day/businessDay";
import { lineCost } from "../../../shared/events/purchaseCost";
import { saleUnit } from "../../../shared/money/quantities";
import { whyOffSale } from "../../../shared/sale/whyOffSale";
import type { CatalogueItem } from "../../catalogue";
import { useBusinessType } from "../../core/settings";
import { formatUnitPrice, rupees } from "../../core/text/rupees";
import { Button, IconButton, useCanOpen } from "../../kit";
import { AmountField } from "./AmountField";
import { BatchEntry } from "./BatchEntry";
import { CartonEntry } from "./CartonEntry";
import { ItemField } from "./ItemField";
import { PiecesField } from "./PiecesField";
import { asCounted, atShare, type EntryLine, isModelOpen, numbersOf } from "./purchaseEntry";
import { modelLabel, type PurchaseGoods } from "./purchaseGoods";
import { lowestPriceOf, newPriceOf } from "./receivedUnits";
import { type Asked, UnitNumbers } from "./UnitNumbers";
import type { EntryEdits } from "./usePurchaseEntry";

const ADD_PRODUCT = "/products/add";
const NO_BATCH = { batchNo: "", expiry: "" };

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
  /** As it is stored, the purchase has brought them already. */
  isInStock: boolean;
  asks: Asked;
  goods: PurchaseGoods;
  edits: EntryEdits;
}

/** As the till counts it. */
const soldIn = (item: CatalogueItem | undefined) => (item ? { ...item, unit: saleUnit(item) } : { unit: "" });

/** Their distributor writes sacks: one for Rs. 7,000 would be a kilo that has cost as much. */
const howLoose = (unit: string) => `Enter how many ${unit} have come, and the price of one ${unit}.`;

/** Nobody knows yet which goods have come: says what to do. The purchase waits in its tab meanwhile. */
function UnknownItem({ isPhone }: { isPhone: boolean }) {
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
  const counted = isReceived ? asCounted(line) : line;
  const paid = atShare(counted);
  const item = goods.item(productId);
  const batchNo = useBusinessType().variantAttributes.find(({ key: name }) => name === "batch_no");
  // Fresh goods are mostly of a batch of their own.
  const isNewBatch = isReceived && batchNo !== undefined && !line.isStored && !line.isOfNewBatch;
  // An imported list of medicines had none.
  const isFirstBatch = isNewBatch && batchNo.required && !item?.serial;
  const numbers = isReceived ? numbersOf(line) : [];
  const lowest = lowestPriceOf(line, goods);
  const isDear = lowest > 0 && paid.cost >= lowest;
  const known = numbers.map(goods.find).filter((found) => found?.isThisUnit);
  const moved = known.flatMap((found) =>
    found && goods.article(found.item.id) !== goods.article(productId) ? found.item : [],
  );
  const models = known.length > 0 ? [] : numbers.flatMap((number) => goods.ofPhoneType(number) ?? []);
  const otherModel = models.find(({ headerId }) => headerId !== item?.headerId);
  const newPrice = isReceived ? newPriceOf(line, goods) : undefined;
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
            {item.loose && <span className="text-muted">{howLoose(saleUnit(item).toLowerCase())}</span>}
            {item.cartonQty && <CartonEntry name={item.packName} size={item.cartonQty} line={line} edits={edits} />}
            {(item.expiry ? isReceived || !line.batch?.isNeeded : isFirstBatch) && (
              <BatchEntry
                item={item}
                isNumbered={batchNo !== undefined}
                typed={line.batch ?? (isNewBatch ? NO_BATCH : undefined)}
                onType={(batch) => edits.changeLine(key, { batch })}
                onOpen={() => {
                  edits.changeLine(key, { batch: NO_BATCH });
                  edits.goTo({ key, field: "batch" });
                }}
                onKeep={cancel}
              />
            )}
            {line.isThisUnit && isReceived && !isInStock && item.stock > 0 && (
              <span className="text-warn">This one is in stock already: take the row out.</span>
            )}
            {moved[0] && (
              <span className="text-warn">
                {`${moved.length > 1 ? `${moved.length} of these` : moved[0].serial} came in as ${modelLabel(moved[0])}: save only if that was wrong.`}
              </span>
            )}
            {/* The barcode of a new charger, or of the next article, was scanned while a phone waited to be named. */}
            {otherModel ? (
              <span className="text-warn">
                {`Phones of ${otherModel.name} have such IMEIs. If these are some, empty the field and scan them again.`}
              </span>
            ) : (
              numbers.length > known.length &&
              goods.article(productId)?.every(({ serial }) => !serial) && (
                <span className="text-warn">{`It had no IMEI so far: is it really the phone of ${numbers[0]}?`}</span>
              )
            )}
            {/* Whatever is sold before a zero too many is noticed keeps this cost in the profit. */}
            {isDear && (
              <span className="text-warn">
                {`Costs ${paid.cost > lowest ? "more than" : "as much as"} it sells for: ${formatUnitPrice(lowest, item)}`}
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
