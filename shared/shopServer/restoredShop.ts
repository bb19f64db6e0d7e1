import * as z from "zod";
import { isMakersCode } from "../catalogue/productCodes";
import { localDay } from "../day/businessDay";
import { wholePaisa } from "../money/money";
import type { CashEntry, Expense } from "../records/cash";
import type { None } from "../records/common";
import type { LedgerEntry } from "../records/ledger";
import type { ProductHeader, Variant } from "../records/product";
import type { Purchase } from "../records/purchase";
import type { CartLine, SaleOrder } from "../records/sale";
import type { SaleReturn } from "../records/saleReturn";
import { type SharedKey, sharedKeys } from "../records/storageKeys";
import type { ListKey, StoredLists } from "../records/stored";

/*
 * A shop server can come back from a copy that is older than what its counters know. Each counter then
 * 1. saves a safety backup of all that it has,
 * 2. asks which records the server lacks (`lacking`),
 * 3. hands over its day closes, the server PC also the records of the shop's people, and tells what is only in its
 *    backup (`handOver`),
 * 4. queues its own cash bills that can safely be sent once more, and from then on goes by the restored shop.
 * Until the fourth step is stored, everything is done again after an interruption, and does nothing twice.
 */

/** Which shop records are from, and the copy that this shop was last brought back from. */
export interface ShopOrigin {
  shop?: string;
  restored?: string;
}

export const isSameOrigin = (one: ShopOrigin, other: ShopOrigin): boolean =>
  one.shop === other.shop && one.restored === other.restored;

/** When a shop was brought back, by its mark. One that never was is the earliest; older versions marked without a time. */
const broughtBackAt = (mark: string): number =>
  mark === "" ? 0 : Date.parse(/^\d{4}-\d\d-\d\dT\S+/.exec(mark)?.[0] ?? "") || 1;

/** A mark for a shop that is brought back now: later than every other one that is known, whatever the clocks say. */
export function newMark(now: number, known: readonly string[], id: string): string {
  const at = Math.max(now, ...known.map((mark) => broughtBackAt(mark) + 1));
  return `${new Date(at).toISOString()} ${id}`;
}

/** Two servers can have the same shop: the one on which it was brought back later has it now. */
export const isLater = (mark = "", other = ""): boolean => broughtBackAt(mark) > broughtBackAt(other);

const YEAR = 366 * 24 * 3_600_000;

/**
 * Whether a mark that somebody on the network names can be a real one, if only by a clock that is ahead. Nobody may name one
 * so late that the shop could never be brought back after it.
 */
export const canBeMark = (mark: string, now: number): boolean => broughtBackAt(mark) < now + YEAR;

/** Whether a server has the shop as it was before: no counter goes back to that by itself. */
export const isLeftBehind = (there: ShopOrigin, here: ShopOrigin): boolean =>
  there.shop === here.shop && isLater(here.restored, there.restored);

/** The lists that tell what was sold, taken back, paid and bought. */
export const MONEY_LISTS = [
  "pos_completed_orders",
  "pos_returns",
  "pos_ledger_txns",
  "pos_purchases",
  "pos_cash_txns",
  "pos_expenses",
] as const;
type MoneyList = (typeof MONEY_LISTS)[number];

/** Those of them that move the cash in a drawer. */
export const DRAWER_LISTS = [
  "pos_completed_orders",
  "pos_returns",
  "pos_cash_txns",
  "pos_expenses",
] as const satisfies readonly MoneyList[];

/** What follows from them, or can be counted again: of these nobody is told what a restored copy lacks. */
type NotTold = "pos_stock_moves" | "pos_godown_moves" | "pos_stock_audits";
type Forgotten = Exclude<Extract<ListKey, SharedKey<"later" | "later, beside its own">>, MoneyList | NotTold>;
/** Fails to compile, naming the list, when one that the shop server keeps would vanish with nobody told. */
export type NoneForgotten = None<Forgotten>;

/** The list of the changes that the server has carried out, by their ids. */
export const REQUESTS = "requests";

const MOST_AT_ONCE = 20_000;

export const STAFF_LISTS = sharedKeys("server PC only");

export const staffRecord = z.object({ list: z.enum(STAFF_LISTS), record: z.looseObject({ id: z.string().min(1) }) });
/** What was entered of the shop's people: only the server PC has it, and no number of it is ever given anew. */
export type StaffRecord = z.infer<typeof staffRecord>;

const MOST_GOODS = 4_000;

const lostRecord = z.object({
  /** A bill that the server has, but as it was before it was edited, stands there under the request of its edit. */
  list: z.enum([...MONEY_LISTS, REQUESTS]),
  id: z.string().max(1_000),
  /** By which people know it. */
  number: z.string().max(200),
  /** Customer, supplier or head of the cash book; empty when there is none. */
  party: z.string().max(200),
  totalPaisa: z.int(),
  date: z.string().max(200),
  /** It stands on an account and is no payment. */
  isEntry: z.literal(true).optional(),
  /** What stands on it, for whoever enters it again: no paper may be left. */
  goods: z.string().max(MOST_GOODS).optional(),
  /** Of a credit bill: what was paid at once. */
  paidPaisa: z.int().optional(),
  /** The cash that it has left in the drawer of the counter which tells of it, and the day whose close counts that. */
  drawer: z.object({ paisa: z.int(), day: z.string().max(200) }).optional(),
});
/** A record that only a counter still has. */
export type LostRecord = z.infer<typeof lostRecord>;

export const lostName = ({ list, id }: Pick<LostRecord, "list" | "id">) => `${list}:${id}`;

export const keptApartSchema = z.object({
  /** The file of the safety backup, on the counter that names it. */
  backup: z.string().min(1).max(4_096),
  savedAt: z.iso.datetime(),
  /** A shop can lose years: then they come in several parts. */
  records: z.array(lostRecord).max(MOST_AT_ONCE),
});
/** What is only in the safety backup of a counter. */
export interface KeptApart extends z.infer<typeof keptApartSchema> {
  counterId: string;
}

/** What somebody has to enter again, or to look up in the backup; nothing for rows that belong to another record. */
export function lostRecordOf<List extends MoneyList>(
  list: List,
  record: StoredLists[List],
  nameOf: (entry: LedgerEntry) => string,
): LostRecord | undefined {
  const told = TOLD[list](record as never, nameOf);
  if (!told) return undefined;
  // Records of older versions can lack anything. None of them may keep the others from being told.
  const { number, party, date, totalPaisa, isEntry, goods = [], paidPaisa = 0 } = told;
  const lines = typeof goods === "string" ? goods : goods.map(lineText).join(", ");
  const text = (value: unknown) => String(value ?? "").slice(0, 200);
  const sum = Number.isSafeInteger(totalPaisa) ? totalPaisa : 0;
  return {
    ...{ list, id: String(record.id), number: text(number), party: text(party), date: text(date), totalPaisa: sum },
    ...(isEntry && { isEntry }),
    ...(lines && { goods: lines.slice(0, MOST_GOODS) }),
    ...(paidPaisa > 0 && Number.isSafeInteger(paidPaisa) && { paidPaisa }),
  };
}

const lineText = ({ name, quantity }: Pick<CartLine, "name" | "quantity">) => `${quantity} × ${name}`;

/** The edit of a bill, with what it came to. */
export const lostEditOf = (bill: SaleOrder): LostRecord => ({
  ...(lostRecordOf("pos_completed_orders", bill, () => "") as LostRecord),
  list: REQUESTS,
  id: bill.serverBillEditRequestId ?? bill.billEdits?.at(-1)?.id ?? "",
});

interface Told extends Pick<LostRecord, "number" | "totalPaisa" | "date" | "paidPaisa" | "isEntry"> {
  party: string | undefined;
  goods?: string | readonly Pick<CartLine, "name" | "quantity">[];
}

const dayOf = ({ businessDate, time }: { businessDate?: string; time: string }) => businessDate || localDay(time);

const isPayment = ({ type }: LedgerEntry): boolean => type === "receipt" || type === "payment";

/** What a bill, its return or its edit, or a purchase has done to an account is told with that. */
function isOfDocument(entry: LedgerEntry): boolean {
  const { id, documentId = id, refNo } = entry;
  if (id.includes(":khata") || id.startsWith("BE-")) return true;
  // By hand, the number is typed.
  return !isPayment(entry) && documentId !== id && documentId !== refNo;
}

const TOLD: { [List in MoneyList]: (record: never, nameOf: (entry: LedgerEntry) => string) => Told | undefined } = {
  pos_completed_orders: (bill: SaleOrder) => ({
    number: bill.id,
    party: bill.customerName,
    totalPaisa: wholePaisa(bill.total),
    date: dayOf(bill),
    goods: bill.items,
    paidPaisa: wholePaisa(bill.khata?.paid ?? 0),
  }),
  pos_returns: (given: SaleReturn) => ({
    number: given.originalOrderId || String(given.id),
    party: "",
    totalPaisa: wholePaisa(given.refundTotal),
    date: dayOf(given),
  }),
  pos_ledger_txns(entry: LedgerEntry, nameOf) {
    if (isOfDocument(entry)) return undefined;
    const { id, refNo, date, debit = 0, credit = 0 } = entry;
    const told = { number: refNo || id, party: nameOf(entry), totalPaisa: wholePaisa(Math.abs(credit - debit)), date };
    if (isPayment(entry)) return told;
    const side = debit > credit ? "Debit" : "Credit";
    return { ...told, isEntry: true, goods: [side, entry.description].filter(Boolean).join(": ") };
  },
  pos_purchases: ({ invoice, supplier, totalCost, date, items = [] }: Purchase) => ({
    number: invoice,
    party: supplier,
    totalPaisa: wholePaisa(totalCost),
    date,
    goods: items.map(({ name, qty }) => ({ name, quantity: qty })),
  }),
  pos_cash_txns({ documentId, refNo = "", head, amount, date, direction, description }: CashEntry) {
    if (documentId) return undefined;
    const goods = [direction === "in" ? "In" : "Out", description].filter(Boolean).join(": ");
    return { number: refNo, party: head, totalPaisa: wholePaisa(amount), date, goods };
  },
  pos_expenses: ({ category, description, amount, date }: Expense) => ({
    number: description,
    party: category,
    totalPaisa: wholePaisa(amount),
    date,
  }),
};

/**
 * Whether a counter may send a bill once more by itself. Credit is on an account that may be somebody else's now, and of a
 * bill that was changed the money has moved since: a person looks at those.
 */
export function canSendAgain(bill: SaleOrder, hasReturn: boolean): boolean {
  return !bill.mirrored && !bill.remote && isPlainCashSale(bill) && !hasReturn;
}

/**
 * What the shop takes for paid in cash on a replacement bill whose return the copy lacks: entered again, that return pays its whole
 * value back in cash. What was never paid but stood on an account is no cash, however it is entered.
 */
export const paidByReturn = ({ total, exchange }: Pick<SaleOrder, "total" | "exchange">): number =>
  exchange && !exchange.khata ? Math.min(total, exchange.amount) : 0;

function isPlainCashSale(bill: SaleOrder): boolean {
  const isForCash = !bill.khata && !bill.installment && !bill.serverCreditRequestId;
  return isForCash && !bill.billEdits?.length && !bill.serverBillEditRequestId && bill.status === "completed";
}

/**
 * Whether the article that has a line's number now is the one that was sold: numbers were given anew since the copy, and so were
 * the shop's own codes. A maker's barcode is no other article's, whatever somebody has named it since.
 */
export function isSameArticle(line: CartLine, variant: Variant | undefined, product: ProductHeader | undefined) {
  if (!variant || !product) return false;
  const code = line.barcode || line.sku;
  return code === (variant.barcode || variant.sku) && (line.name === product.name || isMakersCode(code));
}

/** Whether a customer's number still means whom it meant. Many customers of a shop have the same name. */
export const isSameCustomer = (
  known: { name?: string; phone?: string },
  customer: { name: string; phone?: string } | undefined,
): boolean => customer?.name === known.name && (customer?.phone || "") === (known.phone || "");
