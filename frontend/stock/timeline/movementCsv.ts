/*
 * Turns movements into CSV text, one record for each row. A long export comes in pieces: only the
 * first has the header, so that the pieces joined by a line break read as one table.
 */
import type { MovementRow } from "../../../shared/bridge/figureMethods";
import { itemTitle } from "../../catalogue";
import { formatTime, sheetDate } from "../../core/text/format";
import { serializeCSV } from "../../printing";

const HEADER = ["Date", "Time", "Product", "Barcode", "Type", "Ref", "Party", "In", "Out"];

/** The timeline as a spreadsheet file, or what follows of a long one. */
export function movementCsv(rows: readonly MovementRow[], { isContinued = false } = {}): string {
  return serializeCSV([...(isContinued ? [] : [HEADER]), ...rows.map(cells)], "\n");
}

/**
 * A quantity of -2 leaves In empty and puts 2 under Out; zero leaves both empty.
 */
const cells = ({ date, productName, variant, sku, type, ref, party, qty }: MovementRow) => [
  sheetDate(new Date(date)),
  formatTime(new Date(date)),
  itemTitle({ name: productName, size: variant }),
  sku,
  type,
  ref,
  party,
  qty > 0 ? qty : "",
  qty < 0 ? -qty : "",
];
