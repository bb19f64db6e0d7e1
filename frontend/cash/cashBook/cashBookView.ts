import { decimalMoney, wholePaisa } from "../../../shared/money/money";
import type { CashEntry } from "../../../shared/records/cash";
import { serializeCSV } from "../../printing";

export const METHOD_LABELS = { cash: "Cash", bank: "Bank", cheque: "Cheque" } as const;

/** An entry with what all entries up to it leave. Rupees. */
export interface CashBookLine {
  entry: CashEntry;
  balance: number;
}

const compareTexts = (a = "", b = "") => (a < b ? -1 : Number(a > b));

/** The oldest first. */
export const inOrder = (entries: readonly CashEntry[]): readonly CashEntry[] =>
  entries.toSorted((a, b) => compareTexts(a.date, b.date) || compareTexts(a.createdAt, b.createdAt));

const signedPaisa = ({ direction, amount }: CashEntry) => (direction === "in" ? 1 : -1) * wholePaisa(amount);

/** The entries between two days, an empty one leaving that side open, with the balance before them and after each. */
export function cashBookLines(ordered: readonly CashEntry[], from: string, to: string) {
  let paisa = 0;
  if (from) for (const entry of ordered) if (entry.date < from) paisa += signedPaisa(entry);
  const opening = paisa / 100;
  const lines: CashBookLine[] = [];
  for (const entry of ordered) {
    if (entry.date < from || (to && entry.date > to)) continue;
    paisa += signedPaisa(entry);
    lines.push({ entry, balance: paisa / 100 });
  }
  return { opening, lines };
}

/** What came in and went out by the shown lines, and what that makes of the opening balance. */
export function cashBookTotals(opening: number, lines: readonly CashBookLine[]) {
  const sum = (direction: CashEntry["direction"]) =>
    lines.reduce((paisa, { entry }) => (entry.direction === direction ? paisa + wholePaisa(entry.amount) : paisa), 0);
  const [totalIn, totalOut] = [sum("in"), sum("out")];
  return {
    totalIn: totalIn / 100,
    totalOut: totalOut / 100,
    closing: (wholePaisa(opening) + totalIn - totalOut) / 100,
  };
}

/** The shown lines as a spreadsheet file. */
export function cashBookCsv(opening: number, lines: readonly CashBookLine[]): string {
  const head = ["Date", "Head", "Description", "Party", "Ref No", "Method", "In", "Out", "Balance"];
  const rows = lines.map(({ entry, balance }) => {
    const { date, head: account, description, party, refNo, method, direction } = entry;
    const amount = decimalMoney(entry.amount);
    const sides = direction === "in" ? [amount, ""] : ["", amount];
    return [date, account, description, party, refNo, METHOD_LABELS[method], ...sides, decimalMoney(balance)];
  });
  const first = ["Opening Balance", ...Array<string>(7).fill(""), decimalMoney(opening)];
  return serializeCSV([head, first, ...rows], "\n");
}
