import type { LetterFate } from "../database/queries/reportLetters";

/** What an answer means for its mail, for the others that wait, and what people are told to do. */
interface Meaning {
  state: Exclude<LetterFate["state"], "sent">;
  /** The other mails would fare no better now. */
  endsRound?: true;
  /** How it goes on with a report, and with a test, which nobody sends by itself. */
  report: string;
  test: string;
}

const TRIED_AGAIN = { report: "The report is sent again by itself.", test: "Send the test again later." };

export const MEANINGS = {
  "no connection": {
    state: "waiting",
    endsRound: true,
    report: "The report is sent by itself when the internet is back.",
    test: "Send the test again when the internet is back.",
  },
  "wrong date": {
    state: "waiting",
    endsRound: true,
    report: "The report is sent by itself once it is right.",
    test: "Then send the test again.",
  },
  closing: { state: "waiting", endsRound: true, ...TRIED_AGAIN },
  "put off": { state: "waiting", ...TRIED_AGAIN },
  limit: { state: "waiting", report: "The report is sent tomorrow.", test: "Send the test again tomorrow." },
  "account refused": {
    state: "held",
    endsRound: true,
    report: "Then send a test email in Settings → Day Close Reports.",
    test: "Then send the test again.",
  },
  refused: { state: "refused", report: "", test: "Then send the test again." },
} satisfies Record<string, Meaning>;

/** The mail server has not been asked, so that it can't have put the mail off. */
export const wasAsked = (kind: keyof typeof MEANINGS): boolean => kind !== "no connection" && kind !== "wrong date";

/** How a mail went, and for one that isn't sent, why, with what can be mended. */
export type MailAnswer = { kind: "sent" } | Unsent;
export interface Unsent {
  kind: keyof typeof MEANINGS;
  why: string;
}

/** What the mail library tells of a failure. Its own texts are never shown: they quote the conversation. */
export interface MailError {
  code?: string;
  /** The command that was answered; "CONN" before the first. */
  command?: string;
  responseCode?: number;
  response?: string;
  originalCode?: string;
}

/** Reads the codes that an answer begins with, as "550-5.4.5". Its words change as Gmail likes. */
export function readAnswer(error: MailError, sender: string, receiver: string): Unsent {
  const { code, command, responseCode = 0, response = "", originalCode = "" } = error;
  if (!responseCode) return withoutAnswer(originalCode);

  const isLasting = responseCode >= 500;
  const [, detail = ""] = /^\d{3}[ -]\d\.(\d{1,3}\.\d{1,3})\b/.exec(response) ?? [];
  if (isLasting && detail === "4.5") {
    return { kind: "limit", why: `Gmail takes no more emails from ${sender} today: its daily limit is reached.` };
  }
  const isAboutSignIn = code === "EAUTH" || (responseCode >= 530 && responseCode < 540);
  // A server that greets with a refusal hasn't looked at any mail.
  if (responseCode === 421 || command === "CONN" || (isAboutSignIn && !isLasting)) {
    return { kind: "closing", why: "Gmail is busy." };
  }
  if (isAboutSignIn) {
    return { kind: "account refused", why: `Gmail did not accept the app password of ${sender}. Make a new one.` };
  }
  // Gmail's own state, the way there and the conversation say nothing of an address or a mail.
  if (/^[345]\./.test(detail) && detail !== TOO_LARGE_FOR_GMAIL) return { kind: "put off", why: "Gmail is busy." };
  if (isLasting) return refusal(detail, command, sender, receiver);
  const isAboutReceiver = command === "RCPT TO";
  const why = isAboutReceiver ? `${receiver} takes no emails now, as when its mailbox is full.` : "Gmail is busy.";
  return { kind: "put off", why };
}

const TOO_LARGE_FOR_GMAIL = "3.4";
const TOO_LARGE = ["2.3", TOO_LARGE_FOR_GMAIL];
const WRONG_SENDER = ["1.7", "1.8"];

function refusal(detail: string, command: string | undefined, sender: string, receiver: string): Unsent {
  if (TOO_LARGE.includes(detail) || (command === "DATA" && !/^[12]\./.test(detail))) {
    const why = `Gmail refused this email to ${receiver} as unwanted or too large. Choose fewer reports for this person.`;
    return { kind: "refused", why };
  }
  if (command === "MAIL FROM" || WRONG_SENDER.includes(detail)) {
    const why = `Gmail does not let ${sender} send emails. Open Gmail in a browser and see what it asks for.`;
    return { kind: "account refused", why };
  }
  if (detail.startsWith("2.")) {
    return { kind: "refused", why: `The mailbox of ${receiver} is full or closed. Ask its owner.` };
  }
  return { kind: "refused", why: `Gmail refused the email to ${receiver}. Check the address.` };
}

function withoutAnswer(originalCode: string): Unsent {
  if (!/CERT|LEAF_SIGNATURE/.test(originalCode)) {
    return { kind: "no connection", why: "There is no connection to Gmail." };
  }
  const refused = "Gmail's certificate was not accepted, so nothing was sent.";
  // A PC without a battery begins years ago, until the internet sets it.
  if (/NOT_YET_VALID|HAS_EXPIRED/.test(originalCode)) {
    return { kind: "wrong date", why: `${refused} Set the date of this PC right.` };
  }
  // By itself that doesn't end: a program stands between the shop and its mail.
  return { kind: "account refused", why: `${refused} Turn off email scanning in this PC's antivirus program.` };
}
