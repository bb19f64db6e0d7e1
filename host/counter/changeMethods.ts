/*
 * Answers what the screens ask about changes that go to the shop server. Each exported function
 * takes the host's context and a request, finds the counter that belongs to the context, and hands
 * a change to its commands under the name of its kind. Whatever submits, retries or withdraws a
 * change first requires somebody to be signed in. For accounts, purchases and stock a change can
 * be pending under that name, and the status answers from it even while the server is away; with
 * nothing pending, a link that is down is a refusal.
 */
import type { AddedProducts } from "../../shared/bridge/counterChannel";
import type { ShopPurchaseAnswer, ShopPurchaseRequest } from "../../shared/bridge/purchaseCommands";
import type { ShopAnswer } from "../../shared/bridge/shopCommands";
import type { ShopStockAnswer, ShopStockRequest } from "../../shared/bridge/stockCommands";
import type { SaleOrder } from "../../shared/records/sale";
import { Refusal } from "../../shared/refusal";
import type { SentCommand, SentProduct, ShopAction } from "../../shared/shopServer/commandSchema";
import { requireSignedIn } from "../access/rights";
import type { HostContext } from "../context";
import { storedAudit } from "./commands";
import { type Counter, counterOf } from "./counter";

/** How long a screen, and whatever is asked after it, waits for the history. It asks again as long as there is more. */
const REFRESH_LIMIT = 2_000;

type Action = SentCommand & { to: "customer" };

type AccountRequest =
  | { op: "status" | "refresh" | "officeRefresh" | "retry" | "withdraw" }
  | { op: "submit"; action: ShopAction }
  | { op: "lookup"; invoiceId: string }
  | { op: "agriBags"; cnic: string; from: string; to: string };

/** Accounts, credit sales, returns, day closes, office and the shop's settings. */
export async function answerAccounts(context: HostContext, input: { op: string }): Promise<object> {
  const counter = counterOf(context);
  // The cast checks nothing at run time. An op that isn't in the union passes through the switch
  // and ends in the refusal below it.
  const request = input as AccountRequest;
  switch (request.op) {
    case "status": {
      // Waiting makes sense only while nothing is pending. The pending change is read again
      // afterwards, because one can have been submitted during the wait.
      if (!counter.commands.pending("customer")) await counter.commands.accountsSettled();
      const pending = counter.commands.pending("customer") ?? null;
      if (!pending) requireServer(counter);
      // With a change pending, the state that the counter already holds has to do, so that the
      // screens can show the change without the server. Otherwise the current state is asked for.
      // Either may be missing, and then the three settings below are null.
      const state = pending ? counter.state : await counter.currentState();
      const { taxPolicy, cashierPolicy, shopSettings } = state ?? {};
      return {
        pending: pending && {
          requestId: pending.requestId,
          ...aboutAction(context, (pending.command as Action).request.action),
          ...(counter.commands.canWithdraw(pending) && { canWithdraw: true }),
        },
        taxPolicy: taxPolicy ?? null,
        cashierPolicy: cashierPolicy ?? null,
        shopSettings: shopSettings ?? null,
        copied: counter.copied,
      };
    }
    case "refresh":
    case "officeRefresh":
      return refresh(counter);
    case "submit":
      requireSignedIn(context);
      // Only the action is passed on, not the whole request, so that other fields of the input go
      // no further.
      return counter.commands.submit({ to: "customer", request: { op: "submit", action: request.action } });
    case "retry":
      requireSignedIn(context);
      return counter.commands.retry("customer");
    case "withdraw":
      requireSignedIn(context);
      counter.commands.withdraw("customer");
      return {};
    case "lookup": {
      const { remoteOrder } = await counter.ask("lookup", { invoiceId: request.invoiceId });
      // Stored before the answer is returned, so that a screen that acts on the answer finds the
      // bill in the list already.
      keepRemoteSale(context, remoteOrder);
      return { remoteOrder };
    }
    case "agriBags": {
      const { cnic, from, to } = request;
      return counter.ask("agriBags", { cnic, from, to });
    }
  }
  throw unknownAction();
}

export async function answerPurchases(
  context: HostContext,
  input: { op: string },
): Promise<ShopPurchaseAnswer & ShopAnswer> {
  const counter = counterOf(context);
  const request = input as ShopPurchaseRequest;
  switch (request.op) {
    case "status": {
      const pending = counter.commands.pending("purchase");
      if (!pending) requireServer(counter);
      return {
        pending: pending ? { invoice: nameOf(pending.command) } : null,
        copied: counter.copied,
      };
    }
    case "refresh":
      return refresh(counter);
    case "retry":
      requireSignedIn(context);
      return counter.commands.retry("purchase");
    case "submit":
    case "supplier":
      requireSignedIn(context);
      // Both kinds go on as they came, op included: it tells a purchase from a change to a
      // supplier.
      return counter.commands.submit({ to: "purchase", request });
  }
  throw unknownAction();
}

export async function answerStock(context: HostContext, request: ShopStockRequest): Promise<ShopStockAnswer> {
  const counter = counterOf(context);
  switch (request.op) {
    case "status": {
      const pending = counter.commands.pending("stock");
      if (!pending) requireServer(counter);
      // Covers two cases at once: nothing is pending, or the command isn't one for stock. The
      // comparison also narrows the type, which the next line needs to reach the stock command.
      if (pending?.command.to !== "stock") return { pending: null };
      // The lines are left out of the answer; all other fields of the command stay. The underscore
      // marks a name that is taken out only to drop it.
      const { lines: _lines, ...command } = pending.command.request.command;
      return { pending: { ...command, ...(counter.commands.canWithdraw(pending) && { canWithdraw: true }) } };
    }
    case "retry":
      requireSignedIn(context);
      return counter.commands.retry("stock") as Promise<ShopStockAnswer>;
    case "withdraw":
      requireSignedIn(context);
      counter.commands.withdraw("stock");
      return {};
    case "submit": {
      requireSignedIn(context);
      const { command, auditId } = request;
      // The screen names the audit by its id alone, and its content is read from this PC's own
      // records. Without an id the request has no audit field at all.
      const audit = auditId ? { audit: storedAudit(context, auditId) } : {};
      return counter.commands.submit({
        to: "stock",
        request: { op: "submit", command, ...audit },
      }) as Promise<ShopStockAnswer>;
    }
  }
  throw unknownAction();
}

export async function answerCatalogue(context: HostContext, command: SentProduct): Promise<object> {
  requireSignedIn(context);
  return counterOf(context).commands.submit({ to: "catalogue", request: command });
}

export async function addProducts(context: HostContext, commands: readonly SentProduct[]): Promise<AddedProducts> {
  requireSignedIn(context);
  return counterOf(context).commands.addProducts(commands);
}

/** By which people know a change again. */
function aboutAction({ database }: HostContext, action: Action["request"]["action"]) {
  const { kind } = action;
  if (kind === "receive") {
    // The action holds just the customer's id, so the name comes from this PC's list. A customer
    // who isn't in it gives an undefined name, not an error.
    const [payer] = database.rows("pos_customers", [action.localId]);
    return { kind, payment: { customer: payer?.name, amount: action.amount } };
  }
  if (kind !== "credit") return { kind };
  const { customerName: customer, total } = action.order;
  return { kind, sale: { customer, total } };
}

const unknownAction = () => new Refusal("This version of the program doesn't know that action.");

function requireServer({ link }: Counter): void {
  // The message is the link's own reason for being away; the code lets a caller tell this from
  // other refusals.
  if (!link.isUp) throw new Refusal(link.whyAway, "NO_ANSWER");
}

/** Waits until this PC has what the server has; not for ever, for years of history take their time. */
async function refresh(counter: Counter): Promise<{ more: boolean; copied?: number }> {
  // A failure is reported and doesn't end the refresh: the loop below decides whether the server
  // is really away.
  await counter.refreshState().catch((error: unknown) => counter.sayWhy(error));
  counter.work();
  // Measured with the monotonic clock, so that setting the PC's time neither cuts the wait short
  // nor draws it out.
  const end = performance.now() + REFRESH_LIMIT;
  // Looks again about every 50 ms, so some 40 times within the 2,000 ms. A link that breaks
  // meanwhile ends the wait with a refusal at the next look. When the time is up the answer is
  // "more", with the count copied so far, and the caller has to ask again.
  while (counter.isBehind("shop") || counter.isBehind("history")) {
    requireServer(counter);
    if (performance.now() > end) return { more: true, copied: counter.copied };
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
  // The screens hear of all of it before this answer.
  await counter.catchUp();
  return { more: false };
}

/** Bills of other counters that were looked up, for the screens to read like any other. */
function keepRemoteSale({ database, push }: HostContext, order: SaleOrder | null): void {
  // Replaces the whole list: it holds the last bill looked up, or nothing when the lookup found
  // none.
  database.set("mc_remote_sales", JSON.stringify(order ? [order] : []));
  // Pushed after the write, since screens that read the list on hearing this must find the new
  // one.
  push("posData.onExternalChange", ["mc_remote_sales"]);
}

function nameOf({ request }: SentCommand): string {
  // An empty invoice number falls back to the general words too, which is why this is not a check
  // for undefined alone.
  if ("purchase" in request) return request.purchase.invoice || "A new purchase";
  return "action" in request && request.action.kind === "payment" ? "A supplier's payment" : "A supplier's change";
}
