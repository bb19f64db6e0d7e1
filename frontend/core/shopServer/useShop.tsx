import { type ReactNode, useCallback, useEffect, useState, useSyncExternalStore } from "react";
import { Link } from "react-router";
import type { ShopAnswer } from "../../../shared/bridge/shopCommands";
import type { Questions, ShopEvent } from "../../../shared/events/event";
import { useAuth } from "../auth";
import { performEvent } from "../store/performEvent";
import { ShopLink, type ShopLinkState } from "./shopLink";
import { SHOP_SUBJECTS, type ShopSubject } from "./shopSubjects";

const LOOK_AGAIN_MS = 3_000;
const OFFICE_CLOSED = "Only the shop administrator changes these records, on the server PC.";

interface Options {
  /** Gets the result of a change that was interrupted and has now been finished. */
  recovered?: (result: ShopAnswer) => void;
  /** This screen can take an interrupted credit sale back. */
  recoversSales?: boolean;
}

/**
 * When no answer comes, this fails, and `whenRecovered` is told it later: it closes the form that has asked for the event,
 * which could be sent once more. The recovery of any other change leaves open what is typed there.
 */
export type PerformEvent = <Request, Answer, Asked extends Questions>(
  event: ShopEvent<Request, Answer, Asked>,
  request: Request,
  whenRecovered?: (answer: Answer) => void,
) => Promise<Answer>;

export interface Shop
  extends Pick<ShopLinkState, "pending" | "ended" | "taxPolicy" | "cashierPolicy" | "shopSettings"> {
  /** Which of the shop's counters this PC is; null on a single PC. */
  counterId: string | null;
  /** Performs an event where the shop keeps its records: on this PC, or at the shop server. */
  perform: PerformEvent;
  refresh(): Promise<void>;
  /** Nothing may be changed now. Never on a shop with a single PC. */
  blocked: boolean;
  /** It is being asked how the shop stands, or a change is under way. */
  busy: boolean;
  /** Of no change is it open whether it was saved. Also while the shop server is away: this PC itself knows what it has sent. */
  settled: boolean;
  /** Why whoever is signed in can never change these records: it is said before anything is entered. */
  closed: string | undefined;
  /** How the link to the shop server stands, for above the screen's content; null on a single PC. */
  panel: ReactNode;
}

/** The records that a screen changes, wherever the shop keeps them. */
export function useShop(subject: keyof typeof SHOP_SUBJECTS, { recovered, recoversSales }: Options = {}): Shop {
  const { isShared, user } = useAuth();
  const isLinked = isShared && (subject !== "office" || user?.role === "admin");
  const [link] = useState(() => new ShopLink(SHOP_SUBJECTS[subject]));
  const state = useSyncExternalStore(link.subscribe, link.state);
  useEffect(() => {
    if (isLinked) void link.refresh();
  }, [isLinked, link]);
  const isHeldUp = isLinked && !state.busy && (state.problem !== "" || state.pending !== null || state.more);
  useEffect(() => {
    if (!isHeldUp) return;
    const timer = setInterval(() => void link.lookAgain(), LOOK_AGAIN_MS);
    return () => clearInterval(timer);
  }, [isHeldUp, link]);

  const perform = useCallback<PerformEvent>(
    (event, request, whenRecovered) =>
      isShared && event.inShop
        ? link.perform(event, event.inShop, request, whenRecovered)
        : performEvent(event, request),
    [isShared, link],
  );
  const { pending, ended, taxPolicy, cashierPolicy, shopSettings } = state;
  const closed = isShared && !isLinked ? OFFICE_CLOSED : undefined;
  return {
    perform,
    refresh: link.refresh,
    blocked: isShared && link.blocked,
    busy: isShared && state.busy,
    settled: !isShared || link.settled,
    closed,
    panel: isShared ? (
      <>
        {isLinked && <ShopPanel link={link} state={state} recovered={recovered} recoversSales={recoversSales} />}
        {closed && <p className="card px-3 py-2 text-warn">{closed}</p>}
        {!closed && link.subject.words.note && <p className="text-sm text-muted">{link.subject.words.note}</p>}
      </>
    ) : null,
    pending,
    ended,
    taxPolicy,
    cashierPolicy,
    shopSettings,
    counterId: user?.counterId ?? null,
  };
}

function ShopPanel({ link, state, recovered, recoversSales }: Options & { link: ShopLink; state: ShopLinkState }) {
  const { busy, checked, pending, problem, more, copied } = state;
  const { words } = link.subject;
  const isWell = checked && !pending && !problem && !more && copied === undefined;
  if (isWell && !words.linked) return null;
  return (
    <div className="card flex flex-wrap items-center justify-between gap-3 px-3 py-2">
      <p role="status" className={`min-w-48 flex-1 ${isWell ? "text-muted" : "text-warn"}`}>
        {statusLine(state, words)}
      </p>
      {pending?.canWithdraw && (
        <button type="button" className="btn btn-sm" disabled={busy} onClick={() => void link.withdraw()}>
          Withdraw it
        </button>
      )}
      {pending?.kind === "credit" && !recoversSales && !busy ? (
        <Link to="/pos" className="btn btn-sm">
          Open POS for sale recovery
        </Link>
      ) : (
        <button
          type="button"
          className="btn btn-sm"
          disabled={busy}
          onClick={() => void (pending ? link.retry((result) => recovered?.(result)) : link.refresh())}
        >
          {buttonText(state, words)}
        </button>
      )}
    </div>
  );
}

function statusLine({ pending, problem, checked, more, copied }: ShopLinkState, words: ShopSubject["words"]): string {
  if (pending) return words.pending(pending);
  if (problem) return problem;
  if (!checked) return words.checking;
  if (copied !== undefined) {
    return `The shop's history is still coming to this PC: ${copied} % is here. Cash sales go on; until then balances are incomplete, and credit and returns wait.`;
  }
  return more ? words.more : (words.linked ?? "");
}

function buttonText({ busy, pending, more }: ShopLinkState, words: ShopSubject["words"]): string {
  if (busy) return "Please wait…";
  if (pending) return words.recover;
  return more ? "Load more history" : words.again;
}
