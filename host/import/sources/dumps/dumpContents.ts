import { Refusal } from "../../../../shared/refusal";
import type { SourceTable, SourceValue } from "../importSource";
import { type DumpColumn, DumpTable } from "./dumpTable";
import { type DumpText, realText } from "./dumpText";
import { convertValue } from "./literals";
import { parseCreate } from "./parseCreate";
import type { RowSpool } from "./rowSpool";
import { parseName, skipSpace, splitTopLevel } from "./sqlText";
import type { DumpItem } from "./statementSplitter";

const INSERT = /^INSERT\b\s*(?:IGNORE\b\s*|OR\s+\w+\s+)?(?:INTO\b\s*)?/i;
const VALUES = /\s*(?:OVERRIDING\s+(?:SYSTEM|USER)\s+VALUE\s+)?VALUES?\b/iy;
const COPIED: Record<string, string> = { "\\": "\\", t: "\t", n: "\n", r: "\r" };

/** The tables that a dump has told of so far. */
export class DumpContents {
  readonly #tables = new Map<string, DumpTable>();
  readonly #problems = new Set<string>();
  #unreadable = 0;

  constructor(
    private readonly dump: Pick<DumpText, "encoding" | "hasBackslashes">,
    private readonly spool: RowSpool,
  ) {}

  add(item: DumpItem): void {
    try {
      if ("lines" in item) this.#readCopy(item.header, item.lines);
      else this.#execute(item.statement);
    } catch (error) {
      // A full disk is no fault of the statement.
      if ("syscall" in (error as Error)) throw error;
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
    if (this.#unreadable > 0) {
      const were =
        this.#unreadable === 1 ? "statement could not be read and was" : "statements could not be read and were";
      warnings.push(`${this.#unreadable} ${were} skipped (${[...this.#problems].join("; ")}).`);
    }
    if (this.#tables.size === 0) warnings.push("No tables or rows were found in this file.");
    return warnings;
  }

  #execute(statement: string): void {
    const created = parseCreate(statement, this.dump.hasBackslashes);
    if (created) {
      this.#addTable(created.name, created.columns);
      return;
    }
    const start = INSERT.exec(statement)?.[0].length;
    const named = start === undefined ? undefined : parseName(statement, start);
    if (!named) return;
    let position = skipSpace(statement, named.end);
    let names: string[] | undefined;
    if (statement[position] === "(") {
      const list = splitTopLevel(statement, position + 1, this.dump.hasBackslashes);
      names = list.parts.map(columnName);
      position = list.end + 1;
    }
    VALUES.lastIndex = position;
    if (!VALUES.test(statement)) {
      throw new Refusal(`INSERT into ${realText(named.name, this.dump.encoding)} is not a VALUES list`);
    }
    const rows = parseTuples(statement, VALUES.lastIndex, this.dump.hasBackslashes);
    this.#tableFor(named.name, names, rows).addRows(names, rows);
  }

  #readCopy(header: string, lines: readonly string[]): void {
    const named = parseName(header, "COPY".length);
    if (!named) return;
    const list = /\(([^)]*)\)/.exec(header.slice(named.end))?.[1];
    const names = list?.split(",").map(columnName);
    const rows: SourceValue[][] = lines.map((line) => line.split("\t").map(copiedValue));
    const table = this.#tableFor(named.name, names, rows);
    for (const place of table.placesOf(names, "bit")) {
      for (const row of rows) row[place] = copiedFlag(row[place] ?? null);
    }
    table.addRows(names, rows);
  }

  #tableFor(name: string, names: readonly string[] | undefined, rows: readonly SourceValue[][]): DumpTable {
    const known = this.#tables.get(name.toLowerCase());
    if (known) return known;
    const width = rows.reduce((widest, row) => Math.max(widest, row.length), 0);
    const columns = names ?? Array.from({ length: width }, (_, index) => `column${index + 1}`);
    return this.#addTable(
      name,
      columns.map((column) => ({ name: column, nullable: true })),
    );
  }

  /** In the place of a table of the same name, if there is one. */
  #addTable(name: string, columns: readonly DumpColumn[]): DumpTable {
    const table = new DumpTable(name, columns, this.dump.encoding, this.spool);
    this.#tables.set(name.toLowerCase(), table);
    return table;
  }
}

const columnName = (part: string): string => parseName(part, 0)?.name ?? part.trim();

export function parseTuples(statement: string, start: number, hasBackslashes: boolean): SourceValue[][] {
  const rows: SourceValue[][] = [];
  let position = skipSpace(statement, start);
  while (statement[position] === "(") {
    const { parts, end } = splitTopLevel(statement, position + 1, hasBackslashes);
    rows.push(parts.map((part) => convertValue(part, hasBackslashes)));
    position = skipSpace(statement, end + 1);
    if (statement[position] !== ",") break;
    position = skipSpace(statement, position + 1);
  }
  return rows;
}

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
