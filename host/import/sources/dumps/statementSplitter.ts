import type { DumpText } from "./dumpText";
import { after, endOfQuoted, skipComment, skipSpace } from "./sqlText";

export interface StatementItem {
  statement: string;
  /** Where the text ended before the statement did: between its words, or inside quotes. */
  endsIn?: "words" | "quotes";
}

/** Rows of a PostgreSQL dump, which follow their COPY statement as plain lines. */
export interface CopyItem {
  header: string;
  lines: string[];
  /** The text ended before the rows did. */
  isCutOff?: boolean;
}

export type DumpItem = StatementItem | CopyItem;

interface Found {
  next: number;
  item?: DumpItem;
  /** The lines from here on are rows. */
  copyHeader?: string;
}

const COPY = /COPY\s/iy;
const END_OF_ROWS = /^\\\.\r?(?:\n|$)/gm;
const DELIMITER = /DELIMITER[ \t]/iy;
const USUAL_DELIMITER = /^[ \t]*DELIMITER[ \t]+;[ \t]*\r?(?:\n|$)/gim;
const GO = /[ \t]*GO[ \t]*\r?(?:\n|$)/iy;
const GO_LINE = /^[ \t]*GO[ \t]*\r?(?:\n|$)/gim;
const QUOTED_GO = /^[ \t]*GO[ \t]*(?=\r?$)/gim;
const ROUTINE = /(?:CREATE(?:\s+OR\s+ALTER)?|ALTER)\s+(?:PROC(?:EDURE)?|FUNCTION|TRIGGER|VIEW)\b/iy;
const NEXT_STATEMENT = /[ \t]*(?:INSERT\b|CREATE\s+TABLE\b|SET\s+IDENTITY_INSERT\b)/iy;
const DOLLAR_QUOTE = /\$(?:[a-z_]\w*)?\$/iy;
/** What ends a statement or can hide such an end. */
const MARK = /[;'"`[$]|--|\/\*/g;
const MARK_WITH_LINES = /[;'"`[$()\n]|--|\/\*/g;

/** Cuts a dump into its statements. Its text comes in pieces of whole lines. */
export class StatementSplitter {
  #text = "";
  #enoughLength = 0;
  #beginsLine = true;
  #copyHeader: string | undefined;

  constructor(private readonly dump: Pick<DumpText, "hasBackslashes" | "hasGoLines" | "hasBatches">) {}

  *push(piece: string, isLast: boolean): Generator<DumpItem> {
    this.#text += piece;
    // A long statement would otherwise be searched from its start again with every piece.
    if (!isLast && this.#text.length < this.#enoughLength) return;
    let position = 0;
    while (position < this.#text.length) {
      const found = this.#copyHeader === undefined ? this.#nextStatement(position) : this.#rows(position);
      // What reaches to the end may go on in the next piece.
      if (found.next === this.#text.length && !isLast && !this.#copyHeader) break;
      position = found.next;
      this.#copyHeader = found.copyHeader;
      if (found.item) yield found.item;
    }
    if (isLast && this.#copyHeader !== undefined) yield { header: this.#copyHeader, lines: [], isCutOff: true };
    if (position > 0) this.#beginsLine = this.#text[position - 1] === "\n";
    this.#text = this.#text.slice(position);
    this.#enoughLength = 2 * this.#text.length;
  }

  #nextStatement(from: number): Found {
    const text = this.#text;
    const start = this.#skipTrivia(from);
    // The bodies of routines hold statements of their own.
    if (isAt(DELIMITER, text, start)) return { next: endOf(USUAL_DELIMITER, text, start) };
    if (this.dump.hasBatches && isAt(ROUTINE, text, start)) return { next: endOf(GO_LINE, text, start) };
    if (isAt(COPY, text, start)) {
      const end = after(text, ";", start);
      const copyHeader = text.slice(start, end);
      if (/\bFROM\s+stdin\b[^;]*;/i.test(copyHeader)) return { next: after(text, "\n", end), copyHeader };
    }
    const { end, next, endsIn } = this.#findEnd(start);
    const statement = text.slice(start, end).trim();
    return { next, item: statement ? { statement: this.#withoutGo(statement), endsIn } : undefined };
  }

  #rows(start: number): Found {
    const header = this.#copyHeader as string;
    END_OF_ROWS.lastIndex = start;
    const end = END_OF_ROWS.exec(this.#text);
    const lines = this.#text.slice(start, end?.index).split(/\r?\n/);
    // Behind the last line's end stands nothing, or a record that the file breaks off in.
    lines.pop();
    const item = { header, lines };
    return end ? { next: end.index + end[0].length, item } : { next: this.#text.length, item, copyHeader: header };
  }

  #skipTrivia(from: number): number {
    const text = this.#text;
    let position = from;
    while (true) {
      position = skipSpace(text, position);
      const isHash = text[position] === "#" && (position === 0 ? this.#beginsLine : text[position - 1] === "\n");
      const isComment = isHash || text.startsWith("--", position) || text.startsWith("/*", position);
      if (!isComment) return position;
      position = skipComment(text, position);
    }
  }

  #findEnd(start: number): { end: number; next: number; endsIn?: "words" | "quotes" } {
    const text = this.#text;
    const marks = this.dump.hasGoLines ? MARK_WITH_LINES : MARK;
    if (this.dump.hasGoLines && isAt(GO, text, start)) return { end: start, next: after(text, "\n", start) };
    let depth = 0;
    let position = start;
    while (true) {
      marks.lastIndex = position;
      const mark = marks.exec(text);
      if (!mark) return { end: text.length, next: text.length, endsIn: "words" };
      const at = mark.index;
      position = at + 1;
      switch (mark[0]) {
        case ";":
          return { end: at, next: position };
        case "\n":
          if (isAt(GO, text, position)) return { end: at, next: after(text, "\n", position) };
          if (this.dump.hasBatches && depth === 0 && isAt(NEXT_STATEMENT, text, position)) {
            return { end: at, next: position };
          }
          break;
        case "(":
          depth++;
          break;
        case ")":
          depth--;
          break;
        case "--":
        case "/*":
          position = skipComment(text, at);
          break;
        case "$":
          position = skipDollarQuote(text, at);
          break;
        default: {
          const end = endOfQuoted(text, at, this.dump.hasBackslashes);
          if (end === undefined) return { end: text.length, next: text.length, endsIn: "quotes" };
          position = end;
        }
      }
    }
  }

  /** A quoted line GO counts as the end of a batch for the scripts' own tools too. */
  #withoutGo(statement: string): string {
    return this.dump.hasGoLines ? statement.replace(QUOTED_GO, ";") : statement;
  }
}

/** PostgreSQL's way to quote whole functions, such as $$ … $$. */
function skipDollarQuote(text: string, at: number): number {
  if (!isAt(DOLLAR_QUOTE, text, at)) return at + 1;
  const start = DOLLAR_QUOTE.lastIndex;
  return after(text, text.slice(at, start), start);
}

function isAt(pattern: RegExp, text: string, position: number): boolean {
  pattern.lastIndex = position;
  return pattern.test(text);
}

function endOf(pattern: RegExp, text: string, from: number): number {
  pattern.lastIndex = from;
  return pattern.test(text) ? pattern.lastIndex : text.length;
}
