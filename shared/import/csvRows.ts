import { Refusal } from "../refusal";
import type { GridRow } from "./importSheet";

/** A cell that ends as if another began, and goes on behind its closing quote. */
const LOST_QUOTE = /^[,;\t|\r\n][^,;\t|\r\n "]/;

/** A quote that opens the next cell would be taken for the end of this one, and all between them for its text. */
function lostQuote(cell: string): Refusal {
  const start = cell
    .trim()
    .split(/[\r\n]/)[0]
    ?.slice(0, 40);
  return new Refusal(
    `A quotation mark is missing before or behind "${start}". Save the file once more, or mend it there.`,
  );
}

export const withoutMark = (text: string): string => text.replace(/^\uFEFF/, "");

/**
 * What a cell is meant to show. Programs write ="0300" so that a spreadsheet keeps the first 0, and '+Plus, as the shop's own
 * reports do, so that it runs no formula.
 */
export const shownText = (cell: string): string => /^="([^"]*)"$/.exec(cell)?.[1] ?? cell.replace(/^'(?=[=+@-])/, "");

/** The rows of a CSV text that hold anything, with the numbers that a spreadsheet program shows beside them. */
export function csvRows(text: string, separator: string): GridRow[] {
  const rows: GridRow[] = [];
  let number = 1;
  let cells: string[] = [];
  let cell = "";
  let isStarted = false;
  let isQuoted = false;

  const endCell = () => {
    cells.push(shownText(cell.trim()));
    cell = "";
    isStarted = false;
  };
  const endRow = () => {
    endCell();
    if (cells.some(Boolean)) rows.push({ number, cells });
    number++;
    cells = [];
  };

  for (let index = 0; index < text.length; index++) {
    const character = text.charAt(index);
    if (isQuoted) {
      if (character !== '"') cell += character;
      else if (text[index + 1] === '"') {
        cell += character;
        index++;
      } else {
        isQuoted = false;
        if (LOST_QUOTE.test(cell.slice(-1) + text.charAt(index + 1))) throw lostQuote(cell);
      }
    } else if (character === '"' && !isStarted) {
      isQuoted = true;
      isStarted = true;
    } else if (character === separator) endCell();
    else if (character === "\n" || character === "\r") {
      if (character === "\r" && text[index + 1] === "\n") index++;
      endRow();
    } else {
      cell += character;
      isStarted = true;
    }
  }
  if (isQuoted) throw new Error("CSV has an unfinished quoted field.");
  endRow();
  return rows;
}
