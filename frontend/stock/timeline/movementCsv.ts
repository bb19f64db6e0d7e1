import { itemTitle } from "../../catalogue";
import { serializeCSV } from "../../printing";
import type { MovementRow } from "./movements";

const HEADER = ["Date", "Time", "Product", "Barcode", "Type", "Ref", "Party", "In", "Out"];

const time = new Intl.DateTimeFormat(undefined, { hour: "2-digit", minute: "2-digit" });

/** The timeline as a spreadsheet file. */
export function movementCsv(rows: readonly MovementRow[]): string {
  return serializeCSV([HEADER, ...rows.map(cells)], "\n");
}

const cells = ({ date, productName, variant, sku, type, ref, party, qty }: MovementRow) => [
  date.toLocaleDateString(),
  time.format(date),
  itemTitle({ name: productName, size: variant }),
  sku,
  type,
  ref,
  party,
  qty > 0 ? qty : "",
  qty < 0 ? -qty : "",
];
