import { setTimeout as pause } from "node:timers/promises";
import { startOfNextBusinessDay } from "../../shared/day/businessDay";
import type { StorageKey } from "../../shared/records/stored";
import type { HostContext } from "../context";
import { counterOf } from "../counter/counter";
import type { ShopDatabase } from "../database/engine/types";
import type { Letter, LetterFate } from "../database/queries/reportLetters";
import { dropUnwantedLetters, emailReceivers, mailAccount, NOBODY_RECEIVES } from "./emailSettings";
import { writeLetters } from "./letters";
import { type MailAnswer, MEANINGS, type Unsent, wasAsked } from "./mailAnswer";
import { missedReports } from "./missedReports";
import type { AskedDay } from "./reportedDay";
import { GMAIL, type MailServer, sendMail } from "./sendMail";

/** Until then the PC is busy with opening the shop. */
const AFTER_START = 15_000;
const RETRY_EVERY = 5 * 60_000;
/** How long the report of another PC's close waits for the next one. */
const TOGETHER = 5_000;
const CLOSES: readonly string[] = ["pos_day_closes", "mc_counter_day_closes"] satisfies StorageKey[];
/** How long a shop that is being closed waits for a report that is on its way. */
const LAST_CHANCE = 10_000;
/** How long a letter is tried that the mail server puts off. */
const TRIED_FOR = 7 * 24 * 60 * 60_000;

/** How a day's report went out. */
export interface SentReport {
  sent: boolean;
  recipients: string[];
  reason?: string;
}

interface Work {
  /** Ends with everything that was begun. */
  done: Promise<unknown>;
  /** The reports that are being sent, by their close or date. */
  asked: Map<string, Promise<SentReport>>;
}

const works = new WeakMap<ShopDatabase, Work>();

function workOf({ database }: HostContext): Work {
  const work = works.get(database) ?? { done: Promise.resolve(), asked: new Map() };
  works.set(database, work);
  return work;
}

/** One thing at a time: two at once would send the same letter twice. */
function inTurn<Result>(context: HostContext, task: () => Promise<Result>): Promise<Result> {
  const work = workOf(context);
  const turn = work.done.then(task);
  work.done = turn.catch(() => undefined);
  return turn;
}

/** Mails the report of a day. Asked for again while it is still under way, it goes out once. */
export function mailReport(context: HostContext, server: MailServer, day: AskedDay): Promise<SentReport> {
  const { asked } = workOf(context);
  const name = day.closeId ?? day.date;
  const known = asked.get(name);
  if (known) return known;
  const sending = inTurn(context, () => writeAndSend(context, server, day)).finally(() => asked.delete(name));
  asked.set(name, sending);
  return sending;
}

async function writeAndSend(context: HostContext, server: MailServer, day: AskedDay): Promise<SentReport> {
  for (const missed of missedReports(context)) if (missed.date < day.date) await writeReport(context, missed);
  const ids = await writeReport(context, day);
  if (typeof ids === "string") return { sent: false, recipients: [], reason: ids };
  await sendWaiting(context, server);
  const fates = context.database.queries.reportLetters.fates(ids);
  const unsent = fates.filter(({ state }) => state !== "sent");
  return {
    sent: unsent.length === 0,
    recipients: fates.filter(({ state }) => state === "sent").map(({ address }) => address),
    reason: unsent.find(({ reason }) => reason)?.reason,
  };
}

/** Answers the ids of the letters, which wait now, or the sentence that says why there are none. */
async function writeReport(context: HostContext, day: AskedDay): Promise<string[] | string> {
  const account = mailAccount(context);
  const problem =
    typeof account === "string" ? account : emailReceivers(context.database).length === 0 && NOBODY_RECEIVES;
  if (problem) return problem;
  const ids = await writeLetters(context, day);
  context.database.queries.reportLetters.release();
  return ids;
}

async function sendWaiting(context: HostContext, server: MailServer): Promise<void> {
  const { database, clock } = context;
  const outbox = database.queries.reportLetters;
  dropUnwantedLetters(database);
  const letters = outbox.waiting(clock());
  const account = letters.length > 0 && mailAccount(context);
  if (!account || typeof account === "string") return;
  for (const letter of letters) {
    const answer = await sendMail(server, account, letter);
    // The shop was closed meanwhile: its next start sends the letter.
    if (!database.isOpen()) return;
    outbox.note(letter.id, fateOf(letter, answer, clock()), clock());
    if (endsRound(answer)) return;
  }
}

const endsRound = (answer: MailAnswer) => answer.kind !== "sent" && "endsRound" in MEANINGS[answer.kind];

/** What becomes of a letter after the mail server's answer. */
function fateOf({ postponed }: Letter, answer: MailAnswer, now: number): LetterFate {
  if (answer.kind === "sent") return { state: "sent" };
  const { state, report } = MEANINGS[answer.kind];
  const fate = { state, reason: `${answer.why} ${report}`.trimEnd() };
  if (state !== "waiting" || !wasAsked(answer.kind)) return fate;
  if (now - (postponed ?? now) >= TRIED_FOR) {
    return { state: "refused", reason: `${answer.why} After seven days the report was given up.` };
  }
  return { ...fate, isPostponed: true, due: answer.kind === "limit" ? startOfNextBusinessDay(now) : undefined };
}

/** Mails a few words to everybody who is to get reports, or to the sender while there is nobody. */
export function mailTest(context: HostContext, server: MailServer): Promise<SentReport> {
  return inTurn(context, async () => {
    const account = mailAccount(context);
    if (typeof account === "string") return { sent: false, recipients: [], reason: account };
    const people = emailReceivers(context.database).map(({ email }) => email);
    const receivers = people.length > 0 ? people : [account.address];
    const recipients: string[] = [];
    const failures: Unsent[] = [];
    for (const address of receivers) {
      const made = context.clock();
      const text = `This is a test from ${account.name}. The report of the day comes to this address when the day is closed.\n`;
      const mail = { id: crypto.randomUUID(), address, subject: `${account.name}: test email`, text, made };
      const answer = await sendMail(server, account, mail);
      if (answer.kind === "sent") recipients.push(address);
      else failures.push(answer);
      if (endsRound(answer)) break;
    }
    if (recipients.length > 0) context.database.queries.reportLetters.release();
    const missing = receivers.filter((address) => !recipients.includes(address));
    return { sent: missing.length === 0, recipients, reason: whyMissing(missing, failures) };
  });
}

function whyMissing(missing: readonly string[], failures: readonly Unsent[]): string | undefined {
  const last = failures.at(-1);
  if (!last) return undefined;
  const reasons = new Set(failures.map(({ why }) => why));
  return [`The test email did not reach ${missing.join(", ")}.`, ...reasons, MEANINGS[last.kind].test].join(" ");
}

/**
 * Sends what still waits, now and then, and the reports that nobody has asked for: of a close that the PC did not live to ask
 * for, and of the other PCs of the shop.
 */
export function keepReportsGoing(context: HostContext, server = GMAIL): () => Promise<void> {
  const goOn = () => {
    const work = inTurn(context, async () => {
      for (const missed of missedReports(context)) await writeReport(context, missed);
      await sendWaiting(context, server);
    });
    work.catch((error) => context.log.error("The waiting reports could not be sent.", error));
  };
  const first = setTimeout(goOn, AFTER_START);
  const timer = setInterval(goOn, RETRY_EVERY);
  const endHearing = hearOfCloses(context, goOn);
  return async () => {
    clearTimeout(first);
    clearInterval(timer);
    endHearing();
    await Promise.race([workOf(context).done, pause(LAST_CHANCE, undefined, { ref: false })]);
  };
}

/** Calls back after the other PCs of the shop have closed their days: often several do so at about the same time. */
function hearOfCloses(context: HostContext, report: () => void): () => void {
  const counter = counterOf(context);
  let timer: NodeJS.Timeout | undefined;
  const wait = () => {
    clearTimeout(timer);
    timer = setTimeout(() => {
      if (counter.isBehind("history")) return wait();
      timer = undefined;
      report();
    }, TOGETHER);
  };
  const stopHearing = counter.news.listen((keys) => {
    if (keys.some((key) => CLOSES.includes(key))) wait();
  });
  return () => {
    stopHearing();
    clearTimeout(timer);
    // The server PC is often switched off right after the last till.
    if (timer) report();
  };
}
