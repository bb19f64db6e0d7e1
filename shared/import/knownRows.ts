import { fieldsOf, type SheetRow } from "../catalogue/import/productFields";
import { Refusal } from "../refusal";
import { type ColumnMapping, type ImportField, matchColumns } from "./matchColumns";
import type { RowValues } from "./recordRowIssue";

/** Names each row by what it says: by that it is known again in a later import. */
export function rowSignatures(isParty: boolean): (values: RowValues) => string {
  const seen = new Map<string, number>();
  return (values) => {
    const own = Object.entries(values).filter(([key]) => key !== "customerCode");
    const content = JSON.stringify(own.sort(([a], [b]) => (a < b ? -1 : 1)));
    // The same sale can happen twice a day, but not twice under one number.
    const times = isParty || values.id ? 1 : (seen.get(content) ?? 0) + 1;
    seen.set(content, times);
    return times === 1 ? content : `${content}#${times}`;
  };
}

interface Sheet {
  rows: readonly SheetRow[];
  mapping: ColumnMapping;
}

/** Tells by their marks which rows the shop has already. */
export class KnownRows {
  readonly #stored: Set<string>;
  /** Of the rows further up in the file. */
  readonly #added = new Set<string>();
  readonly #earlierOf: ReturnType<typeof earlierSignatures>;
  readonly #isParty: boolean;
  readonly #idName: string;

  constructor(stored: Set<string>, sheet: Sheet, fields: readonly ImportField[], isParty: boolean) {
    this.#stored = stored;
    this.#earlierOf = earlierSignatures(sheet, fields, isParty);
    this.#isParty = isParty;
    this.#idName = fields.find(({ key }) => key === "id")?.label ?? "";
  }

  add(marks: readonly string[]): void {
    for (const mark of marks) this.#added.add(mark);
  }

  /** Whether the shop has a row, or the file further up. Fails where it may be another one. */
  has(row: SheetRow, marks: readonly string[]): boolean {
    const earlier = this.#earlierOf?.(row);
    if (marks.some((mark) => this.#stored.has(mark))) return true;
    const repeated = marks.filter((mark) => this.#added.has(mark));
    if (repeated.length > 0) {
      if (this.#isParty || repeated.length === marks.length) return true;
      throw new Refusal(`Another row above has the same ${this.#idName}`);
    }
    // One record of then is one row of now, though several can look like it.
    if (!earlier || !this.#stored.delete(`signature:${earlier.signature}`)) return false;
    if (!earlier.isSure) {
      throw new Refusal(
        `The shop has a bill like this without its date. If this is another one, fill in its ${this.#idName}`,
      );
    }
    this.add(marks);
    return true;
  }
}

interface EarlierRow {
  signature: string;
  /** Without it, the signature is that of any bill with the same total. */
  isSure: boolean;
}

/**
 * Columns had fewer names once and filled fewer fields, so that an import from then knows its rows by less. Nothing where
 * that makes no difference.
 */
function earlierSignatures(
  { rows, mapping }: Sheet,
  fields: readonly ImportField[],
  isParty: boolean,
): ((row: SheetRow) => EarlierRow) | undefined {
  const columns = Object.keys(rows[0] ?? {});
  const filledThen = matchColumns(columns, fields);
  if (columns.every((column) => filledThen[column] === mapping[column])) return undefined;
  const signatureOf = rowSignatures(isParty);
  return (row) => {
    const values = fieldsOf(row, filledThen);
    return { signature: signatureOf(values), isSure: isParty || Boolean(values.date || values.time) };
  };
}
