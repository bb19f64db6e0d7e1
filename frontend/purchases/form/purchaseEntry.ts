import { IMEI } from "../../../shared/catalogue/oneUnit";
import { lineCost, purchaseCost } from "../../../shared/events/purchaseCost";
import { money } from "../../../shared/money/money";
import { roundQty } from "../../../shared/money/quantities";
import type { Supplier } from "../../../shared/records/party";
import type { Variant } from "../../../shared/records/product";
import type { Purchase, PurchaseLine } from "../../../shared/records/purchase";
import { type CatalogueItem, parseSerials } from "../../catalogue";
import { supplierLabels } from "../../core/text/supplierLabels";
import type { Choice, Problems } from "../../kit";
import { type FoundGoods, moreOf, type PurchaseGoods } from "./purchaseGoods";
import type { TypedBatch } from "./receivedUnits";

export interface EntryLine extends PurchaseLine {
  /** Of its row on the screen. */
  key: string;
  /** So many of its pieces came free: `cost` is that of the others. */
  free?: number;
  /** The item that it had last, and at what cost: typing over it and back again changes nothing. */
  last?: Pick<PurchaseLine, "productId" | "cost"> & {
    /** Of the one phone or the like that the row stood for. */
    number?: string;
  };
  /** What was typed as its price before another item brought its own. */
  typedCost?: number;
  /** What is typed to make a new batch for it. */
  batch?: TypedBatch;
  /** The numbers of its goods, where each has one: it isn't saved without them. */
  serials?: string;
  /** It is this very phone or the like, and no new one of its model. */
  isThisUnit?: true;
  /** Its batch was made for it. What is scanned next may be of another one. */
  isOfNewBatch?: true;
  /** Its goods have come into their batch already. */
  isStored?: true;
}

/** A purchase as it is being entered. */
export interface PurchaseEntry extends Omit<Purchase, "supplierId" | "location" | "items"> {
  supplierId: number | null;
  location: "dukaan" | "godown";
  items: readonly EntryLine[];
}

let rows = 0;
const rowKey = () => `line-${++rows}`;

export const emptyLine = (): EntryLine => ({ key: rowKey(), productId: null, name: "", sku: "", qty: 1, cost: 0 });

export const lineOf = ({ id, name, sku, cost }: CatalogueItem, qty = 1): PurchaseLine => ({
  productId: id,
  name,
  sku,
  qty,
  cost,
});

/** Goods that come into the form, a new batch of them where there has to be one. */
export type ReceivedLine = PurchaseLine & Pick<EntryLine, "batch" | "serials" | "isThisUnit">;

export const receivedLine = (found: FoundGoods, qty?: number): ReceivedLine => {
  const { item, weighed, isNewBatch, isThisUnit } = found;
  return {
    ...lineOf(item, weighed ?? qty),
    ...(isThisUnit ? { isThisUnit } : item.serial && { serials: "" }),
    ...(isNewBatch && { batch: { batchNo: "", expiry: "", isNeeded: true } }),
  };
};

/** A code that the catalogue doesn't have stands there to be looked up. */
export const unknownGoods = (code: string): ReceivedLine => ({ productId: null, name: code, sku: "", qty: 1, cost: 0 });

export const numbersOf = ({ serials = "" }: Pick<EntryLine, "serials">): string[] => parseSerials(serials);

/** A phone of which only the number is known yet: its row has that for a name. */
export const isModelOpen = (line: EntryLine): boolean =>
  line.productId === null && IMEI.test(line.name) && numbersOf(line).length > 0;

/** It has its id from the beginning: however often it is saved, it is one purchase. */
export function newEntry(date: string, invoice: string, item?: CatalogueItem): PurchaseEntry {
  return {
    id: crypto.randomUUID(),
    supplierId: null,
    supplier: "",
    invoice,
    supplierInvoice: "",
    date,
    paymentMode: "Cash",
    status: "Received",
    location: "dukaan",
    items: [item ? { ...receivedLine(moreOf(item)), key: rowKey() } : emptyLine()],
    totalCost: 0,
  };
}

/** An order names goods, not their batch or numbers: only when they have come can somebody read them. */
export function asOrdered(line: EntryLine): EntryLine {
  if (line.serials !== undefined) return { ...asCounted(line), serials: undefined };
  return line.batch?.isNeeded ? { ...line, batch: undefined } : line;
}

/** An ordered line whose goods have come: by now, the batch that it names can have expired, and the phone be sold. */
export function asArrived(line: EntryLine, goods: PurchaseGoods): EntryLine {
  const item = line.batch ? undefined : goods.item(line.productId);
  if (!item) return line;
  const { batch, serials } = receivedLine(moreOf(item));
  return { ...line, batch, ...(!line.isThisUnit && { serials: line.serials ?? serials }) };
}

type Dated = Pick<PurchaseEntry, "date" | "status">;

/**
 * The date of an entry that gets another status. An order has come when somebody says so, not when it was ordered: its cost
 * is new, and it is owed from today on. Without that it has its own day again. What was typed stays.
 */
export function dateWith(status: Purchase["status"], entry: Dated, opened: Dated, today: string): string {
  const dateAs = (each: Purchase["status"]) =>
    opened.status === "Pending" && each === "Received" ? today : opened.date;
  return entry.date === dateAs(entry.status) ? dateAs(status) : entry.date;
}

/** A line with what it brings: its numbers are the quantity, unless more were ordered or typed. */
export function asCounted(line: EntryLine): EntryLine {
  const count = numbersOf(line).length;
  return count > line.qty ? { ...line, qty: count } : line;
}

/** A line of which each piece costs its share of what is paid, also those that came free. */
export const atShare = ({ free = 0, ...line }: EntryLine): EntryLine =>
  free > 0 ? { ...line, given: free, cost: lineCost({ ...line, qty: line.qty - free }) / line.qty } : line;

/** A stored line as it stands on the supplier's bill: "10+1", and what one of the ten has cost. */
const asBilled = ({ exactCost, given = 0, ...line }: PurchaseLine) => {
  const cost = exactCost ?? line.cost;
  const paid = line.qty - given;
  return given > 0 && paid > 0
    ? { ...line, free: given, cost: lineCost({ ...line, exactCost }) / paid }
    : { ...line, cost };
};

/** A line as it is paid by all that stands in it. An order has no numbers yet. */
const asPaid = (line: EntryLine, isReceived: boolean): EntryLine => atShare(isReceived ? asCounted(line) : line);

export const entryCost = ({ items, status }: Pick<PurchaseEntry, "items" | "status">): number =>
  purchaseCost(items.map((line) => asPaid(line, status === "Received")));

/** A stored purchase. Its own `units` need no new numbers when it is received. */
export function entryOf(
  { items, supplierInvoice, location, ...purchase }: Purchase,
  units: ReadonlySet<number | null> = new Set(),
): PurchaseEntry {
  return {
    ...purchase,
    supplierInvoice: supplierInvoice ?? "",
    location: location ?? "dukaan",
    items: items.map(asBilled).map((line) => ({
      ...line,
      typedCost: line.cost,
      key: rowKey(),
      ...(purchase.status === "Received" && { isStored: true }),
      ...(units.has(line.productId) && { isThisUnit: true }),
    })),
  };
}

/** What is saved. */
export function purchaseOf({ location, supplierId, items, ...entry }: PurchaseEntry): Purchase {
  const bought = items.map(atShare);
  return {
    ...entry,
    supplierId: supplierId as number,
    ...(location === "godown" && { location }),
    items: bought.map(({ key, last, typedCost, batch, serials, isThisUnit, isOfNewBatch, isStored, ...line }) => line),
    totalCost: purchaseCost(bought),
  };
}

interface SupplierChoice extends Choice {
  supplier: Supplier;
}

/** The present suppliers, each by a label of its own. */
export function supplierChoices(suppliers: readonly Supplier[]): SupplierChoice[] {
  const present = suppliers.filter(({ deletedAt }) => !deletedAt);
  const labels = supplierLabels(present);
  return present.map((supplier, place) => {
    const { name } = supplier;
    const label = labels[place] ?? name;
    const isShared = label !== name;
    return { value: label, label, ...(isShared && { tail: label.length - name.length, sharedName: name }), supplier };
  });
}

/** Whom a text means that was typed or chosen. An archived supplier only where nobody else has the name. */
export function supplierNamed(
  choices: readonly SupplierChoice[],
  suppliers: readonly Supplier[],
  text: string,
): Supplier | undefined {
  const chosen = choices.find(({ value }) => value === text);
  if (chosen || choices.some(({ sharedName }) => sharedName === text)) return chosen?.supplier;
  return suppliers.find(({ name }) => name === text);
}

/** The line after its item was chosen or typed. */
export function selectPurchaseProduct(line: EntryLine, text: string, goods: PurchaseGoods): EntryLine {
  const found = goods.find(text);
  const { productId, cost, batch, serials, isThisUnit, isOfNewBatch, isStored, likeId, ...others } = line;
  const number = isStored || isThisUnit ? goods.item(productId)?.serial : undefined;
  const last = productId === null ? line.last : { productId, cost, ...(number && { number }) };
  // The numbers were read from the boxes, whatever these are.
  const numbers = numbersOf(line).length > 0 && { serials };
  if (!found) {
    return { ...others, ...numbers, name: text, sku: "", productId: null, cost: productId === null ? cost : 0, last };
  }
  const { serial, loose, expiry } = found.item;
  // A new model has no phones yet.
  const isNumbered = serial || (IMEI.test(last?.number ?? "") && !loose && !expiry);
  const received = {
    ...others,
    ...receivedLine(found, line.qty),
    // A phone that came in under a wrong model keeps its own.
    ...(last?.number && isNumbered && !found.isThisUnit && { serials: `${last.number} ` }),
    ...(!found.isThisUnit && numbers),
    last: undefined,
  };
  // Somebody has typed it beside the name.
  if (productId === null && cost > 0) return { ...received, cost };
  if (found.item.id === last?.productId) return { ...received, cost: last.cost };
  const isTyped = last !== undefined && last.cost > 0 && last.cost !== goods.item(last.productId)?.cost;
  return { ...received, ...(isTyped && { typedCost: last.cost }) };
}

/** What a line becomes that brings new variants: one takes its place, several become one line each. */
export function linesOfVariants(
  line: EntryLine,
  [first, ...others]: readonly (Variant & Pick<PurchaseLine, "likeId">)[],
): EntryLine[] {
  if (!first) return [line];
  const { batch, serials, last, ...left } = first.attributes?.serial_imei ? asPaid(line, true) : line;
  const point = ({ id, sku, likeId }: typeof first) => ({ ...left, productId: id, sku, ...(likeId && { likeId }) });
  if (others.length === 0 && !first.attributes?.serial_imei) return [{ ...point(first), isOfNewBatch: true }];
  // Of eleven for the price of ten, the first one costs a few paisa more or less.
  const share = money(left.cost);
  const rest = money(lineCost(left) - share * others.length);
  const unit = { qty: 1, given: undefined };
  return [
    { ...point(first), ...unit, cost: rest },
    ...others.map((variant) => ({ ...point(variant), ...unit, key: rowKey(), cost: share })),
  ];
}

/** What is scanned next may be of another batch than the one that was typed or made for a line. */
const isOfOwnBatch = ({ batch, isOfNewBatch }: EntryLine): boolean =>
  Boolean(isOfNewBatch || batch?.batchNo.trim() || batch?.expiry);

/** The lines with more goods: an item that is there already gets more of them, rows without an item give way. */
export function withGoods(lines: readonly EntryLine[], goods: readonly ReceivedLine[]): readonly EntryLine[] {
  const merged = lines.filter(({ name }) => name.trim());
  for (const line of goods) {
    const isSame = (known: EntryLine) =>
      known.productId === line.productId &&
      Boolean(known.batch?.isNeeded) === Boolean(line.batch) &&
      (known.serials === undefined) === (line.serials === undefined) &&
      !isOfOwnBatch(known);
    const place = line.productId === null ? -1 : merged.findIndex(isSame);
    const known = merged[place];
    if (known) merged[place] = { ...known, qty: roundQty(known.qty + line.qty) };
    else merged.push({ ...line, key: rowKey() });
  }
  return merged.length > 0 ? merged : [emptyLine()];
}

/** A line with the name of something that the catalogue doesn't have. */
export const unknownLine = (items: readonly EntryLine[]): EntryLine | undefined =>
  items.find(({ productId, name }) => productId === null && name.trim());

type Checked = Pick<PurchaseEntry, "supplier" | "invoice" | "date" | "items">;

export function entryProblems({ supplier, supplierId, invoice, date, items }: PurchaseEntry): Problems<Checked> {
  const unknown = unknownLine(items);
  return {
    supplier:
      (!supplier.trim() && "Supplier is required") ||
      (supplierId === null && "Select an existing supplier from the list, or add them in Suppliers first"),
    invoice: !invoice.trim() && "Purchase # is required",
    date: !date && "Date is required",
    items:
      (!items.some(({ name }) => name.trim()) && "Add at least one item with a name") ||
      (unknown !== undefined &&
        (isModelOpen(unknown)
          ? `Which phone is ${unknown.name}? Scan the barcode of its box, or choose the phone.`
          : `${unknown.name}: choose it from the list or, if it isn't there, add it to Products first.`)),
  };
}
