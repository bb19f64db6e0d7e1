import { localDay } from "../../../shared/day/businessDay";
import { whyOffSale } from "../../../shared/sale/whyOffSale";
import type { CatalogueItem } from "../../catalogue";
import { rupees } from "../../core/text/rupees";
import { Button } from "../../kit";
import { asPaid, type EntryLine, numbersOf } from "./purchaseEntry";
import type { PurchaseGoods } from "./purchaseGoods";
import { lowestPriceOf, newPriceOf } from "./receivedUnits";
import type { EntryEdits } from "./usePurchaseEntry";

interface Props {
  line: EntryLine;
  item: CatalogueItem;
  /** The goods of the purchase have come. */
  isReceived: boolean;
  goods: PurchaseGoods;
  edits: EntryEdits;
}

/** What to know of an item before the purchase is saved: what looks wrong in its row, and what it will sell for. */
export function EntryNotes({ line, item, isReceived, goods, edits }: Props) {
  const { key, cost, typedCost } = line;
  const paid = asPaid(line, isReceived);
  const lowest = lowestPriceOf(line, goods);
  const isDear = lowest > 0 && paid.cost >= lowest;
  const models = isReceived ? numbersOf(line).flatMap((number) => goods.ofPhoneType(number) ?? []) : [];
  const otherModel = models.find(({ headerId }) => headerId !== item.headerId);
  const newPrice = isReceived ? newPriceOf(line, goods) : undefined;
  return (
    <>
      {line.isThisUnit && isReceived && !line.isStored && item.stock > 0 && (
        <span className="text-warn">This one is in stock already: take the row out.</span>
      )}
      {/* Behind the barcode of a new charger, they were taken for its own numbers. */}
      {otherModel && (
        <span className="text-warn">
          {`Phones of ${otherModel.name} have such IMEIs. If these are some, empty the field and scan them again.`}
        </span>
      )}
      {/* Whatever is sold before a zero too many is noticed keeps this cost in the profit. */}
      {isDear && (
        <span className="text-warn">
          {`Costs ${paid.cost > lowest ? "more than" : "as much as"} it sells for: ${rupees(lowest)}`}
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
    </>
  );
}
