import type { ReactNode } from "react";
import { classes } from "../classes";
import type { Column } from "./columns";

interface Props<Row> {
  /** What the table holds, for screen readers. */
  label: string;
  columns: readonly Column<Row>[];
  rows: readonly Row[];
  rowKey(row: Row): string | number;
  /** Under the last row, such as a total or that there is nothing yet. */
  note?: ReactNode;
}

/** A short table within a card or a dialog, shown whole. A long list is a `DataTable`. */
export function Table<Row>({ label, columns, rows, rowKey, note }: Props<Row>) {
  return (
    <table aria-label={label} className="w-full table-fixed">
      <thead>
        <tr>
          {columns.map(({ key, title, head = title, hideTitle, right, width }) => (
            <th key={key} scope="col" style={{ width }} className={classes("list-head", right && "text-right")}>
              {hideTitle ? <span className="sr-only">{title}</span> : head}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rows.map((row) => (
          <tr key={rowKey(row)} className="list-row">
            {columns.map(({ key, right, wrap, cell }) => (
              <td
                key={key}
                className={classes("list-cell", wrap ? "list-cell-wrap" : "truncate", right && "text-right")}
              >
                {cell(row)}
              </td>
            ))}
          </tr>
        ))}
        {note && (
          <tr>
            <td colSpan={columns.length} className="list-cell text-center text-muted">
              {note}
            </td>
          </tr>
        )}
      </tbody>
    </table>
  );
}
