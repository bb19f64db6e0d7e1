/*
 * Builds tables from the pieces of an SQL dump, one `add` for each. A CREATE statement sets up a
 * table, INSERT statements and COPY blocks put records into it, and other statements are passed
 * over. The order of the pieces matters: records for a table that isn't known yet make one from
 * what they show, and a later CREATE replaces it. A piece that fails is counted for `warnings` and
 * reading goes on, while the place where the file stops short is kept apart from that.
 */
import { Refusal } from "../../../../shared/refusal";
import type { SourceTable, SourceValue } from "../importSource";
import { type DumpColumn, DumpTable, unfitting } from "./dumpTable";
import { type DumpText, realText } from "./dumpText";
import { convertValue } from "./literals";
import { parseCreate } from "./parseCreate";
import type { RowSpool } from "./rowSpool";
import { parseName, skipSpace, splitTopLevel } from "./sqlText";
import type { CopyItem, DumpItem, StatementItem } from "./statementSplitter";

/**
 * Ends just before the table's name, as in "INSERT OR REPLACE INTO " or "REPLACE DELAYED INTO ",
 * so the length of the match is where the name is parsed.
 */
const INSERT = /^(?:INSERT|REPLACE)\b\s*(?:(?:LOW_PRIORITY|DELAYED|IGNORE)\b\s*)*(?:OR\s+\w+\s+)?(?:INTO\b\s*)?/i;
/**
 * Sticky: it matches only at `lastIndex`, which must be set before each test and stands behind the
 * keyword after a match.
 */
const VALUES = /\s*(?:OVERRIDING\s+(?:SYSTEM|USER)\s+VALUE\s+)?VALUES?\b/iy;
const IN_A_STATEMENT = "in the middle of a statement";
/**
 * What is left when the file ends before or within the keyword: nothing, or "VAL" for instance.
 */
const CUT_OFF_VALUES = /^\s*(?:V(?:A(?:L(?:UE?)?)?)?)?$/i;
const EMPTY_PART = "a part of the file is empty";
const COPIED: Record<string, string> = { "\\": "\\", t: "\t", n: "\n", r: "\r" };

/** The tables that a dump has told of so far. */
export class DumpContents {
  readonly #tables = new Map<string, DumpTable>();
  readonly #problems = new Set<string>();
  #unreadable = 0;
  /** Where the file ends before its time. */
  #breaksOff: string | undefined;

  constructor(
    private readonly dump: Pick<DumpText, "encoding" | "hasBackslashes" | "isUnfinished">,
    private readonly spool: RowSpool,
  ) {}

  add(item: DumpItem): void {
    try {
      if ("lines" in item) this.#readCopy(item);
      else this.#executeUpToGap(item);
    } catch (error) {
      // A full disk is no fault of the statement.
      if ("syscall" in (error as Error)) throw error;
      // Each failure counts, but only the first three different messages are kept, so a badly
      // damaged file can't swell the warning.
      this.#unreadable++;
      if (this.#problems.size < 3) this.#problems.add((error as Error).message);
    }
  }

  flush(): void {
    for (const table of this.#tables.values()) table.flush();
  }

  sourceTables(signal?: AbortSignal): SourceTable[] {
    return Array.from(this.#tables.values(), (table) => table.toSourceTable(signal));
  }

  warnings(): string[] {
    const warnings: string[] = [];
    // A place found while reading is more exact than the dump's general word that it is
    // unfinished, and so comes first.
    const place = this.#breaksOff ?? (this.dump.isUnfinished && "between two statements");
    if (place) {
      warnings.push(
        `The file breaks off ${place}. What is incomplete there was left out, and all that should follow is missing: ` +
          "save this file once more in the old program if you can.",
      );
    }
    if (this.#unreadable > 0) {
      const were =
        this.#unreadable === 1 ? "statement could not be read and was" : "statements could not be read and were";
      warnings.push(`${this.#unreadable} ${were} skipped (${[...this.#problems].join("; ")}).`);
    }
    if (this.#tables.size === 0) warnings.push("No tables or rows were found in this file.");
    return warnings;
  }

  /** Where a copy was interrupted or the disk is damaged, the file has zeros, which no program writes into a dump. */
  #executeUpToGap(item: StatementItem): void {
    // With zeros at the very start there is nothing to execute; otherwise the part before them
    // still is. Zeros in the last statement mean that the file breaks off, while in an earlier one
    // they make it count as unreadable.
    const gap = item.statement.indexOf("\0");
    if (gap !== 0) this.#execute(gap < 0 ? item : { ...item, statement: item.statement.slice(0, gap) });
    if (gap < 0) return;
    if (!item.endsIn) throw new Refusal(EMPTY_PART);
    // Keeps a place that is known already, such as the table that `#execute` has just named.
    this.#breaksOff ??= "between two statements";
  }

  #execute({ statement, endsIn }: StatementItem): void {
    if (endsIn === "quotes") this.#breaksOff = IN_A_STATEMENT;
    const created = parseCreate(statement, this.dump.hasBackslashes);
    if (created) {
      this.#addTable(created.name, created.columns, true);
      if (created.isCutOff) this.#breakOff(created.name);
      return;
    }
    const start = INSERT.exec(statement)?.[0].length;
    const named = start === undefined ? undefined : parseName(statement, start);
    // Statements that are neither CREATE nor INSERT or REPLACE end here, without a warning.
    if (!named) return;
    try {
      this.#insert(statement, named, endsIn !== undefined);
    } catch (error) {
      // A table already known is told that an INSERT into it failed. The error then goes on to
      // `add`, where it is counted.
      this.#tables.get(named.name.toLowerCase())?.stopNumbering();
      throw error;
    }
  }

  #insert(statement: string, named: { name: string; end: number }, isLast: boolean): void {
    let position = skipSpace(statement, named.end);
    let names: string[] | undefined;
    if (statement[position] === "(") {
      const list = splitTopLevel(statement, position + 1, this.dump.hasBackslashes);
      names = list.parts.map(columnName);
      position = list.end + 1;
    }
    VALUES.lastIndex = position;
    if (!VALUES.test(statement)) {
      if (isLast && CUT_OFF_VALUES.test(statement.slice(position))) {
        // A name that runs to the end of the statement, as in "INSERT INTO cust", may be half a
        // name and isn't shown in the warning.
        if (named.end < statement.length) this.#breakOff(named.name);
        // Not even the table's name is whole.
        else this.#breaksOff = IN_A_STATEMENT;
        return;
      }
      throw new Refusal(`INSERT into ${realText(named.name, this.dump.encoding)} is not a VALUES list`);
    }
    const { rows, isWhole } = parseTuples(statement, VALUES.lastIndex, this.dump);
    // The whole records are added before the damage behind them is reported, so a broken end
    // doesn't cost what came before it.
    if (rows.length > 0) this.#tableFor(named.name, names, rows).addRows(names, rows);
    if (isWhole) return;
    if (isLast) this.#breakOff(named.name);
    else
      throw new Refusal(
        `INSERT into ${realText(named.name, this.dump.encoding)} is damaged, and its records behind that are missing`,
      );
  }

  #breakOff(name: string): void {
    this.#breaksOff = `in the table "${realText(name, this.dump.encoding)}"`;
  }

  #readCopy({ header, lines, isCutOff }: CopyItem): void {
    const named = parseName(header, "COPY".length);
    if (!named) return;
    if (isCutOff) this.#breakOff(named.name);
    const opening = skipSpace(header, named.end);
    const names = header[opening] === "(" ? splitTopLevel(header, opening + 1, false).parts.map(columnName) : undefined;
    const whole = lines.filter((line) => !line.includes("\0"));
    const records: SourceValue[][] = whole.map((line) => line.split("\t").map(copiedValue));
    // A known table can have several widths. With widths 5 and 4, and 2 records of five values
    // beside 90 of four, the 90 are taken and the 2 refused at the end. Without a width to
    // compare, all records are taken.
    const widths = names ? [names.length] : (this.#tables.get(named.name.toLowerCase())?.widths ?? []);
    // Columns that the database fills in can be missing: the way that most records have is meant.
    const [rows = records] = widths
      .map((width) => records.filter(({ length }) => length === width))
      .sort((one, other) => other.length - one.length);
    const table = this.#tableFor(named.name, names, rows);
    // Only the places of bit columns are changed, so that a "t" in a text column stays text.
    for (const place of table.placesOf(names, "bit")) {
      for (const row of rows) row[place] = copiedFlag(row[place] ?? null);
    }
    table.addRows(names, rows);
    // Thrown only after the good records are in the table, so that they are kept while the loss is
    // reported.
    if (whole.length < lines.length) throw new Refusal(EMPTY_PART);
    if (rows.length < records.length) throw new Refusal(unfitting(table.name));
  }

  /**
   * For a table without a CREATE so far, the columns come from the list of names, or are column1
   * to column3 if the longest record has three values.
   */
  #tableFor(name: string, names: readonly string[] | undefined, rows: readonly SourceValue[][]): DumpTable {
    const known = this.#tables.get(name.toLowerCase());
    if (known) return known;
    const width = rows.reduce((widest, row) => Math.max(widest, row.length), 0);
    const columns = names ?? Array.from({ length: width }, (_, index) => `column${index + 1}`);
    return this.#addTable(
      name,
      columns.map((column) => ({ name: column, nullable: true })),
      false,
    );
  }

  /** In the place of a table of the same name, if there is one. */
  #addTable(name: string, columns: readonly DumpColumn[], isDeclared: boolean): DumpTable {
    const table = new DumpTable(name, columns, this.dump.encoding, this.spool, isDeclared);
    this.#tables.set(name.toLowerCase(), table);
    return table;
  }
}

const columnName = (part: string): string => parseName(part, 0)?.name ?? part.trim();

/** The records of a VALUES list, up to the first that is damaged or missing. */
function parseTuples(
  statement: string,
  start: number,
  { hasBackslashes, encoding }: Pick<DumpText, "encoding" | "hasBackslashes">,
): { rows: SourceValue[][]; isWhole: boolean } {
  const rows: SourceValue[][] = [];
  let position = skipSpace(statement, start);
  // Of "(1,'a'),(2,'b" the first record is kept; the second has no closing bracket and ends the
  // loop with `isWhole` false. A value that can't be converted gives up its record and those
  // behind it in the same way.
  while (statement[position] === "(") {
    const { parts, end } = splitTopLevel(statement, position + 1, hasBackslashes);
    if (end === statement.length) break;
    const values = parts.map((part) => convertValue(part, hasBackslashes, encoding));
    if (!isWhole(values)) break;
    rows.push(values);
    position = skipSpace(statement, end + 1);
    // Without a comma the list is complete. What may follow, such as ON DUPLICATE KEY UPDATE,
    // isn't looked at.
    if (statement[position] !== ",") return { rows, isWhole: true };
    position = skipSpace(statement, position + 1);
  }
  return { rows, isWhole: false };
}

const isWhole = (values: (SourceValue | undefined)[]): values is SourceValue[] => !values.includes(undefined);

/**
 * Null is told apart before the escapes are undone. These are replaced in one pass, so that two
 * backslashes and a t become a backslash and a t, not a tab.
 */
function copiedValue(field: string): string | null {
  if (field === "\\N") return null;
  return field.includes("\\")
    ? field.replace(/\\([\\tnr])/g, (_, character: string) => COPIED[character] as string)
    : field;
}

function copiedFlag(value: SourceValue): SourceValue {
  if (value === "t") return true;
  return value === "f" ? false : value;
}
