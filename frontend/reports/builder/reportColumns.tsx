import { grouped } from "../../../shared/money/grouped";
import type { ReportCell } from "../../../shared/reports/reportFile";
import type { Column } from "../../kit";

type Row = readonly ReportCell[];

export const cellText = (cell: ReportCell | undefined): string =>
  typeof cell === "number" ? grouped(cell) : (cell ?? "");

/** Longer texts share the room that the others leave. */
const LONG_TEXT = 14;

/** What a column needs, in rem. Reports with many columns are drawn smaller. */
const SIZES = { usual: { letter: 0.52, beside: 1.3 }, small: { letter: 0.45, beside: 0.75 } };
const MANY_COLUMNS = 11;

export const isWide = (titles: readonly string[]): boolean => titles.length > MANY_COLUMNS;

const longestWord = (text: string) => text.split(/\s+/).reduce((longest, { length }) => Math.max(longest, length), 0);

/** The columns of any report: as wide as what stands in them, figures at the right, and no text cut off. */
export function reportColumns(titles: readonly string[], rows: readonly Row[]): Column<Row>[] {
  const size = isWide(titles) ? SIZES.small : SIZES.usual;
  // Where there are many columns, short texts too go on several lines.
  const lengthOf = isWide(titles) ? longestWord : (text: string) => text.length;
  return titles.map((title, place) => {
    const texts = rows.map((row) => cellText(row[place]));
    const isLong = texts.some(({ length }) => length > LONG_TEXT);
    // The letters of a title are smaller.
    const letters = Math.max(4, 0.9 * longestWord(title), ...texts.map(lengthOf));
    return {
      key: title,
      title,
      head: <span className="block py-1.5 leading-tight whitespace-normal">{title}</span>,
      width: isLong ? undefined : `${(size.beside + size.letter * letters).toFixed(1)}rem`,
      wrap: true,
      right: rows.some((row) => typeof row[place] === "number"),
      cell: (row) => cellText(row[place]),
    };
  });
}
