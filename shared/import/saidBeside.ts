import type { SheetRow } from "../catalogue/import/productFields";
import type { LedgerParty } from "../records/ledger";
import { Refusal } from "../refusal";
import { normalizeSearch } from "../searchText";
import type { ImportEffects } from "./importedRecord";
import { type ColumnMapping, SKIP } from "./matchColumns";
import { readNumber } from "./numberText";
import type { RowValues } from "./recordRowIssue";

const SIDE = /^[cd]r\.?$/i;
/** On this side stands what has been paid ahead. */
const AHEAD: Readonly<Record<LedgerParty, RegExp>> = { customer: /^c/i, supplier: /^d/i };

const NAME = /^(?:(?:customer|supplier|party)?\s*name|customer|supplier)$/i;

/** What a list says in columns that fill no field: on which side a balance stands, and whose account an entry belongs to. */
export class SaidBeside {
  readonly #sides: readonly string[];
  readonly #names: readonly string[];

  constructor(rows: readonly SheetRow[], mapping: ColumnMapping) {
    const free = Object.keys(rows[0] ?? {}).filter((column) => (mapping[column] ?? SKIP) === SKIP);
    const isOfSides = (column: string) =>
      rows.every((row) => !row[column]?.trim() || SIDE.test(row[column].trim())) &&
      rows.some((row) => row[column]?.trim());
    this.#sides = free.filter(isOfSides);
    this.#names = free.filter((column) => NAME.test(column.trim()));
  }

  /** Refuses an advance that would come in as a debt. */
  checkBalance(row: SheetRow, balance: string | undefined, party: LedgerParty): void {
    const side = cellsOf(row, this.#sides).find((cell) => AHEAD[party].test(cell));
    if (side && readNumber(balance) > 0) {
      throw new Refusal(`The balance is ${balance} ${side}, which is an advance: write -${balance}`);
    }
  }

  /** Refuses an entry whose row names somebody else than its Party ID. */
  checkName(row: SheetRow, { party = "", partyId }: RowValues, effects: ImportEffects): void {
    const names = cellsOf(row, this.#names);
    const { name } = effects.party(party.toLowerCase() as LedgerParty, partyId);
    const isNamed = names.some((each) => normalizeSearch(each) === normalizeSearch(name));
    if (names[0] && !isNamed) throw new Refusal(`Party ID ${partyId} is ${name} here, not ${names[0]}`);
  }
}

const cellsOf = (row: SheetRow, columns: readonly string[]): string[] =>
  columns.flatMap((column) => row[column]?.trim() || []);
