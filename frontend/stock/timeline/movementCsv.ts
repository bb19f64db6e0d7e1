import { itemTitle } from "../../catalogue";
import { formatTime, sheetDate } from "../../core/text/format";
import { serializeCSV } from "../../printing";
import type { MovementRow } from "./movements";

const HEADER = ["Date", "Time", "Product", "Barcode", "Type", "Ref", "Party", "In", "Out"];

/** The timeline as a spreadsheet file. */
export function movementCsv(rows: readonly MovementRow[]): string {
  return serializeCSV([HEADER, ...rows.map(cells)], "\n");
}

const cells = ({ date, productName, variant, sku, type, ref, party, qty }: MovementRow) => [
  sheetDate(date),
  formatTime(date),
  itemTitle({ name: productName, size: variant }),
  sku,
  type,
  ref,
  party,
  qty > 0 ? qty : "",
  qty < 0 ? -qty : "",
];
