/*
 * Runs the commands that counters send and makes each request id take effect at most once. The
 * preparation comes first: a fingerprint of the command and the storing of its picture. Then one
 * change of the store looks the id up in the table of requests, runs the command or repeats its
 * earlier answer, and notes a new answer there. A row without an answer marks an id as given up,
 * so a command that arrives after a withdrawal is refused. A list of products takes the same path,
 * each in a part of one shared change.
 */
import { createHash } from "node:crypto";
import type { AddedProducts } from "../../../shared/bridge/counterChannel";
import type { ShopAnswer } from "../../../shared/bridge/shopCommands";
import { Refusal } from "../../../shared/refusal";
import type { SentCommand, SentProduct } from "../../../shared/shopServer/commandSchema";
import { stableEditJson } from "../../../shared/stableJson";
import type { Actor } from "../../database/engine/core";
import type { ShopStore } from "../database/shopStore";
import type { StoreTurn } from "../database/storeTurn";
import { editProduct } from "./catalogueCommands";
import {
  archiveCustomer,
  cancelReceipt,
  correctReceipt,
  enterOnAccount,
  receiveFromCustomer,
  saveShopCustomer,
} from "./customerCommands";
import { closeDay } from "./dayCommands";
import { saveOfficeRecord, saveShopExpense } from "./officeCommands";
import { saveCashierPolicy, saveShopSettings, saveTaxPolicy } from "./policyCommands";
import { changeSupplier, saveShopPurchase } from "./purchaseCommands";
import { cancelWithdrawnSale, editShopBill, sellOnCredit, takeGoodsBack } from "./saleCommands";
import { type Caller, ShopTurn } from "./shopTurn";
import { changeShopStock } from "./stockCommands";

interface Tools {
  store: ShopStore;
  now(): Date;
  /** Keeps a picture, and answers the reference that is stored on the product. */
  keepPicture(dataAddress: string): string;
}

/**
 * A row of the requests table. For an id that was given up before its command came,
 * refuseFromNowOn writes neither `answer` nor `command`, so both are null; a null `answer` is what
 * marks the withdrawal.
 */
interface KnownRequest {
  counter: string;
  answer: string | null;
  command: string | null;
}

/** Carries a command out, once: sent again, it gets the answer that it had. */
export async function carryOut(tools: Tools, caller: Caller, command: SentCommand): Promise<ShopAnswer> {
  const prepared = prepare(tools, caller, command);
  return tools.store.change(async (turn) => {
    const known = await knownRequests(turn, [caller.requestId]);
    const answer = await carryOutOnce(turn, prepared, known);
    // The row belongs to the same change as the effects of the command. A known id has its row
    // already, so nothing is written for it again.
    await keepAnswers(turn, known.size > 0 ? [] : [{ ...prepared, answer }]);
    return answer;
  });
}

/**
 * Carries out what is done to the products of a list, each by a command of its own, up to the first that is refused. All is
 * stored together: a slow disk takes as long for one.
 */
export async function carryOutAll(
  tools: Tools,
  caller: Caller,
  requests: readonly SentProduct[],
): Promise<AddedProducts> {
  // Each product gets the caller with a request id of its own, so that it is remembered and
  // repeated by itself. The pictures of the whole list are kept here, also those behind a product
  // that is refused later.
  const all = requests.map((request) =>
    prepare(tools, { ...caller, requestId: request.requestId }, { to: "catalogue", request }),
  );
  return tools.store.change(async (turn) => {
    const ids = requests.map(({ requestId }) => requestId);
    const known = await knownRequests(turn, ids);
    const done: (Prepared & { answer: ShopAnswer })[] = [];
    let refused: AddedProducts["refused"];
    for (const prepared of all) {
      try {
        // A refusal ends this part alone, and the change goes on with what came before. Of three
        // products with the second refused, `saved` is 1, `refused` tells why, and the third isn't
        // tried.
        done.push({ ...prepared, answer: await turn.part(() => carryOutOnce(turn, prepared, known)) });
      } catch (error) {
        // Anything but a refusal leaves the whole change, so no answers are kept for the products
        // before it either.
        if (!(error instanceof Refusal)) throw error;
        refused = { error: error.message, code: error.code };
        break;
      }
    }
    // A product that was answered from an earlier request counts as saved but has its row. If two
    // of three were known, `saved` is 3 and one row is written.
    const news = done.filter(({ caller: { requestId } }) => !known.has(requestId));
    await keepAnswers(turn, news);
    return { saved: done.length, refused };
  });
}

interface Prepared {
  caller: Caller;
  command: SentCommand;
  fingerprint: string;
  image: string;
  now(): Date;
}

function prepare({ now, keepPicture }: Tools, caller: Caller, command: SentCommand): Prepared {
  // answerAgain compares this hash to tell a command that is sent again from another one under the
  // same id.
  const fingerprint = createHash("sha256").update(stableEditJson(command)).digest("hex");
  // Written before the change begins: nobody else waits for the disk.
  const image = command.to === "catalogue" && command.request.imageData ? keepPicture(command.request.imageData) : "";
  return { caller, command, fingerprint, image, now };
}

async function carryOutOnce(
  turn: StoreTurn,
  { caller, command, fingerprint, image, now }: Prepared,
  requests: ReadonlyMap<string, KnownRequest>,
): Promise<ShopAnswer> {
  const known = requests.get(caller.requestId);
  // A known id doesn't reach dispatch: no right is asked for and no record is touched a second
  // time.
  if (known) return answerAgain(known, caller, fingerprint);
  const shop = new ShopTurn(turn, caller, now());
  const done = await dispatch(shop, command, image);
  // Can only be told after dispatch, since each command asks for its rights itself. Throwing
  // inside the change keeps what the command has written from being stored.
  if (!shop.hasAskedForRight) throw new Error("A command has to ask for a right, or every cashier could give it.");
  // The notices become part of the stored answer, so a counter that lost the first answer still
  // gets them when it asks again.
  return shop.notices.length > 0 ? { ...done, notices: shop.notices } : done;
}

async function keepAnswers(turn: StoreTurn, done: readonly (Prepared & { answer: ShopAnswer })[]): Promise<void> {
  if (done.length === 0) return;
  // unnest pairs the five arrays by position, so each has to be built from `done` in the same
  // order. The columns `answer` and `command` are left out only by a withdrawal.
  await turn.query(
    `INSERT INTO requests (id, counter, account, answer, command)
     SELECT * FROM unnest($1::text[], $2::text[], $3::text[], $4::text[], $5::text[])`,
    [
      done.map(({ caller }) => caller.requestId),
      done.map(({ caller }) => caller.counter),
      done.map(({ caller }) => caller.account.id),
      done.map(({ answer }) => JSON.stringify(answer)),
      done.map(({ fingerprint }) => fingerprint),
    ],
  );
}

/**
 * After a fault, a counter asks what became of a command. When it was carried out, the counter gets its answer and goes on
 * with that; else it is refused, should it still come.
 */
export function withdraw(store: ShopStore, caller: Caller): Promise<ShopAnswer | undefined> {
  return store.change((turn) => refuseFromNowOn(turn, caller));
}

/**
 * A cashier has given up a command. Nothing is left of a sale on credit, even if it had been carried out; for anything
 * else the counter gets the answer, since it counts.
 */
export function takeBack(
  { store, now, actor }: Pick<Tools, "store" | "now"> & { actor(cashier: string): Promise<Actor> },
  caller: Caller,
): Promise<ShopAnswer | undefined> {
  return store.change(async (turn) => {
    // For a command that was never carried out this marks the id and gives undefined, so there is
    // no sale to cancel.
    const answer = await refuseFromNowOn(turn, caller);
    // The order has to name this very request as its origin; an answer that holds an order for
    // another reason is returned unchanged.
    const isSale = answer?.order?.serverCreditRequestId === caller.requestId;
    if (!answer?.order || !isSale) return answer;
    const shop = new ShopTurn(turn, caller, now());
    const { order } = answer;
    // The entry is made for the cashier named on the order, who may be someone other than the
    // caller.
    shop.logSale(order, { actor: await actor(order.cashier), cause: `withdrawn ${order.id}` });
    // With undefined the counter hears the same as for a command that was never carried out.
    return (await cancelWithdrawnSale(shop, order.id)) ? answer : undefined;
  });
}

/** Answers what has come of the command already. */
async function refuseFromNowOn(turn: StoreTurn, caller: Caller): Promise<ShopAnswer | undefined> {
  const { requestId, counter, account } = caller;
  const known = (await knownRequests(turn, [requestId])).get(requestId);
  // A row without an answer passes on to undefined and gets no second row, so withdrawing twice
  // gives the same result.
  if (known?.answer) return JSON.parse(known.answer) as ShopAnswer;
  if (!known) {
    await turn.query("INSERT INTO requests (id, counter, account) VALUES ($1, $2, $3)", [
      requestId,
      counter,
      account.id,
    ]);
  }
  return undefined;
}

/**
 * Ids without a row are missing from the map, which is how the callers recognise a new request.
 */
async function knownRequests(turn: StoreTurn, ids: readonly string[]): Promise<ReadonlyMap<string, KnownRequest>> {
  const rows = await turn.query<KnownRequest & { id: string }>(
    "SELECT id, counter, answer, command FROM requests WHERE id = ANY($1)",
    [ids],
  );
  return new Map(rows.map((row) => [row.id, row]));
}

function answerAgain({ counter, answer, command }: KnownRequest, caller: Caller, fingerprint: string): ShopAnswer {
  // Has to come before the comparison below: a withdrawn row has no command and would pass there
  // as the same one.
  if (answer === null) throw new Refusal("This change was withdrawn. Enter it again.", "WITHDRAWN");
  // What came with a backup of the shop has told of its answer alone.
  const isSame = command === null || command === fingerprint;
  // The counter has to match as well, so the same command under the same id from another counter
  // is a conflict.
  if (counter === caller.counter && isSame) return JSON.parse(answer) as ShopAnswer;
  throw new Refusal("This change was already saved differently. Refresh and look at it again.", "REQUEST_CONFLICT");
}

/**
 * There is no default case: with strict checks, the compiler reports a new kind of command that
 * returns nothing here.
 */
async function dispatch(shop: ShopTurn, command: SentCommand, image: string): Promise<ShopAnswer> {
  switch (command.to) {
    case "customer":
      return changeShop(shop, command.request.action);
    case "purchase":
      return command.request.op === "submit"
        ? saveShopPurchase(shop, command.request)
        : changeSupplier(shop, command.request.action);
    case "stock":
      return changeShopStock(shop, command.request);
    case "catalogue":
      return editProduct(shop, command.request, image);
  }
}

function changeShop(
  shop: ShopTurn,
  action: Extract<SentCommand, { to: "customer" }>["request"]["action"],
): Promise<ShopAnswer> {
  switch (action.kind) {
    case "credit":
      return sellOnCredit(shop, action);
    case "billEdit":
      return editShopBill(shop, action);
    case "return":
      return takeGoodsBack(shop, action);
    case "profile":
      return saveShopCustomer(shop, action);
    case "archive":
      return archiveCustomer(shop, action);
    case "entry":
      return enterOnAccount(shop, action);
    case "receive":
      return receiveFromCustomer(shop, action);
    case "editReceipt":
      return correctReceipt(shop, action);
    case "cancelReceipt":
      return cancelReceipt(shop, action);
    case "dayClose":
      return closeDay(shop, action);
    case "expense":
      return saveShopExpense(shop, action);
    case "office":
      return saveOfficeRecord(shop, action);
    case "taxPolicy":
      return saveTaxPolicy(shop, action);
    case "shopSettings":
      return saveShopSettings(shop, action);
    case "cashierPolicy":
      return saveCashierPolicy(shop, action);
  }
}
