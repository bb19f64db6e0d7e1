import { IMEI, ON_BOXES, phoneType } from "../../../shared/catalogue/oneUnit";
import type { CatalogueItem } from "../../catalogue";
import {
  type EntryLine,
  emptyLine,
  isModelOpen,
  numbersOf,
  type PurchaseEntry,
  type ReceivedLine,
  receivedLine,
  unknownGoods,
  withGoods,
} from "./purchaseEntry";
import { type FoundGoods, moreOf, type PurchaseGoods } from "./purchaseGoods";

/** What the next scan is read by, beside the rows. */
export interface Scans {
  /** The row that has taken the last code. */
  at?: string;
  /** The row that asks for the number of a box whose barcode was seen, as it was then: somebody can type an answer. */
  asks?: EntryLine;
  /** The row that had the number already when the barcode came: perhaps it was that of another box. */
  hasNumber?: string;
  /** The last number, until another box follows. */
  last?: { number: string; hasBarcode: boolean };
}

export const isAsking = ({ key, qty, serials }: EntryLine, { asks }: Scans): boolean =>
  key === asks?.key && qty === asks.qty && serials === asks.serials;

interface Scanned extends Scans {
  items: readonly EntryLine[];
}

/**
 * A delivery after one more code. The box of a phone or the like has two kinds: the maker's barcode names the model, the
 * number the one phone, and either can be seen first. Other goods come in by the piece, and so does what is only ordered.
 */
export function withScan(
  { items, status }: Pick<PurchaseEntry, "items" | "status">,
  scans: Scans,
  code: string,
  goods: PurchaseGoods,
): Scanned {
  const found = goods.find(code);
  if (status !== "Received") return withPiece(items, found ? receivedLine(found) : unknownGoods(code));
  const before = { ...scans, items };
  if (found?.isThisUnit) return withKnownUnit(before, code, found, goods);
  return (!found && withNumber(before, code, goods)) || withBarcode(before, code, found, goods);
}

const rowWith = ({ items }: Scanned, number: string, goods: PurchaseGoods): EntryLine | undefined =>
  items.find((line) =>
    line.serials === undefined ? goods.item(line.productId)?.serial === number : numbersOf(line).includes(number),
  );

function isOfArticle(line: EntryLine | undefined, item: CatalogueItem, goods: PurchaseGoods): boolean {
  const rows = goods.article(item.id);
  return line !== undefined && rows !== undefined && goods.article(line.productId) === rows;
}

/** A phone that the shop has had before comes in by its own number alone. */
function withKnownUnit(before: Scanned, number: string, found: FoundGoods, goods: PurchaseGoods): Scanned {
  const known = rowWith(before, number, goods);
  const ownRow = known?.productId === found.item.id && known.serials === undefined ? known : undefined;
  const asking = before.items.find((line) => isAsking(line, before));
  const hasBarcode = isOfArticle(asking, found.item, goods);
  if (asking?.serials !== undefined && asking !== known && !hasBarcode) {
    // It came in under another model than the one that its box is now said to be.
    const others = before.items.filter((line) => line !== ownRow);
    return { items: moveNumbers(others, [number], asking, goods), at: asking.key, last: { number, hasBarcode: true } };
  }
  if (ownRow || (known && known === asking)) return { ...before, at: known?.key };
  // The barcode of its box had opened a row for a new one.
  const isForIt = (line: EntryLine) => hasBarcode && line === asking && numbersOf(line).length === 0;
  // It may have been added to Products since its number was scanned.
  const others = before.items.flatMap((line) => (isForIt(line) ? [] : withoutNumbers(line, [number], goods)));
  const items = withGoods(others, [receivedLine(found)]);
  return { items, at: items.at(-1)?.key, asks: hasBarcode ? undefined : before.asks, last: { number, hasBarcode } };
}

/** Nothing for a code that is no number. */
function withNumber(before: Scanned, number: string, goods: PurchaseGoods): Scanned | undefined {
  const { items } = before;
  const known = rowWith(before, number, goods);
  const asking = items.find((line) => isAsking(line, before) && canTake(line, number, before, goods));
  if (known && (!asking || asking === known)) return { ...before, at: known.key };

  const type = phoneType(number);
  const own = type ? rowOfType(items, number, goods) : items.findLast((line) => numbersOf(line).some(isLike(number)));
  const isAsked = asking !== undefined && (!own || known !== undefined || !isOtherModel(asking, own, goods));
  // An order that has come, or what was chosen by hand, has no number yet.
  const empty = items.findLast((line) => line.serials === "" && canTake(line, number, before, goods));
  const row = isAsked ? asking : (own ?? empty ?? (type && { ...emptyLine(), name: number }));
  if (!row) return undefined;
  return {
    items: moveNumbers(items, [number], row, goods),
    at: row.key,
    asks: isAsked ? undefined : before.asks,
    last: { number, hasBarcode: isAsked },
  };
}

const isLike = (number: string) => (other: string) =>
  other.length === number.length && ON_BOXES.test(other) === ON_BOXES.test(number);

/** Goods that came by quantity so far, or that nobody knows, take IMEIs alone: any other code is the next article. */
function canTake(line: EntryLine, number: string, { last }: Scanned, goods: PurchaseGoods): boolean {
  const item = goods.item(line.productId);
  if (IMEI.test(number)) return line.serials !== undefined || !last || last.number === number;
  if (!item?.serial) return false;
  const numbers = [...numbersOf(line), ...goods.packs(item).map(({ serial = "" }) => serial)];
  return !ON_BOXES.test(number) || numbers.some(isLike(number));
}

/** Whether a number that follows on a charger's barcode is that of a phone which the shop knows. */
function isOtherModel(asking: EntryLine, own: EntryLine, goods: PurchaseGoods): boolean {
  const item = goods.item(asking.productId);
  return item !== undefined && asking.serials === undefined && item.headerId !== goods.item(own.productId)?.headerId;
}

/** The row for the phones whose IMEIs begin like this one: of this delivery, else of the one model that has such. */
function rowOfType(items: readonly EntryLine[], imei: string, goods: PurchaseGoods): EntryLine | undefined {
  const isOfType = (number: string) => phoneType(number) === phoneType(imei);
  const row = items.findLast((line) => numbersOf(line).some(isOfType));
  const model = row ? undefined : goods.ofPhoneType(imei);
  return model ? rowOfModel(items, model, goods) : row;
}

/**
 * The row for the numbers of an article's phones: the last one that has such, else one by quantity. Also a saved or added
 * row can be one phone.
 */
function rowFor(items: readonly EntryLine[], isOfIt: (line: EntryLine) => boolean, goods: PurchaseGoods) {
  const rows = items.filter(
    (line) => isOfIt(line) && !(line.serials === undefined && goods.item(line.productId)?.serial),
  );
  return rows.findLast(({ serials }) => serials !== undefined) ?? rows.at(-1);
}

/** Whoever says by hand which phone a scanned number is of says what the barcode of its box would: it joins the others. */
export function withModel(
  items: readonly EntryLine[],
  chosen: EntryLine,
  goods: PurchaseGoods,
): { items: readonly EntryLine[]; line: EntryLine } {
  const item = goods.item(chosen.productId);
  const others = items.filter((line) => line !== chosen);
  const row = item && rowFor(others, (line) => isOfArticle(line, item, goods), goods);
  if (!row) return { items, line: chosen };
  const joined = moveNumbers(others, numbersOf(chosen), row, goods);
  return { items: joined, line: joined.find(({ key }) => key === row.key) ?? chosen };
}

const rowOfModel = (items: readonly EntryLine[], model: CatalogueItem, goods: PurchaseGoods): EntryLine =>
  items.findLast((line) => line.serials !== undefined && isOfArticle(line, model, goods)) ?? {
    ...emptyLine(),
    ...receivedLine(moreOf(model)),
  };

/** A row that is left without any number is gone, unless its goods can come by quantity. */
function withoutNumbers(line: EntryLine, numbers: readonly string[], goods: PurchaseGoods): readonly EntryLine[] {
  const before = numbersOf(line);
  const left = before.filter((number) => !numbers.includes(number));
  if (left.length === before.length) return [line];
  const [first] = left;
  if (first) return [{ ...line, ...(isModelOpen(line) && { name: first }), serials: textOf(left) }];
  return isModelOpen(line) || goods.item(line.productId)?.serial ? [] : [{ ...line, serials: undefined }];
}

/** Puts numbers into a row, which can be new. Each stands in one alone. */
function moveNumbers(
  items: readonly EntryLine[],
  numbers: readonly string[],
  to: EntryLine,
  goods: PurchaseGoods,
): readonly EntryLine[] {
  const isNew = !items.some(({ key }) => key === to.key);
  return [...items.filter(({ name }) => name.trim()), ...(isNew ? [to] : [])].flatMap((line) =>
    line.key === to.key
      ? { ...line, serials: textOf([...numbersOf(line), ...numbers]) }
      : withoutNumbers(line, numbers, goods),
  );
}

/** What a slow scanner types behind it stands apart. */
const textOf = (numbers: readonly string[]): string => numbers.map((number) => `${number} `).join("");

function withBarcode(before: Scanned, code: string, found: FoundGoods | undefined, goods: PurchaseGoods): Scanned {
  const { items, last } = before;
  const isOfCode = (line: EntryLine) =>
    found ? isOfArticle(line, found.item, goods) : line.productId === null && line.name === code;
  const seen = last && !last.hasBarcode ? rowWith(before, last.number, goods) : undefined;
  const canBeOf = (line: EntryLine) => isOfCode(line) || (!found && ON_BOXES.test(code) && lacksBarcode(line, goods));
  if (last && seen && canBeOf(seen)) {
    return { items, at: seen.key, hasNumber: seen.key, last: { ...last, hasBarcode: true } };
  }

  const canBePhone = found ? !found.item.loose && !found.item.expiry : ON_BOXES.test(code);
  const goodsOfCode = found ? receivedLine(found) : unknownGoods(code);
  const row = rowFor(items, isOfCode, goods);
  const open = canBePhone ? items.findLast(isModelOpen) : undefined;
  if (open) {
    const numbers = numbersOf(open);
    const to = row ?? { ...emptyLine(), ...goodsOfCode };
    const number = numbers.at(-1) ?? "";
    return { items: moveNumbers(items, numbers, to, goods), at: to.key, last: { number, hasBarcode: true } };
  }
  if (row?.serials !== undefined) return { items, at: row.key, asks: row };

  const after = withPiece(items, goodsOfCode);
  // What has come several times without a number has none.
  const first = canBePhone ? after.items.find(({ key, qty }) => key === after.at && qty === 1) : undefined;
  return { ...after, asks: first };
}

/** Whether nobody has entered what the maker prints on the boxes of these phones. */
function lacksBarcode({ productId }: EntryLine, goods: PurchaseGoods): boolean {
  const isBarcode = (code: string, { serial }: CatalogueItem) => ON_BOXES.test(code) && code !== serial;
  const rows = goods.article(productId);
  return rows !== undefined && !rows.some((row) => isBarcode(row.barcode, row) || isBarcode(row.sku, row));
}

function withPiece(items: readonly EntryLine[], goods: ReceivedLine): Scanned {
  const after = withGoods(items, [goods]);
  return { items: after, at: after.find((line) => !items.includes(line))?.key };
}
