/*
 * Builds an audit as a complete HTML page that opens the print dialog once it has loaded. The
 * columns are chosen first, by scope and by whether the audit is blind; each row is then run
 * through them, and sheetTables turns the cells into markup. Uncounted rows are printed too, with
 * dashes for their counts. The function only returns the text; showing it is left to the caller.
 */
import { escapeHtml } from "../../../../shared/escapeHtml";
import { baseAt, countAt, placesOf, signed } from "../../../../shared/events/stockAuditEntries";
import type { StockAuditSession } from "../../../../shared/records/stock";
import { formatDate } from "../../../core/text/format";
import { SHEET_STYLE, type SheetCell, sheetTables } from "../../../printing";
import { variantHeader, variantText } from "../../rules/variantText";
import { placeName, scopeInfo } from "../auditScopes";
import { type CountedRow, isSoldUnit } from "../counting/countProgress";
import { resultText } from "../counting/countResult";

const STYLE = `${SHEET_STYLE}
  body { margin: 0; font: 12px Arial, sans-serif }
  h1 { font-size: 16px }
  p { color: #64748b }
`;

/**
 * Title and cell stand together, so headings and values can't get out of step when a column is
 * added.
 */
interface Column {
  title: string;
  cell(row: CountedRow): SheetCell;
}

interface Shown {
  /** The name of the godown. */
  godown: string;
  /** Nobody is to see what should be there. */
  isBlind: boolean;
}

/** An audit as a page that prints itself, with all that is to be counted and all that was found. */
export function auditReportHtml(audit: StockAuditSession, rows: readonly CountedRow[], shown: Shown): string {
  const { scope, name, ref, createdAt, createdBy } = audit;
  const { title, keeping, counting } = scopeInfo(scope, shown.godown);
  const columns = reportColumns(audit, shown);
  // Units with their own serial number that are already sold are left out, since nobody can count
  // them.
  const table = sheetTables(
    columns.map(({ title }) => title),
    rows.filter((row) => !isSoldUnit(row)).map((row) => columns.map(({ cell }) => cell(row))),
    12,
  );
  // Names and texts are escaped before they enter the page: a name such as "Rice & <Oil>" would
  // otherwise be read as markup. The table goes in as it is, because it is markup already.
  return `<!doctype html>
<html lang="en">
<head><meta charset="utf-8"><title>Audit Report — ${escapeHtml(name)}</title><style>${STYLE}</style></head>
<body>
<h1>Stock Audit Report — ${escapeHtml(name)}</h1>
<p>Ref: ${escapeHtml(ref)} | Date: ${formatDate(createdAt)} | Created by: ${escapeHtml(createdBy)}</p>
<p>Counted: <b>${escapeHtml(title)}.</b> ${escapeHtml(scope ? keeping : counting)}</p>
${table}
<script>addEventListener("load", () => print())</script>
</body>
</html>`;
}

/**
 * An audit with a scope gets columns for each of its places, one without gets the two totals. In a
 * blind audit the total keeps its system column with dashes, while the places lose theirs.
 */
function reportColumns({ scope }: StockAuditSession, { godown, isBlind }: Shown): Column[] {
  const total: Column[] = [
    { title: "System Stock (total)", cell: ({ entry }) => (isBlind ? "—" : entry.systemStock) },
    { title: "Physical Count (total)", cell: ({ entry }) => entry.physicalCount ?? "—" },
  ];
  const places = placesOf(scope).flatMap((place): Column[] => {
    const name = placeName(place, godown);
    // An uncounted place prints a dash; a count of 0 is a real result and prints as 0, which is
    // why `??` is used and not `||`.
    const count = { title: `${name} count`, cell: ({ entry }: CountedRow) => countAt(entry, place) ?? "—" };
    return isBlind ? [count] : [{ title: `${name} system`, cell: ({ shown }) => baseAt(shown, place) ?? "—" }, count];
  });
  return [
    { title: "Barcode", cell: ({ item }) => item.sku },
    { title: "Product", cell: ({ item }) => item.name },
    { title: variantHeader(), cell: ({ item }) => variantText(item) },
    { title: "Category", cell: ({ item }) => item.category },
    ...(scope ? places : total),
    {
      title: "Difference",
      // An uncounted row has no difference and reads "N/A", so it can't be mistaken for a match.
      cell: ({ difference }) => ({ text: differenceText(difference), color: colour(difference) }),
    },
    { title: "Status", cell: resultText },
  ];
}

const differenceText = (difference: number | null): string => (difference === null ? "N/A" : signed(difference));

/**
 * Amber for not counted, green for a match, red for a shortage, blue for more than recorded. Null
 * has to be tested first, since it is neither equal to 0 nor below it.
 */
function colour(difference: number | null): string {
  if (difference === null) return "#d97706";
  if (difference === 0) return "#059669";
  return difference < 0 ? "#dc2626" : "#2563eb";
}
