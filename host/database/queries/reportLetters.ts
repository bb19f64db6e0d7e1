import { randomUUID } from "node:crypto";
import type { Database } from "better-sqlite3";
import type { DailyEmailStatus } from "../../../shared/bridge/reportMethods";
import { inTransaction } from "../engine/transaction";

/** What the owner adds up of the reports, in rupees. */
export interface ReportSums {
  total: number;
  profit: number;
}

/** One person's copy of a day's report. */
export interface Letter extends ReportSums {
  /** Stays the same however often the letter has to be sent: mailboxes know by it what they have already. */
  id: string;
  /** The id of the close that it reports, or the date where the close isn't kept here. */
  report: string;
  /** The first and the last day that it tells of. */
  first: string;
  date: string;
  address: string;
  subject: string;
  text: string;
  pdf: Buffer;
  /** Milliseconds, like the next one. */
  made: number;
  /** Since when the mail server has been putting it off. */
  postponed?: number | null;
}

/** Letters of older versions don't say their sums. */
type LastLetter = Pick<Letter, "first" | "date" | "made"> & { [Name in keyof ReportSums]: number | null };

/** What became of a letter. "held": the mail account has to be mended first. "refused": it can't be sent at all. */
export interface LetterFate {
  state: "waiting" | "held" | "sent" | "refused";
  /** Why it isn't sent, as a sentence for the user. */
  reason?: string;
  /** The mail server has put it off. */
  isPostponed?: boolean;
  /** A waiting letter rests until then, in milliseconds. */
  due?: number;
}

/** Of a letter that was never tried, because the PC went off before its turn. */
const UNDER_WAY = "Not everybody has it yet.";

type Fate = LetterFate & Pick<Letter, "address">;

/**
 * The letters that are to be sent, and what became of the others. They stand in the shop's database, so that neither a
 * day without internet nor a power cut loses one or sends it again, but in a table that no backup of the shop reads.
 */
export function reportLetters(connection: Database) {
  return {
    /** Takes the letters of one report, in place of those that still wait for it. Answers their ids. */
    put(letters: readonly Omit<Letter, "id">[]): string[] {
      return inTransaction(connection, () => {
        const unsent = connection
          .prepare<unknown[], string>(
            "SELECT id FROM report_letters WHERE report = ? AND address = ? AND text = ? AND state <> 'sent'",
          )
          .pluck();
        // One that was on its way when the line broke may have arrived all the same. Another text would then never be read.
        const named = letters.map((letter) => ({
          ...letter,
          id: unsent.get(letter.report, letter.address, letter.text) ?? randomUUID(),
        }));
        const clear = connection.prepare("DELETE FROM report_letters WHERE report = ? AND state <> 'sent'");
        const insert = connection.prepare(`
          INSERT INTO report_letters (id, report, first, date, address, subject, text, pdf, made, total, profit)
          VALUES (@id, @report, @first, @date, @address, @subject, @text, @pdf, @made, @total, @profit)`);
        for (const { report } of named) clear.run(report);
        for (const letter of named) insert.run(letter);
        return named.map(({ id }) => id);
      });
    },

    /**
     * Those that can go now. What the server has put off comes last, and before it what was tried last: a letter with which
     * the line breaks each time ends each round, and would else hold up all others.
     */
    waiting: (now: number): Letter[] =>
      connection
        .prepare<[number], Letter>(`
          SELECT * FROM report_letters WHERE state = 'waiting' AND coalesce(due, 0) <= ?
          ORDER BY postponed IS NOT NULL, tried, made, rowid`)
        .all(now),

    /** Of what needs no more sending, only the fact is kept. */
    note(id: string, { state, reason, due, isPostponed }: LetterFate, now: number): void {
      connection
        .prepare(`
          UPDATE report_letters SET state = ?, reason = ?, due = ?, tried = ?, postponed = coalesce(postponed, ?)
          WHERE id = ?`)
        .run(state, reason ?? null, due ?? null, now, isPostponed ? now : null, id);
      connection
        .prepare("UPDATE report_letters SET text = '', pdf = NULL WHERE id = ? AND state IN ('sent', 'refused')")
        .run(id);
      // What the account can't send of one letter, it can't send of the others.
      if (state === "held") connection.exec("UPDATE report_letters SET state = 'held' WHERE state = 'waiting'");
    },

    fates: (ids: readonly string[]): Fate[] =>
      connection
        .prepare<[string], Fate>(`
          SELECT address, state, reason FROM report_letters
          WHERE id IN (SELECT value FROM json_each(?)) ORDER BY rowid`)
        .all(JSON.stringify(ids)),

    /** Whether a report was ever asked for. */
    knows: (report: string): boolean =>
      connection.prepare("SELECT 1 FROM report_letters WHERE report = ?").get(report) !== undefined,

    /** What a report has told somebody already: one that still waits has told nothing. Letters of older versions don't say. */
    toldSums(report: string, address?: string): ReportSums | undefined {
      const told = connection
        .prepare<[string, string | undefined], ReportSums | { total: null }>(`
          SELECT total, profit FROM report_letters WHERE report = ? AND address = coalesce(?, address) AND state = 'sent'
          ORDER BY rowid DESC LIMIT 1`)
        .get(report, address);
      return told?.total == null ? undefined : told;
    },

    /** The last letter of a report, whether it has gone out or waits, with the sums that it tells. */
    lastOf: (report: string): LastLetter | undefined =>
      connection
        .prepare<[string], LastLetter>(
          "SELECT first, date, made, total, profit FROM report_letters WHERE report = ? ORDER BY rowid DESC LIMIT 1",
        )
        .get(report),

    /** The reports of a shop with several PCs that tell of days on which nobody had counted, too. */
    ofSeveralDays: (): Pick<Letter, "first" | "date">[] =>
      connection
        .prepare<[], Pick<Letter, "first" | "date">>(
          "SELECT DISTINCT first, date FROM report_letters WHERE report = date AND first < date ORDER BY date",
        )
        .all(),

    /** The mail account was mended, or somebody wants to see: what was held back for it can go. */
    release(): void {
      connection.exec(
        "UPDATE report_letters SET state = 'waiting', due = NULL WHERE state = 'held' OR (state = 'waiting' AND due > 0)",
      );
    },

    /** Takes away what waits for anybody else. */
    keepFor(addresses: readonly string[]): void {
      connection
        .prepare(`
          DELETE FROM report_letters
          WHERE state IN ('waiting', 'held') AND address NOT IN (SELECT value FROM json_each(?))`)
        .run(JSON.stringify(addresses));
    },

    /** Why the mail account doesn't work; nothing while it does. */
    problem: (): string | undefined =>
      connection
        .prepare<[], string>("SELECT reason FROM report_letters WHERE state = 'held' AND reason IS NOT NULL")
        .pluck()
        .get(),

    queued: (): string[] =>
      connection
        .prepare<[], string>(
          "SELECT DISTINCT date FROM report_letters WHERE state IN ('waiting', 'held') ORDER BY date",
        )
        .pluck()
        .all(),

    /** How the last report went that was tried. It went well when everybody has it. */
    last(): DailyEmailStatus["last"] {
      const tried = connection
        .prepare<[], { report: string; date: string; tried: number }>(
          "SELECT report, date, tried FROM report_letters WHERE tried IS NOT NULL ORDER BY tried DESC LIMIT 1",
        )
        .get();
      if (!tried) return undefined;
      const missing = connection
        .prepare<[string], Fate>(
          "SELECT address, state, reason FROM report_letters WHERE report = ? AND state <> 'sent' ORDER BY tried IS NULL",
        )
        .get(tried.report);
      const { date, tried: at } = tried;
      const reason = missing && (missing.reason ?? UNDER_WAY);
      return { ok: !missing, date, at: new Date(at).toISOString(), reason };
    },
  };
}
