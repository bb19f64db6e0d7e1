/*
 * Keeps the shop's settings for reports by e-mail, tells who receives them and which account sends
 * them, and says what still stands in the way. What comes in to be saved is checked strictly and
 * refused as a whole, whereas what is already stored is read leniently, so that one damaged field
 * doesn't take the others with it. Reading, status and sending all start from the same stored
 * value, and the password is kept apart from it.
 */
import * as z from "zod";
import type { DailyEmailSettings, DailyEmailStatus, EmailRecipient } from "../../shared/bridge/reportMethods";
import type { ValueKey } from "../../shared/records/stored";
import { Refusal } from "../../shared/refusal";
import {
  defaultOwnerRecipient,
  EMAIL,
  GMAIL_SERVER,
  isConsumerAddress,
  MAX_REPORT_RECIPIENTS,
  plainAddress,
} from "../../shared/reports/emailRecipients";
import { recipientSections } from "../../shared/reports/reportSections";
import type { HostContext } from "../context";
import type { ShopDatabase } from "../database/engine/types";
import { isTill } from "./countedDrawers";
import { keepMailPassword, mailPassword } from "./mailPassword";
import { keepReported, reportedBy } from "./reportedCloses";
import type { MailAccount } from "./sendMail";

const KEY = "pos_daily_email" satisfies ValueKey;

/**
 * The address is brought into its plain form before its length and pattern are checked, so
 * whatever is stored or compared later is already in that form.
 */
const address = z.string().transform(plainAddress).pipe(z.string().max(200).regex(EMAIL));
const recipient = z.object({
  name: z.string().trim().max(80),
  email: address,
  enabled: z.boolean().optional(),
  preset: z.string().max(40).optional(),
  scope: z.enum(["shop", "cashier"]).optional(),
  cashierId: z.string().max(100).optional(),
  sections: z.record(z.string().max(40), z.boolean()).optional(),
});
/**
 * The owner may be left without an address, as an empty text; the other recipients have to have
 * one.
 */
const owner = recipient.extend({ email: address.or(z.literal("")) });

/**
 * The strict form of what is saved. Password, host and sender may be missing: a missing host or
 * sender keeps the one stored before, and a missing password leaves the kept one untouched.
 */
const given = z.object({
  enabled: z.boolean(),
  owner,
  recipientAccess: z.array(recipient),
  password: z.string().max(200).optional(),
  host: z.enum([GMAIL_SERVER, ""]).optional(),
  sender: address.optional(),
});

/** Of a stored person only the address has to be right. Whatever isn't stored as off is on. */
const known = recipient.extend({
  name: recipient.shape.name.catch(""),
  enabled: recipient.shape.enabled.catch(undefined),
  preset: recipient.shape.preset.catch(undefined),
  scope: recipient.shape.scope.catch(undefined),
  cashierId: recipient.shape.cashierId.catch(undefined),
  sections: z
    .record(
      z.string(),
      z.unknown().transform((isOn) => isOn !== false),
    )
    .optional()
    .catch(undefined),
});

/** What cannot be read of older settings is missing, and the rest stands. */
const stored = z.object({
  enabled: z.boolean().catch(false),
  /** Milliseconds: closes from before are nobody's business. */
  since: z.number().optional().catch(undefined),
  owner: known.extend({ email: owner.shape.email }).catch(defaultOwnerRecipient),
  recipientAccess: z
    .array(known.nullable().catch(null))
    .catch([])
    .transform((people) => people.filter((person) => person !== null)),
  host: z.string().catch(""),
  /** The shop's registered address sends while nobody has chosen another. */
  sender: address.optional().catch(undefined),
});
type Stored = z.infer<typeof stored>;

/**
 * Never fails on what is stored: no value, broken JSON and JSON of another shape all end in usable
 * settings.
 */
export function readEmailSettings(database: ShopDatabase): Stored {
  let value: unknown;
  try {
    value = JSON.parse(database.get(KEY) ?? "{}");
  } catch {
    value = {};
  }
  // The catches of the single fields help only inside an object. For a stored null or list the
  // whole schema fails, and parsing an empty object then gives the defaults: reports off, the
  // default owner, nobody else.
  return stored.catch(() => stored.parse({})).parse(value);
}

const registeredAddress = (database: ShopDatabase) => plainAddress(database.get("pos_admin_email") ?? "");

/** Those who get the report by e-mail: with nothing to read in it, a letter is none. */
export function emailReceivers(database: ShopDatabase): EmailRecipient[] {
  const settings = readEmailSettings(database);
  // A missing `enabled` counts as on. An owner without an address drops out here, and so does a
  // person whose sections are all off.
  return [settings.owner, ...settings.recipientAccess].filter(
    (person) => person.enabled !== false && person.email && Object.values(recipientSections(person)).some(Boolean),
  );
}

/** Who no longer gets reports doesn't get those either that still wait. */
export function dropUnwantedLetters(database: ShopDatabase): void {
  // While reports are off the list is empty, so no address is named as one to keep letters for.
  const people = readEmailSettings(database).enabled ? emailReceivers(database) : [];
  database.queries.reportLetters.keepFor(people.map(({ email }) => email));
}

const PLACE = "in Settings → Day Close Reports";
const SENT_BY_SERVER = "The server PC sends the report, if that is set up there.";
export const NOBODY_RECEIVES = `Nobody receives the email report. Turn a person and their reports ON ${PLACE}.`;

/** Who sends the reports, as far as it is settled. */
function senderOf(context: HostContext) {
  // `host` and `enabled` are taken out, so that `settings` serves here only for the chosen sender.
  const { enabled, host, ...settings } = readEmailSettings(context.database);
  const registeredSender = registeredAddress(context.database);
  const sender = settings.sender ?? registeredSender;
  // An address that isn't a consumer one can send only when the host is explicitly Gmail's. With
  // an empty host it needs another server, which `mailAccount` then refuses.
  const needsServer = sender !== "" && !isConsumerAddress(sender) && host !== GMAIL_SERVER;
  // The password is looked up by the sender's address, so without an address there is nothing to
  // look up.
  const password = sender === "" ? undefined : mailPassword(context, sender);
  return { enabled, sender, registeredSender, host, needsServer, password };
}

/** The account that the reports are sent from, or the sentence that says what is missing. */
export function mailAccount(context: HostContext): MailAccount | string {
  // A till stops here, before its own settings are looked at. The checks after it go from the
  // general to the particular, and the first that fails is the one sentence given back.
  if (isTill(context.database)) return SENT_BY_SERVER;
  const { enabled, sender, needsServer, password } = senderOf(context);
  if (!enabled) return `Email reports are OFF ${PLACE}.`;
  if (!sender) return `Choose the Gmail address that sends the reports ${PLACE}.`;
  if (needsServer) return `Reports are sent with Gmail only. Choose a Gmail address ${PLACE}.`;
  if (!password) return `Gmail's app password is missing. Add it ${PLACE}.`;
  // An empty shop name falls back as well, not only a missing one.
  return { address: sender, password, name: context.database.get("biz_name") || "Day Close" };
}

export function emailStatus(context: HostContext): DailyEmailStatus {
  const { database } = context;
  // The password is split off, so that spreading `sender` into the status can't carry it along;
  // the status tells only whether there is one.
  const { password, ...sender } = senderOf(context);
  const { owner, recipientAccess } = readEmailSettings(database);
  const outbox = database.queries.reportLetters;
  const account = mailAccount(context);
  const nobody = emailReceivers(database).length === 0 && NOBODY_RECEIVES;
  // One problem is shown at a time: first what the account lacks, then that nobody receives, and
  // only then what the outbox reports.
  const problem = typeof account === "string" ? account : nobody || outbox.problem();
  const isSentByServer = isTill(database);
  // The part for a till has to follow the spread of `sender`, for it overrides its `enabled`.
  return {
    ...sender,
    ...(isSentByServer && { isSentByServer, enabled: false }),
    passwordSet: password !== undefined,
    owner,
    recipientAccess,
    ready: !problem,
    problem,
    queued: outbox.queued(),
    last: outbox.last(),
  };
}

/** Stores what the administrator has settled, and refuses what could never work. */
export function saveEmailSettings(context: HostContext, input: DailyEmailSettings): void {
  const { database, clock } = context;
  // `checked` throws before anything is written, so refused input leaves the settings as they
  // were.
  const { password = "", sender, host, ...settings } = checked(input);
  const before = readEmailSettings(database);
  // `since` stays while reports were already on. On since 1,000 and saved at 5,000, it remains
  // 1,000; if they were off before, it becomes 5,000. An empty host is a choice and is stored;
  // only a missing one takes the earlier.
  const next = {
    ...settings,
    owner: { ...settings.owner, name: "Owner" },
    since: before.enabled ? before.since : clock(),
    host: host ?? before.host,
    sender: sender ?? before.sender,
  };
  // The address that will send after this save, so that a password given together with a new
  // sender is kept for the new one.
  const account = next.sender ?? registeredAddress(database);
  // People copy it from Google with the blanks that make it readable.
  const plainPassword = password.replace(/\s/g, "");
  if (plainPassword && !account) throw new Refusal("Enter the Gmail address that sends the reports first.");

  // The order matters: `dropUnwantedLetters` reads the settings back from the database, so they
  // have to be set first. `before` was read ahead of the write and still tells whether reports had
  // been on.
  database.transaction(() => {
    if (plainPassword) keepMailPassword(context, account, plainPassword);
    database.set(KEY, JSON.stringify(next));
    dropUnwantedLetters(database);
    if (plainPassword || sender) database.queries.reportLetters.release();
    if (!before.enabled) keepReported(context, reportedBy(context));
  });
}

function checked(input: DailyEmailSettings) {
  const { success, data } = given.safeParse(input);
  if (!success) throw new Refusal("Enter a valid email address.");
  const people = [data.owner, ...data.recipientAccess];
  // The owner counts too, even without an address.
  if (people.length > MAX_REPORT_RECIPIENTS) throw new Refusal("Up to 5 people can receive reports.");
  const addresses = people.map(({ email }) => email).filter(Boolean);
  // A set holds equal addresses once: of three with two alike it has 2, fewer than 3. Empty ones
  // were left out before, and spellings with the same plain form count as alike.
  if (new Set(addresses).size < addresses.length) throw new Refusal("This email is already in the recipient list.");
  return data;
}
