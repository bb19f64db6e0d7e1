import { setImmediate as pause } from "node:timers/promises";
import { Refusal } from "../../../../shared/refusal";
import { newRow, type SourceColumn, type SourceTable, type SourceValue } from "../importSource";
import { type DumpText, realText } from "./dumpText";
import { normalizeSqlType } from "./normalizeSqlType";
import type { RowSpool, SpooledRows } from "./rowSpool";

const ROWS_AT_ONCE = 2_000;

export interface DumpColumn {
  name: string;
  /** Of columns that a CREATE TABLE names. */
  declaredType?: string;
  nullable: boolean;
  /** The database fills it, so that an INSERT without column names may leave it out. */
  isFilledIn?: boolean;
  /** How it counts the rows that leave it out. */
  numbering?: { next: number; step: number };
}

/** A table, as the statements of a dump build it up. */
export class DumpTable {
  readonly name: string;
  readonly #columns: SourceColumn[];
  /** Where the values of an INSERT without column names can go. None for a table that no CREATE TABLE names. */
  readonly #orders: readonly (readonly number[])[];
  /** The column that numbers the rows, until rows are missing that had numbers too. */
  #numbering: { place: number; next: number; step: number } | undefined;
  /** Columns whose type is still to be seen from their first value. */
  #untyped: number[];
  #spooled: SpooledRows[] = [];
  #waiting: SourceValue[][] = [];
  #rowCount = 0;

  /** Names and values come as they were cut out of the text, and get their real characters here. */
  constructor(
    name: string,
    columns: readonly DumpColumn[],
    private readonly encoding: DumpText["encoding"],
    private readonly spool: RowSpool,
    isDeclared: boolean,
  ) {
    this.name = this.#realName(name);
    this.#columns = columns.map(({ name, declaredType, nullable }) => ({
      name: this.#realName(name),
      declaredType: declaredType && this.#realName(declaredType),
      type: normalizeSqlType(declaredType ?? ""),
      nullable,
    }));
    this.#untyped = columns.flatMap(({ declaredType }, index) => (declaredType ? [] : index));
    const given = columns.flatMap(({ isFilledIn }, index) => (isFilledIn ? [] : index));
    this.#orders = isDeclared ? [[...columns.keys()], given] : [];
    const place = columns.findIndex(({ numbering }) => numbering);
    const numbering = columns[place]?.numbering;
    this.#numbering = numbering && { place, ...numbering };
  }

  /** How many values a record can have whose statement names no columns. */
  get widths(): readonly number[] {
    return this.#orders.length > 0 ? this.#orders.map(({ length }) => length) : [this.#columns.length];
  }

  /** The places of values of a type in a statement that lists `names`, or all columns. */
  placesOf(names: readonly string[] | undefined, type: SourceColumn["type"]): number[] {
    const places = names?.map((name) => this.#placeOf(name)) ?? this.#columns.keys();
    return Array.from(places).flatMap((place, index) => (this.#columns[place]?.type === type ? index : []));
  }

  /** `names` are those that the statement lists; without, the values stand in the table's own order. */
  addRows(names: readonly string[] | undefined, rows: readonly SourceValue[][]): void {
    if (names && rows.some(({ length }) => length !== names.length)) throw new Refusal(unfitting(this.name));
    const places = names?.map((name) => this.#placeOf(name)) ?? this.#usualPlaces(rows);
    for (const values of rows) {
      const row: SourceValue[] = new Array(this.#columns.length).fill(null);
      const width = Math.min(values.length, places?.length ?? row.length);
      for (let index = 0; index < width; index++) {
        const value = values[index] ?? null;
        row[places?.[index] ?? index] = typeof value === "string" ? realText(value, this.encoding) : value;
      }
      if (this.#numbering) this.#number(row, this.#numbering);
      if (this.#untyped.length > 0) this.#inferTypes(row);
      this.#waiting.push(row);
      if (this.#waiting.length >= ROWS_AT_ONCE) this.flush();
    }
    this.#rowCount += rows.length;
  }

  /** Other tables name the rows by these numbers, so that a guessed one is worse than none. */
  stopNumbering(): void {
    this.#numbering = undefined;
  }

  #number(row: SourceValue[], numbering: { place: number; next: number; step: number }): void {
    const { place, next, step } = numbering;
    const given = row[place] ?? null;
    if (given === null) row[place] = next;
    // Counting goes on behind the furthest number that a statement has set itself.
    const reached = given === null ? next : Number(given);
    if ((reached - next) * step >= 0) numbering.next = reached + step;
  }

  #usualPlaces(rows: readonly SourceValue[][]): readonly number[] | undefined {
    if (this.#orders.length === 0) return undefined;
    const places = this.#orders.find((order) => rows.every(({ length }) => length === order.length));
    if (!places) throw new Refusal(unfitting(this.name));
    return places;
  }

  #placeOf(cutName: string): number {
    const name = realText(cutName, this.encoding);
    const place = this.#columns.findIndex((column) => column.name === name);
    if (place >= 0) return place;
    this.#untyped.push(this.#columns.length);
    return this.#columns.push({ name: this.#realName(cutName), type: "text", nullable: true }) - 1;
  }

  /** A part of a text holds on to all of it, here to megabytes, so that names are written anew. */
  #realName(cutName: string): string {
    return Buffer.from(realText(cutName, this.encoding)).toString();
  }

  #inferTypes(row: readonly SourceValue[]): void {
    this.#untyped = this.#untyped.filter((index) => {
      const value = row[index] ?? null;
      if (value === null) return true;
      (this.#columns[index] as SourceColumn).type = inferType(value);
      return false;
    });
  }

  /** To be done with each piece of text: until then, the rows that were cut from it hold on to it. */
  flush(): void {
    if (this.#waiting.length === 0) return;
    this.#spooled.push(this.spool.write(this.#waiting));
    this.#waiting = [];
  }

  toSourceTable(signal?: AbortSignal): SourceTable {
    const columns = this.#columns;
    const { spool } = this;
    const spooled = this.#spooled;
    return {
      name: this.name,
      rowCount: this.#rowCount,
      columns,
      async *rows() {
        for (const place of spooled) {
          for (const values of spool.read(place)) {
            signal?.throwIfAborted();
            const row = newRow();
            for (let index = 0; index < columns.length; index++) {
              row[(columns[index] as SourceColumn).name] = values[index] ?? null;
            }
            yield row;
          }
          await pause();
        }
      },
    };
  }
}

/** Why records are left out that have more or fewer values than they should. */
export const unfitting = (table: string) => `the values for ${table} don't match its columns`;

export function inferType(value: SourceValue): SourceColumn["type"] {
  if (typeof value === "number" || typeof value === "bigint") return "int";
  if (typeof value === "boolean") return "bit";
  return value instanceof Uint8Array ? "binary" : "text";
}
