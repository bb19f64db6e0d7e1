import type { Database } from "better-sqlite3";
import type { BackupShop } from "../../../shared/backup/backupDocument";
import type { ShopAnswer } from "../../../shared/bridge/shopCommands";
import type { ListKey, StorageKey } from "../../../shared/records/stored";
import type { SentCommand } from "../../../shared/shopServer/commandSchema";
import type { FeedPart } from "../../../shared/shopServer/feed";
import type { CounterState, Done, ShopAccount } from "../../../shared/shopServer/operations";
import type { DRAWER_LISTS, KeptApart, ShopOrigin } from "../../../shared/shopServer/restoredShop";
import type { ActivityPlace } from "../../../shared/shopServer/sharedActivity";
import { collections, type Entity, rowId, tables } from "../engine/collections";
import { statementCache } from "../engine/statements";

export interface CopyOrigin extends ShopOrigin {
  /** By which the records were copied, if this counter was connected to another server since. */
  registration?: string;
  /** The mark that the shop had then, if the server has an older state of it now. */
  mark?: string;
}

/** What a PC notes of the shared shop that its records are from. */
interface Notes {
  /** On a single PC that has taken such a shop over with a backup. */
  shop: BackupShop;
  /**
   * When the backups were made that this PC has made of the records here, as ISO times. None of them says so on another PC, so
   * that by them a shop knows the PC which it comes from. A restore empties it.
   */
  backupTimes: readonly string[];
  /** When the backup was made that the records here were restored from, as an ISO time. */
  fromBackup: string;
  /** The opening cash that came with that backup, of the days that were open then. */
  restoredOpenings: Readonly<Record<string, string>>;
  /**
   * Up to where each part of the shop was copied; without the note, none ever was. One without a number is emptied first,
   * as soon as the records here are the shop's; with 0 they lie here just as the shop has them. `place.ts` alone writes it.
   */
  mirrored: Partial<Record<FeedPart, number>>;
  /**
   * Where the records here are from. The server's own mark differs while this PC has not taken a restored shop over.
   * `place.ts` alone writes it.
   */
  origin: CopyOrigin;
  /** The id of a shop that was brought in by mistake: what was copied of it is nothing to the next one. */
  wrongShop: string;
  /** The safety backup that was made before this state of the shop is taken over. */
  savedBefore: ShopOrigin & { backup: string };
  /** What is only in the safety backups of this PC, the newest first. */
  keptApart: KeptApart[];
  /** What the server has last said of this counter. */
  state: CounterState;
  /** Up to where the server PC has the shop's activity log. */
  activity: ActivityPlace;
  /** This PC has everything that it needs to sell for the shared shop. */
  paired: true;
  /**
   * An earlier version has let this PC go after the server had come back without it: what is here may be all that is left of
   * its latest bills.
   */
  forgotten: true;
  /** On the server PC: the latest day closes of all PCs of which the owner has a report, by their ids. */
  reported: readonly string[];
  /** The code with which the server doesn't take this PC for a counter any more. */
  lost: string;
  /** Since when the server of this counter doesn't answer, and when this PC was closed meanwhile, by its own clock. */
  away: { since: number; closedAt?: number };
}

/** Something done here that the server has not taken yet. */
export interface Waiting {
  id: string;
  item: Done;
}

/** What the server has refused: it waits for a person. */
export interface Refused extends Waiting {
  error: string;
  code: string | null;
}

/** The methods of the channel whose changes can be interrupted, one of each at a time. */
export type CommandMethod = Exclude<SentCommand["to"], "catalogue">;

export type CommandOutcome = { answer: ShopAnswer } | { refusal: string; code?: string };

/** A change whose outcome no screen knows yet. */
export interface PendingCommand {
  method: CommandMethod;
  requestId: string;
  command: SentCommand;
  sentAt: number;
  outcome?: CommandOutcome;
}

export interface KnownAccount {
  account: ShopAccount;
  passwordHash: string;
}

interface CommandRow {
  method: CommandMethod;
  request_id: string;
  command: string;
  sent_at: number;
  outcome: string | null;
}

const pendingCommand = (row: CommandRow): PendingCommand => ({
  method: row.method,
  requestId: row.request_id,
  command: JSON.parse(row.command) as SentCommand,
  sentAt: row.sent_at,
  ...(row.outcome && { outcome: JSON.parse(row.outcome) as CommandOutcome }),
});

/**
 * What a counter has still to tell its shop server, and what it knows of it. It stands beside the shop's lists, so that a
 * sale and its place in the queue are stored together, and no restored backup takes either away.
 */
export function counterWork(connection: Database) {
  const statement = statementCache(connection);
  const knownAccount = (row: { account: string; password_hash: string }): KnownAccount => ({
    account: JSON.parse(row.account) as ShopAccount,
    passwordHash: row.password_hash,
  });
  /** The newest bill has the first place. */
  const billIds = (order: "ASC" | "DESC", most: number, first: number) =>
    (
      statement(
        `SELECT substr(id, length(source_key) + 2) AS id FROM sales
         WHERE source_key = 'pos_completed_orders' ORDER BY position ${order} LIMIT ? OFFSET ?`,
      ).all(most, first) as { id: string }[]
    ).map(({ id }) => id);
  const waiting = (row: { id: string; item: string }): Waiting => ({ id: row.id, item: JSON.parse(row.item) as Done });

  return {
    note<Name extends keyof Notes>(name: Name): Notes[Name] | undefined {
      const row = statement("SELECT value FROM counter_notes WHERE name = ?").get(name) as
        | { value: string }
        | undefined;
      return row && (JSON.parse(row.value) as Notes[Name]);
    },
    keepNote<Name extends keyof Notes>(name: Name, value: Notes[Name]): void {
      statement("INSERT OR REPLACE INTO counter_notes VALUES (?, ?)").run(name, JSON.stringify(value));
    },

    dropNote(name: keyof Notes): void {
      statement("DELETE FROM counter_notes WHERE name = ?").run(name);
    },

    /** Some records of a list, for one that is to be emptied bit by bit. What the server still has to get stays. */
    someIds(key: StorageKey, most: number): string[] {
      const entity = collections.get(key);
      if (!entity) return [];
      const rows = statement(
        `SELECT substr(id, length(source_key) + 2) AS id FROM ${tables[entity]}
         WHERE source_key = ? AND substr(id, length(source_key) + 2) NOT IN (SELECT id FROM counter_queue) LIMIT ?`,
      ).all(key, most);
      return (rows as { id: string }[]).map(({ id }) => id);
    },

    /** The ids of bills, the newest first. */
    newestBills: (most: number, first = 0): string[] => billIds("ASC", most, first),
    oldestBills: (most: number, first = 0): string[] => billIds("DESC", most, first),
    /** What all bills on this PC come to. */
    soldHere: () =>
      statement(
        `SELECT count(*) AS bills, ifnull(sum(total_paisa), 0) AS paisa FROM sale_search
         WHERE source_key = 'pos_completed_orders'`,
      ).get() as { bills: number; paisa: number },

    has(key: ListKey, id: string): boolean {
      const entity = collections.get(key);
      return !!entity && statement(`SELECT 1 FROM ${tables[entity]} WHERE id = ?`).get(rowId(key, id)) !== undefined;
    },

    /** The ids of a list that follow this one, but no sales that the server still has to get. */
    idsAfter(key: ListKey, after: string, most: number): string[] {
      const entity = collections.get(key);
      if (!entity) return [];
      // Between two ids, the rows are found in the order that their table has anyway.
      const rows = statement(
        `SELECT substr(id, ?) AS id FROM ${tables[entity]}
         WHERE id > ? AND id < ? AND substr(id, ?) NOT IN (
           SELECT id FROM counter_queue WHERE json_extract(item, '$.kind') = 'sale'
         ) ORDER BY ${tables[entity]}.id LIMIT ?`,
      ).all(key.length + 2, rowId(key, after), `${key};`, key.length + 2, most);
      return (rows as { id: string }[]).map(({ id }) => id);
    },

    /**
     * The ids of a list that may count from a day on, and perhaps some of the days before. No sales that the server has refused,
     * or still has to get.
     */
    idsSince(key: (typeof DRAWER_LISTS)[number], day: string): string[] {
      const entity = collections.get(key) as Entity;
      const days = ["businessDate", "date", "exchangeSettledDate", "time", "createdAt"];
      const isSince =
        key === "pos_completed_orders"
          ? "business_date >= @day"
          : `(${days.map((field) => `payload ->> '$.${field}' >= @day`).join(" OR ")})`;
      const rows = statement(
        `SELECT substr(id, length(source_key) + 2) AS id FROM ${tables[entity]} WHERE source_key = @key AND ${isSince}
           AND substr(id, length(source_key) + 2) NOT IN (SELECT id FROM counter_queue)`,
      ).all({ key, day });
      return (rows as { id: string }[]).map(({ id }) => id);
    },

    /**
     * Which of the bills from one to another were edited, and by what request last: at the shop server, and here after a time at
     * which this PC was alone.
     */
    editedBills: (first: string, last: string, alone = ""): { id: string; request: string }[] =>
      statement(
        `SELECT substr(id, length(source_key) + 2) AS id,
           coalesce(payload ->> '$.serverBillEditRequestId', payload ->> '$.billEdits[#-1].id') AS request FROM sales
         WHERE id BETWEEN ? AND ? AND (payload ->> '$.serverBillEditRequestId' IS NOT NULL
           OR (? <> '' AND payload ->> '$.billEdits[#-1].time' > ?))`,
      ).all(rowId("pos_completed_orders", first), rowId("pos_completed_orders", last), alone, alone) as {
        id: string;
        request: string;
      }[],

    queue(id: string, item: Done): void {
      statement("INSERT OR IGNORE INTO counter_queue (id, item) VALUES (?, ?)").run(id, JSON.stringify(item));
    },
    /** The oldest first. */
    waiting: (limit = -1): Waiting[] =>
      (
        statement("SELECT id, item FROM counter_queue WHERE error IS NULL ORDER BY place LIMIT ?").all(limit) as {
          id: string;
          item: string;
        }[]
      ).map(waiting),
    refused: (): Refused[] =>
      (
        statement("SELECT * FROM counter_queue WHERE error IS NOT NULL ORDER BY place").all() as (Omit<
          Refused,
          "item"
        > & { item: string })[]
      ).map((row) => ({ ...waiting(row), error: row.error, code: row.code })),
    counts: (): { waiting: number; refused: number } =>
      statement("SELECT count(*) - count(error) AS waiting, count(error) AS refused FROM counter_queue").get() as {
        waiting: number;
        refused: number;
      },
    /** What waits was made before the shop came back from a copy. */
    markOutlived(): void {
      statement(
        `UPDATE counter_queue SET item = json_set(item, '$.outlived', 'waiting')
         WHERE json_extract(item, '$.kind') = 'sale' AND json_extract(item, '$.outlived') IS NULL`,
      ).run();
    },
    /** What one shop has refused, or never answered, is nothing to the next. */
    forgetWork(): void {
      statement("DELETE FROM counter_queue").run();
      statement("DELETE FROM counter_commands").run();
    },
    taken(id: string): void {
      statement("DELETE FROM counter_queue WHERE id = ?").run(id);
    },
    refuse(id: string, error: string, code: string | undefined): void {
      statement("UPDATE counter_queue SET error = ?, code = ? WHERE id = ?").run(error, code ?? null, id);
    },
    change(id: string, item: Done): void {
      statement("UPDATE counter_queue SET item = ? WHERE id = ?").run(JSON.stringify(item), id);
    },
    /** Answers whether there was such a refused one. Somebody has looked at it now. */
    tryAgain: (id: string): boolean =>
      statement(
        `UPDATE counter_queue SET error = NULL, code = NULL,
           item = CASE json_extract(item, '$.outlived') WHEN 'taken' THEN json_set(item, '$.outlived', 'reviewed') ELSE item END
         WHERE id = ? AND error IS NOT NULL`,
      ).run(id).changes > 0,

    pending: (): PendingCommand[] =>
      (statement("SELECT * FROM counter_commands WHERE withdrawn = 0").all() as CommandRow[]).map(pendingCommand),
    /** Given up here, while the server could not be asked what became of it. */
    withdrawn: (): PendingCommand[] =>
      (statement("SELECT * FROM counter_commands WHERE withdrawn = 1").all() as CommandRow[]).map(pendingCommand),
    /** Makes room for the next command of the same method. */
    withdraw(requestId: string): void {
      statement("UPDATE counter_commands SET withdrawn = 1 WHERE request_id = ?").run(requestId);
    },
    keepCommand({ method, requestId, command, sentAt }: PendingCommand): void {
      statement("INSERT INTO counter_commands (method, request_id, command, sent_at) VALUES (?, ?, ?, ?)").run(
        method,
        requestId,
        JSON.stringify(command),
        sentAt,
      );
    },
    keepOutcome(requestId: string, outcome: CommandOutcome): void {
      statement("UPDATE counter_commands SET outcome = ? WHERE request_id = ?").run(JSON.stringify(outcome), requestId);
    },
    dropCommand(requestId: string): void {
      statement("DELETE FROM counter_commands WHERE request_id = ?").run(requestId);
    },

    /** Who has signed in here while the server answered. */
    account(username: string): KnownAccount | undefined {
      const row = statement("SELECT * FROM counter_accounts WHERE username = ?").get(username.toLowerCase()) as
        | { account: string; password_hash: string }
        | undefined;
      return row && knownAccount(row);
    },
    /** The shop's administrator, who has signed in on no other PC. */
    owner: (): KnownAccount | undefined =>
      (statement("SELECT * FROM counter_accounts").all() as Parameters<typeof knownAccount>[0][])
        .map(knownAccount)
        .find(({ account }) => account.isAdmin),
    keepAccount({ account, passwordHash }: KnownAccount): void {
      statement("INSERT OR REPLACE INTO counter_accounts VALUES (?, ?, ?)").run(
        account.username.toLowerCase(),
        JSON.stringify(account),
        passwordHash,
      );
    },
    forgetAccounts(): void {
      statement("DELETE FROM counter_accounts").run();
    },
    forgetAccount(username: string): void {
      statement("DELETE FROM counter_accounts WHERE username = ?").run(username.toLowerCase());
    },
  };
}
