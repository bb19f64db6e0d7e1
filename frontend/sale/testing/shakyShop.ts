/*
 * Plays a shop server and the line to it in memory, around a counter's Commands and the test
 * shop's database, so that a sale or payment can break at a chosen moment. A request enters at
 * `customer`, passes through `answer` to Commands, and reaches the server by `ask`; `copy` brings
 * the server's bills and payments into the shop's own records. `requests` is the server's memory
 * and outlives a restart, while `line`, `isOn` and `callsLeft` decide where a step fails. Opening
 * it also wraps the window's data channel, which therefore has to exist before.
 */
import type { HostContext } from "../../../host/context";
import { Commands } from "../../../host/counter/commands";
import { NoAnswer } from "../../../host/counter/serverConnection";
import type { ServerLink } from "../../../host/counter/serverLink";
import type { CounterAnswer } from "../../../shared/bridge/counterChannel";
import { LOST_ANSWER } from "../../../shared/bridge/greeting";
import type { ShopAnswer } from "../../../shared/bridge/shopCommands";
import { newPaymentId } from "../../../shared/events/customerPayment";
import type { SaleOrder } from "../../../shared/records/sale";
import { Refusal } from "../../../shared/refusal";
import type { SentCommand, ShopAction } from "../../../shared/shopServer/commandSchema";
import type { RealShop } from "../../core/testing/realShop";

/** How the line between this PC and the shop server is. Every state but the first two ends with the next request. */
export type Line =
  | "works"
  | "is down"
  | "loses the request"
  | "loses the answer"
  | "breaks after the answer"
  | "is refused"
  /** The answer reaches this PC's own program, but not its window. */
  | "loses the window";

interface Known {
  answer?: ShopAnswer;
  /**
   * Set for a payment alone: `payments` takes whatever has an amount, even 0, and leaves out the
   * rest.
   */
  amount?: number;
  /** Who has paid it. */
  from?: string;
}

/**
 * The counter's own program, as it keeps and recovers its commands, with a small shop server that takes sales on credit and
 * payments: what it has stored is in `bills` and `payments`.
 */
export function openShakyShop(shop: RealShop) {
  // By request id. A withdrawn one stays as a mark, so that the same request coming late is
  // refused and not carried out.
  const requests = new Map<string, Known | "withdrawn">();
  let line: Line = "works";
  let isOn = true;
  let callsLeft = Number.POSITIVE_INFINITY;
  let skipped = 0;
  let slowed: Promise<void> | undefined;
  let answerNow: (() => void) | undefined;
  const isUp = () => isOn && line !== "is down";

  const entries = () => [...requests].flatMap(([id, known]) => (known === "withdrawn" ? [] : [{ id, ...known }]));
  const bills = () => entries().flatMap(({ answer }) => answer?.order ?? []);
  const payments = () =>
    entries().flatMap(({ id, amount, from = "" }) => (amount === undefined ? [] : [{ id, amount, from }]));

  const carryOut = (requestId: string, { request }: SentCommand): ShopAnswer => {
    const known = requests.get(requestId);
    if (known === "withdrawn") throw new Refusal("This change was withdrawn. Enter it again.", "WITHDRAWN");
    // A repeated id gets the first answer and stores nothing, so a retry after a lost answer makes
    // no second bill or payment.
    if (known) return known.answer ?? {};
    const { action } = request as { action: ShopAction };
    const answer: ShopAnswer =
      action.kind === "credit" ? { order: { ...action.order, serverCreditRequestId: requestId } } : {};
    const paid = action.kind === "receive" && { amount: action.amount, from: String(action.localId) };
    requests.set(requestId, { answer, ...paid });
    return answer;
  };

  /** The power fails after so many calls, in the middle of whatever goes on. */
  const spend = () => {
    // Off below zero, not at zero: after failAfter(1) one call still passes (1 to 0), and the next
    // turns the power off (0 to -1).
    callsLeft -= 1;
    if (callsLeft < 0) isOn = false;
    return isOn;
  };

  const ask = async (operation: string, { requestId, command }: { requestId: string; command: SentCommand }) => {
    await new Promise((resolve) => setTimeout(resolve));
    await slowed;
    // Read after both waits, so that a state set while slowDown holds the request still counts for
    // it.
    const now = line;
    if (!isUp()) throw new NoAnswer(operation === "command", undefined);
    // Stands before the one-time states, so that taking back uses none of them up. It overwrites a
    // request that was carried out, which then drops out of `bills` and `payments`.
    if (operation === "takeBack") {
      requests.set(requestId, "withdrawn");
      return {};
    }
    if (now !== "works") line = now === "breaks after the answer" ? "is down" : "works";
    // What was carried out is answered again.
    if (now === "is refused" && !requests.has(requestId)) throw new Refusal("The shop server refuses this.", "REFUSED");
    // Thrown before carryOut, so the server knows nothing of the request. A lost answer throws the
    // same error after it, when the bill or payment is already stored.
    if (now === "loses the request") throw new NoAnswer(true, undefined);
    const answer = carryOut(requestId, command);
    if (now === "loses the answer" || !spend()) throw new NoAnswer(true, undefined);
    // Put back after the reset above, because `customer` still has to see it when it decides
    // whether the window hears the answer.
    if (now === "loses the window") line = now;
    return { answer, revisions: {} };
  };

  const keepBill = (bill: SaleOrder) => {
    const own = (shop.value("pos_completed_orders") ?? []) as SaleOrder[];
    if (own.every(({ id }) => id !== bill.id)) shop.changeOutside({ pos_completed_orders: [bill, ...own] });
  };

  /** What the server has comes to this PC. */
  const copy = async () => {
    if (!isUp()) throw new NoAnswer(false, undefined);
    for (const bill of bills()) keepBill(bill);
    const rows = payments().map(({ id, amount, from }) => ({
      ...{ id: newPaymentId(id), party: "customer", partyId: from, type: "receipt", debit: 0, credit: amount },
      date: "2026-01-02",
    }));
    const ledger = (shop.value("pos_ledger_txns") ?? []) as { id: string }[];
    // Copying again adds no second row: a payment whose id is in the ledger already is left out.
    const missing = rows.filter(({ id }) => ledger.every((row) => row.id !== id));
    if (missing.length > 0) shop.changeOutside({ pos_ledger_txns: [...ledger, ...missing] });
  };

  const context = { database: shop.database, clock: () => Date.now() + skipped, log: { error: () => undefined } };
  const start = () =>
    new Commands(
      context as unknown as HostContext,
      {
        ask,
        // A getter, so that Commands sees the line as it is now and not as it was at the start.
        get isUp() {
          return isUp();
        },
        whyAway: "The shop server does not answer.",
      } as unknown as ServerLink,
      {
        ...{ sendDone: async () => undefined, signIn: async () => undefined, clocks: async () => undefined },
        ...{ catchUp: copy, keepBill },
      },
    );
  let commands = start();

  const answer = async (request: { op: string; action: ShopAction }): Promise<object> => {
    switch (request.op) {
      case "status": {
        await commands.accountsSettled();
        const pending = commands.pending("customer");
        // With a command still pending, the status is given even while the server is away.
        if (!pending && !isUp()) throw new Refusal("The shop server does not answer.", "NO_ANSWER");
        const { action } = (pending?.command.request as { action: ShopAction } | undefined) ?? {};
        return {
          pending: pending
            ? { requestId: pending.requestId, kind: action?.kind, canWithdraw: commands.canWithdraw(pending) }
            : null,
          taxPolicy: { revision: 1, taxEnabled: false, taxRateBasisPoints: 0 },
        };
      }
      case "submit":
        return commands.submit({ to: "customer", request: { op: "submit", action: request.action } });
      case "retry":
        return commands.retry("customer");
      case "withdraw":
        commands.withdraw("customer");
        return {};
      default:
        // Before the copy, since a bill taken back is no longer among `bills` and so isn't copied.
        await commands.takeBack();
        await copy();
        return { more: false };
    }
  };
  const lost = { ok: false, error: "The shop does not answer.", code: LOST_ANSWER } as const;
  const customer = async (request: { op: string; action: ShopAction }): Promise<CounterAnswer> => {
    if (!spend()) return lost;
    const answered = await answer(request).then(
      (data): CounterAnswer => ({ ok: true, data: data as never }),
      (error: unknown): CounterAnswer => {
        if (error instanceof Refusal) return { ok: false, error: error.message, code: error.code };
        return error instanceof NoAnswer
          ? { ok: false, error: "The shop server does not answer.", code: "NO_ANSWER" }
          : lost;
      },
    );
    // Asked only now, as the power can fail while the request is being answered: the server may
    // have carried out what is reported here as lost. It also has to come before the line is
    // reset.
    const isHeard = isOn && line !== "loses the window";
    if (line === "loses the window") line = "works";
    return isHeard ? answered : lost;
  };

  const channel = window.posData as NonNullable<typeof window.posData>;
  const { requestAsync } = channel;
  channel.requestAsync = async (request) => (spend() ? requestAsync(request) : lost);

  return {
    customer,
    bills,
    payments,
    /** What was given up here, and the server may still have. */
    givenUp: () => shop.database.queries.counterWork.withdrawn().map(({ requestId }) => requestId),
    pending: () => commands.pending("customer"),
    set line(next: Line) {
      line = next;
    },
    get line() {
      return line;
    },
    /** Nothing is answered until `answer`. */
    slowDown(): void {
      // A second call keeps the promise that requests already wait for; a new one would leave them
      // without an answer.
      slowed ??= new Promise((answered) => {
        answerNow = () => {
          slowed = undefined;
          answered();
        };
      });
    },
    answer: () => answerNow?.(),
    waitAMinute(): void {
      skipped += 61_000;
    },
    // Calls of `customer` and of the data channel count, and so does each command that gets as far
    // as its answer. With 1, a submit is let in and carried out, but its answer is lost, if no
    // other call comes between.
    failAfter(calls: number): void {
      callsLeft = calls;
    },
    get isOn() {
      return isOn;
    },
    /** The program starts again, with what was stored. */
    restart(): void {
      // The line, the skipped time and the server's requests stay as they were: only the counter's
      // program was off.
      isOn = true;
      callsLeft = Number.POSITIVE_INFINITY;
      commands = start();
    },
  };
}

export type ShakyShop = ReturnType<typeof openShakyShop>;
