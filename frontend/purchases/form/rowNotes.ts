import { localDay } from "../../../shared/day/businessDay";
import { saleUnit } from "../../../shared/money/quantities";
import { whyOffSale } from "../../../shared/sale/whyOffSale";
import { formatUnitPrice, rupees } from "../../core/text/rupees";
import { asCounted, atShare, type EntryLine, numbersOf } from "./purchaseEntry";
import { modelLabel, type PurchaseGoods } from "./purchaseGoods";
import { lowestPriceOf, newPriceOf } from "./receivedUnits";

interface RowNotes {
  hints: readonly string[];
  /** What may be wrong. */
  warnings: readonly string[];
}

interface Status {
  /** The goods of the purchase have come. */
  isReceived: boolean;
  /** As it is stored, the purchase has brought them already. */
  isInStock: boolean;
}

/** What somebody has to know about a row whose item is known. */
export function rowNotes(line: EntryLine, goods: PurchaseGoods, { isReceived, isInStock }: Status): RowNotes {
  const item = goods.item(line.productId);
  if (!item) return { hints: [], warnings: [] };
  const [hints, warnings]: [string[], string[]] = [[], []];
  const unit = saleUnit(item).toLowerCase();
  // Their distributor writes sacks: one for Rs. 7,000 would be a kilo that has cost as much.
  if (item.loose) hints.push(`Enter how many ${unit} have come, and the price of one ${unit}.`);
  if (line.isThisUnit && isReceived && !isInStock && item.stock > 0) {
    warnings.push("This one is in stock already: take the row out.");
  }
  if (isReceived) warnings.push(...numberWarnings(line, goods));
  // Whatever is sold before a zero too many is noticed keeps this cost in the profit.
  const { cost } = atShare(isReceived ? asCounted(line) : line);
  const lowest = lowestPriceOf(line, goods);
  const isDear = lowest > 0 && cost >= lowest;
  if (isDear) {
    const compared = cost > lowest ? "more than" : "as much as";
    warnings.push(`Costs ${compared} it sells for: ${formatUnitPrice(lowest, item)}`);
  }
  const newPrice = isReceived ? newPriceOf(line, goods) : undefined;
  if (newPrice !== undefined && !(isDear && newPrice === lowest)) {
    hints.push(`${item.serial ? "A new one" : "The new batch"} will sell for ${rupees(newPrice)}`);
  }
  if (whyOffSale(item, localDay(new Date())) === "unpriced") {
    warnings.push("No selling price yet: enter it in Products, or it can't be sold.");
  }
  return { hints, warnings };
}

/** Whether the numbers of a row are those of its own phones. */
function numberWarnings(line: EntryLine, goods: PurchaseGoods): readonly string[] {
  const article = goods.article(line.productId);
  const numbers = numbersOf(line);
  const known = numbers.flatMap((number) => {
    const found = goods.find(number);
    return found?.isThisUnit ? found.item : [];
  });
  const moved = known.filter(({ id }) => goods.article(id) !== article);
  const [first] = moved;
  if (first) {
    const which = moved.length > 1 ? `${moved.length} of these` : first.serial;
    return [`${which} came in as ${modelLabel(first)}: save only if that was wrong.`];
  }
  if (known.length > 0) return [];
  // The barcode of a new charger, or of the next article, was scanned while a phone waited to be named.
  const other = numbers
    .flatMap((number) => goods.ofPhoneType(number) ?? [])
    .find(({ headerId }) => headerId !== goods.item(line.productId)?.headerId);
  if (other)
    return [`Phones of ${other.name} have such IMEIs. If these are some, empty the field and scan them again.`];
  return numbers.length > 0 && article?.every(({ serial }) => !serial)
    ? [`It had no IMEI so far: is it really the phone of ${numbers[0]}?`]
    : [];
}
