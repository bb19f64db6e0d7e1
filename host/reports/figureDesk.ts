/*
 * Answers figure questions from a read-only connection to the shop's database, each within one
 * transaction. Finished tables are held for as long as the database is unchanged, so that paging
 * through a report doesn't make it again. Long work calls `goOn` on its way, which breaks it off
 * with a refusal as soon as a newer question has come; that one is then taken next.
 */
import SqliteDatabase from "better-sqlite3";
import type { FigureAsked, FileAsked, FilePiece } from "../../shared/bridge/figureMethods";
import { Refusal } from "../../shared/refusal";
import { answerFigures, askedTable } from "../../shared/reports/answerFigures";
import { isLong, type LongTable } from "../../shared/reports/longTable";
import { tableTitle } from "../../shared/reports/namedTable";
import type { ReportCell } from "../../shared/reports/reportFile";
import type { ShopRecords } from "../../shared/reports/shopRecords";
import { storedMovements } from "../database/queries/storedMovements";
import { type Answer, OUTDATED, type Question } from "./figureQuestions";
import { PackedTable } from "./packedTable";
import { reportedShop } from "./reportedShop";

/** So many tables are held at a time; a search in one makes another. */
const HELD_TABLES = 3;
const ROWS_IN_PIECE = 5_000;

/**
 * A table is good for one key and one state of the database; `version` tells which state.
 */
interface HeldTable {
  key: string;
  version: unknown;
  head: unknown;
  rows: LongTable<unknown>;
}

/**
 * The one file being exported. `id` is the number of the question that began it, by which later
 * pieces find it.
 */
interface OpenFile {
  id: string;
  about: Omit<FilePiece, "rows" | "next">;
  rows: LongTable<ReportCell[]>;
}

/**
 * Answers questions about the shop in this file, one at a time. `nextQuestion` tells of one that has come meanwhile: it
 * takes the place of the one before.
 */
export function openFigureDesk(
  file: string,
  nextQuestion: () => Question | undefined,
  answer: (answer: Answer) => void,
): (question: Question) => void {
  const connection = new SqliteDatabase(file, { readonly: true });
  let held: HeldTable[] = [];
  let openFile: OpenFile | undefined;
  let newer: Question | undefined;
  const goOn = () => {
    // A question that was fetched is remembered here, since `nextQuestion` may hand it out only
    // once; `take` picks it up after the refusal.
    newer ??= nextQuestion();
    if (newer) throw new Refusal(OUTDATED);
  };

  const movements = storedMovements(connection, goOn);

  const holdTable: ShopRecords["table"] = (key, make) => {
    const text = JSON.stringify(key);
    // SQLite changes this number when another connection has committed to the file. This one only
    // reads, so an equal number means equal records.
    const version = connection.pragma("data_version", { simple: true });
    let table = held.find((known) => known.key === text && known.version === version);
    if (!table) {
      held = held.filter((known) => known.version === version);
      const { head, rows } = make();
      table = { key: text, version, head, rows: isLong(rows) ? rows : new PackedTable(rows) };
    }
    // The table used last stands first, so with three held a fourth pushes out the one unused for
    // longest.
    held = [table, ...held.filter((known) => known !== table)].slice(0, HELD_TABLES);
    return table as never;
  };

  /** The file has the rows that there were with its first piece, whatever is sold meanwhile. */
  function filePiece(shop: () => ShopRecords, number: number, asked: FileAsked | { next: string }): FilePiece {
    let start = 0;
    if ("next" in asked) {
      // A place reads like "7:5000": the file begun by question 7, from row 5,000 on.
      const [id, place] = asked.next.split(":");
      if (openFile?.id !== id) throw new Refusal("Another report was exported meanwhile. Export this one again.");
      start = Number(place);
    } else {
      const records = shop();
      const { head, rows } = askedTable(records, asked);
      // Beginning a file replaces the one before, whose remaining pieces are refused from then on.
      openFile = { id: String(number), about: { ...tableTitle(asked, records.today), columns: head }, rows };
    }
    const { id, about, rows } = openFile as OpenFile;
    const end = start + ROWS_IN_PIECE;
    // The last piece lets go of the rows. Of 5,100 rows the first piece ends at 5,000 and names a
    // next one; the second would end at 10,000, so it closes the file.
    if (end >= rows.length) openFile = undefined;
    return { ...about, rows: rows.slice(start, end), ...(end < rows.length && { next: `${id}:${end}` }) };
  }

  return function take(question) {
    const { number, now, name, asked } = question;
    try {
      // A function, so that the later pieces of a file don't read the shop again.
      const shop = () => reportedShop(connection, now, holdTable, goOn, movements);
      // All of it as of one moment.
      const value = connection.transaction(() =>
        name === "file"
          ? filePiece(shop, number, asked as FileAsked)
          : answerFigures(shop(), name, asked as FigureAsked<typeof name>),
      )();
      answer({ number, value });
    } catch (error) {
      // Nothing is thrown to the caller: a refusal goes back as its sentence, anything else as a
      // fault.
      answer(error instanceof Refusal ? { number, refusal: error.message } : { number, fault: error });
    }
    // `newer` has to be cleared before the next question is taken, or `goOn` would end that one at
    // once too.
    const next = newer;
    newer = undefined;
    if (next) take(next);
  };
}
