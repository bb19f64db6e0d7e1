/*
 * Wraps a repository so that each read and write of the FBR settings and of the fiscal queue
 * passes through here. On the way in, the token is taken out of the settings and handed to the
 * credentials; on the way out, the settings are shown with an empty token and the queue is read
 * from its own store. A patch also captures new sales and returns as documents. Writes run in one
 * transaction, so a failure leaves neither a record without its document nor a credential without
 * its settings.
 */
import type { Database } from "better-sqlite3";
import type { FbrStatus } from "../../shared/bridge/fbrChannel";
import type { RowChange } from "../../shared/bridge/storeChannel";
import { FBR_DEFAULTS, type FbrConfig } from "../../shared/fbrSettings";
import type { StoredRecord } from "../../shared/records/common";
import { Refusal } from "../../shared/refusal";
import { SALES_KEY } from "../../shared/salesWindow";
import { createFbrCredentials, type TokenProtection } from "./fbrCredentials";
import { createFbrQueue } from "./fbrQueue";
import { isRecord, parseOrNull, recordsOf } from "./jsonValues";
import { uniqueReturns } from "./migrations/returns";
import { inTransaction } from "./transaction";
import type { Entries, Repository, ShopDatabase } from "./types";

const SETTINGS_KEY = "pos_fbr_settings";
const QUEUE_KEY = "pos_fbr_queue";
const RETURNS_KEY = "pos_returns";
/**
 * Lists whose records are added to the stored ones when the app sends them in `setManyFromApp`;
 * the other keys are replaced.
 */
const APPENDED_KEYS = [SALES_KEY, "pos_stock_moves"];

/**
 * Lays the shop's fiscal side around the store: the FBR token never leaves the host, and while FBR is on, every new
 * sale and return is kept as a fiscal document in the same transaction.
 */
export function attachFbrDocuments(
  connection: Database,
  repository: Repository,
  clock: () => number,
  protection?: TokenProtection,
): Repository & Pick<ShopDatabase, "setManyFromApp" | "fbr"> {
  const credentials = createFbrCredentials(connection, protection);
  const queue = createFbrQueue(connection, clock);
  const storedReturn = connection.prepare<[string]>("SELECT 1 FROM sale_returns WHERE id = ?");
  // Held in memory alone: it starts as false at each opening and has to be set again with
  // `setPaired`.
  let paired = false;
  let warning: string | undefined;

  const transaction = <Result>(work: () => Result): Result => inTransaction(connection, work);
  // Settings that are missing or unreadable count as empty. This is the one reader that may still
  // see an old token, so its result must not be shown.
  const storedSettings = (): Partial<FbrConfig> => {
    const stored = parseOrNull(repository.get(SETTINGS_KEY));
    return isRecord(stored) ? stored : {};
  };
  // The defaults fill the gaps, and the empty token comes last so that it replaces a stored one.
  const profile = (): FbrConfig => ({ ...FBR_DEFAULTS, ...storedSettings(), token: "" });
  const queueText = () => JSON.stringify(queue.entries(parseOrNull(repository.get(QUEUE_KEY))));

  function protectedText(text: string): string {
    const sent = parseOrNull(text);
    if (!isRecord(sent)) throw new Refusal("Check the FBR settings.");
    // A paired counter may still save settings that are switched off.
    if (sent.enabled && paired) {
      throw new Refusal("Configure FBR on the authoritative shop server. Counter submission is disabled.");
    }
    const kept = JSON.stringify(credentials.protect(sent, profile()));
    // Reached just when the protection didn't throw, so the warning of an earlier failure no
    // longer holds.
    warning = undefined;
    return kept;
  }

  function cleaned(values: Entries): Entries {
    // Refuses the whole write before anything is stored.
    if (QUEUE_KEY in values) throw new Refusal("FBR evidence is managed by the native fiscal service.");
    const settings = values[SETTINGS_KEY];
    return settings === undefined ? values : { ...values, [SETTINGS_KEY]: protectedText(settings) };
  }

  function shown(entries: Entries, skip?: ReadonlySet<string>): Entries {
    const answer = { ...entries };
    if (SETTINGS_KEY in answer) answer[SETTINGS_KEY] = JSON.stringify(profile());
    // The queue may have documents while the store has no entry under its key, so it is added as
    // soon as it isn't empty, unless the caller skips it.
    if (!skip?.has(QUEUE_KEY) && (QUEUE_KEY in answer || !queue.isEmpty())) answer[QUEUE_KEY] = queueText();
    return answer;
  }

  function captureSales(ids: string[], current: FbrConfig): void {
    for (const document of repository.rows(SALES_KEY, ids)) queue.capture({ kind: "sale", profile: current, document });
  }

  function captureReturn(document: StoredRecord, current: FbrConfig): void {
    // Without an original id no sale is looked up, and `original` stays undefined.
    const saleId = String(document.originalOrderId ?? "");
    const [original] = saleId ? repository.rows(SALES_KEY, [saleId]) : [];
    // A credit note goes out under the settings its sale was captured with. If the sale was kept
    // under NTN 123 and the shop now has 999, the note has 123.
    queue.capture({ kind: "credit_note", profile: queue.profileOfSale(saleId) ?? current, document, original });
  }

  /** The returns of a patch that the store doesn't have yet, as they were sent. */
  function returnsToCapture(changes: Record<string, RowChange>, sets: Entries): StoredRecord[] {
    // A whole list gets its unique ids first, so that two returns with the same id are looked up
    // as two.
    const upserted = (changes[RETURNS_KEY]?.upsert ?? []).map(parseOrNull);
    const sent = [...recordsOf(uniqueReturns(parseOrNull(sets[RETURNS_KEY]))), ...recordsOf(upserted)];
    // Rows are stored under the list's key and the record's id, such as "pos_returns:R1".
    return sent.filter(({ id }) => !storedReturn.get(`${RETURNS_KEY}:${id}`));
  }

  // Opens no transaction itself; both callers below put it in one, which the captures after the
  // write depend on.
  const patch: Repository["patch"] = (changes, sets = {}, merges = false) => {
    // Read before the write: a patch that brings new settings along is still captured under the
    // old ones.
    const current = profile();
    const active = current.enabled && !paired;
    // Must come before the write, after which every sent return would be found in the table. With
    // FBR off, returns still matter while the queue has documents, because their sale may be among
    // them.
    const newReturns = paired || (!active && queue.isEmpty()) ? [] : returnsToCapture(changes, sets);
    const answer = repository.patch(changes, cleaned(sets), merges);
    // Just the ids that the store reports as inserted, so a changed bill isn't captured again.
    if (active) captureSales(answer[SALES_KEY]?.inserted ?? [], current);
    for (const sent of newReturns) captureReturn(sent, current);
    return answer;
  };

  const setMany = (values: Entries) => transaction(() => repository.setMany(cleaned(values)));

  function status(): FbrStatus {
    return {
      settings: profile(),
      queue: queue.entries(parseOrNull(repository.get(QUEUE_KEY))),
      paired,
      ready: false,
      ...(warning ? { warning } : {}),
    };
  }

  /** Earlier versions kept the token readable. Where it cannot be protected now, the shop must open all the same. */
  function takeOver(settings: string): void {
    // The failure ends here: the old settings stay in the store as they were, and `status` passes
    // on the warning.
    try {
      setMany({ [SETTINGS_KEY]: settings });
    } catch {
      warning =
        "The legacy FBR token could not be protected. It has not been exposed. Retry on this PC before configuring FBR.";
    }
  }

  // Runs once for each opening, before the wrapped repository is handed out.
  const old = storedSettings();
  if (old.token) takeOver(JSON.stringify(old));
  return {
    ...repository,
    get(key, app) {
      // Answers "[]" and not null when there are no documents.
      if (key === QUEUE_KEY) return queueText();
      const text = repository.get(key, app);
      return key === SETTINGS_KEY && text !== null ? JSON.stringify(profile()) : text;
    },
    set: (key, value) => setMany({ [key]: value }),
    setMany,
    setManyFromApp(values) {
      const entries = Object.entries(values);
      // A sale list of two bills becomes two upserts, while a setting sent along stays a plain
      // value.
      const appended = entries.filter(([key]) => APPENDED_KEYS.includes(key));
      const changes = Object.fromEntries(appended.map(([key, text]) => [key, asNewRows(key, text)]));
      const sets = Object.fromEntries(entries.filter(([key]) => !(key in changes)));
      transaction(() => patch(changes, sets, true));
    },
    patch: (...request) => transaction(() => patch(...request)),
    migrate(values, marker) {
      // A queue among the migrated values is dropped, and the settings are held back for
      // `takeOver`, so a token that can't be protected doesn't stop the migration.
      const { [QUEUE_KEY]: _, [SETTINGS_KEY]: settings, ...rest } = values;
      return transaction(() => {
        if (!repository.migrate(rest, marker)) return false;
        // Settings that the shop already has win over the migrated ones.
        if (settings && repository.get(SETTINGS_KEY) === null) takeOver(settings);
        return true;
      });
    },
    remove(key) {
      if (key === SETTINGS_KEY || key === QUEUE_KEY) {
        throw new Refusal("Disable FBR in Settings; fiscal evidence cannot be removed.");
      }
      repository.remove(key);
    },
    // `skip` is needed twice: without the second one, `shown` would add the queue again.
    entries: (portable, skip, app) => shown(repository.entries(portable, skip, app), skip),
    importEntries: (skip) => shown(repository.importEntries(skip), skip),
    fbr: {
      setPaired(now) {
        paired = now;
      },
      status,
      save(settings) {
        setMany({ [SETTINGS_KEY]: JSON.stringify(settings) });
        return status();
      },
    },
  };
}

/** A list that is sent whole, as new records at the head of the stored one. */
function asNewRows(key: string, text: string): RowChange {
  // Anything but an array is refused, since no records could be read from it.
  const list = parseOrNull(text);
  if (!Array.isArray(list)) throw new Refusal(`${key} must contain an array`);
  return { upsert: list.map((record) => JSON.stringify(record)), front: true };
}
