import { localDay } from "../../../shared/day/businessDay";
import { keepingAccountsListed, type StoredAccounts } from "../../../shared/events/deletedAccounts";
import type { Account, Answers, EventPlan, Part, Question, Questions, ShopEvent } from "../../../shared/events/event";
import { isPendingExchange } from "../../../shared/events/exchange";
import { isRival, rivalsOf } from "../../../shared/events/newestCosts";
import { lastPurchaseNumber } from "../../../shared/events/purchaseNumber";
import { savedMoves } from "../../../shared/events/stockChangeRows";
import { sameId } from "../../../shared/ids";
import type { LedgerEntry } from "../../../shared/records/ledger";
import type { SaleOrder } from "../../../shared/records/sale";
import { Refusal } from "../../../shared/refusal";
import { unitRows } from "../../../shared/returns/boughtBack";
import { showToast } from "../showToast";
import { heldSalesFrom, queryMoves, querySales, withOlder } from "./historyQueries";
import { lastCertainDayAsync } from "./lastBillDay";
import { patchItemsAsync } from "./rowPatches";
import { findRecord, readStoredAsync, sharedRowsAsync } from "./storeClient";
import { isAnswerLost } from "./storeRequests";

/** The store has not answered whether an event was saved. The same request again does nothing twice. */
export class Unconfirmed extends Refusal {
  constructor(message = "This may have been saved, but the shop's data did not answer. Try again to make sure.") {
    super(message);
  }
}

const NOTICE_MS = 12_000;

const STORED_ACCOUNTS: StoredAccounts = {
  parties: (party) => sharedRowsAsync(party === "customer" ? "pos_customers" : "pos_suppliers"),
  row: (id) => findRecord("pos_ledger_txns", id),
  rowsOf: (account) => rowsOf(account),
};

let lastWrite: Promise<unknown> = Promise.resolve();

/** Waits for its turn: events that are started together build on what the one before has stored. */
export function inTurn<Result>(write: () => Promise<Result>): Promise<Result> {
  const result = lastWrite.then(write);
  lastWrite = result.catch(() => undefined);
  return result;
}

/**
 * Performs an event on this PC's store: reads what it asks for, and writes what it plans, all or nothing. When the
 * answer to the write is lost, the plan is made again from what is stored now, and so tells whether it was saved.
 */
export function performEvent<Request, Answer, Asked extends Questions>(
  event: ShopEvent<Request, Answer, Asked>,
  request: Request,
): Promise<Answer> {
  const planNow = async () => event.plan(request, await readAnswers(event.asks(request)), new Date());
  return inTurn(async () => {
    const plan = await planNow();
    if (!writes(plan)) return plan.answer;
    const { changes, notices } = plan.staged
      ? { changes: plan.changes ?? {}, notices: [] }
      : await keepingAccountsListed(plan.changes ?? {}, STORED_ACCOUNTS);
    try {
      await patchItemsAsync(changes, plan.sets, plan.staged);
      showNotices(notices);
      return plan.answer;
    } catch (error) {
      if (!isAnswerLost(error)) throw error;
      const again = await planNow().catch((failure: unknown) => {
        throw isAnswerLost(failure) ? new Unconfirmed() : error;
      });
      if (writes(again)) throw error;
      showNotices(notices);
      return again.answer;
    }
  });
}

/** What a change has brought about that nobody has asked for. */
export function showNotices(notices: readonly string[] = []): void {
  for (const notice of notices) showToast.warning(notice, NOTICE_MS);
}

const writes = ({ changes = {}, sets = {}, staged }: EventPlan<unknown>): boolean =>
  staged !== undefined || Object.keys(changes).length + Object.keys(sets).length > 0;

/** What is stored under each question, as it is now. */
export async function readAnswers<Asked extends Questions>(questions: Asked): Promise<Answers<Asked>> {
  const answers = Object.entries(questions).map(async ([name, question]) => [name, await read(question)]);
  return Object.fromEntries(await Promise.all(answers));
}

async function read(question: Question): Promise<unknown> {
  if (typeof question === "string") return (await readStoredAsync(question))?.value ?? undefined;
  if ("lastDayOf" in question) return lastCertainDayAsync();
  if ("text" in question) return (await readStoredAsync(question.text))?.text;
  if ("lastNumberOf" in question) return lastPurchaseNumber(await sharedRowsAsync("pos_purchases"));
  return "of" in question ? readPart(question) : findRecord(...question);
}

/** The screens hold these lists, but for older sales. */
async function readPart(part: Part): Promise<readonly unknown[]> {
  if ("since" in part) {
    return part.of === "pos_completed_orders" ? salesFrom(part.since) : sharedRowsAsync(part.of);
  }
  if ("bill" in part) {
    const credit = (await findRecord("pos_completed_orders", part.bill))?.exchange?.returnId;
    return (await sharedRowsAsync(part.of)).filter(
      (record) => sameId(record.originalOrderId, part.bill) || sameId(record.id, credit) || isPendingExchange(record),
    );
  }
  if ("change" in part) return savedMoves(await sharedRowsAsync(part.of), part.change);
  if ("unitsOn" in part) {
    const bill = await findRecord("pos_completed_orders", part.unitsOn);
    const productIds = [...unitRows(bill, await sharedRowsAsync("pos_variants"))];
    return productIds.length > 0 ? queryMoves({ productIds }) : [];
  }
  if ("costing" in part) {
    const purchases = await sharedRowsAsync(part.of);
    const { costing } = part;
    const rivals = rivalsOf(
      costing,
      purchases.find(({ id }) => id === costing.id),
    );
    return purchases.filter((purchase) => isRival(purchase, rivals));
  }
  if ("account" in part) return rowsOf(part.account);
  const customer = (await sharedRowsAsync("pos_customers")).find(({ formId }) => formId === part.enteredOn);
  return customer ? rowsOf({ party: "customer", id: customer.id }) : [];
}

async function rowsOf({ party, id }: Account): Promise<LedgerEntry[]> {
  const rows = await sharedRowsAsync("pos_ledger_txns");
  return rows.filter((row) => row.party === party && sameId(row.partyId, id));
}

/** Every sale from a business day on: the held ones, and from the host those that are older. */
async function salesFrom(day: string): Promise<readonly SaleOrder[]> {
  const held = (await sharedRowsAsync("pos_completed_orders")).filter(
    ({ businessDate, time }) => (businessDate || localDay(time)) >= day,
  );
  return withOlder(held, await querySales({ businessFrom: day, to: heldSalesFrom() }));
}
