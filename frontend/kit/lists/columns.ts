import type { ReactNode } from "react";

/** A column of a `Table` or a `DataTable`. */
export interface Column<Row> {
  /** "actions" holds the buttons of the rows: in a `DataTable` it stays in view, however narrow the window. */
  key: string;
  title: string;
  /** Keeps the title for screen readers, over buttons that say enough. */
  hideTitle?: boolean;
  /** Stands in the place of the title, such as a box that ticks every row. */
  head?: ReactNode;
  /** Money and quantities stand at the right. */
  right?: boolean;
  /** Such as "8rem". The columns without one share the rest. */
  width?: string;
  /** What a column without a width needs before the spare ones have their place, such as "14rem". */
  least?: string;
  /** Texts that may take another line: in a narrow window, or with large letters, the column gives room away. */
  gives?: boolean;
  /** Can be left out of a list that is too narrow for all of its columns: the record itself says it too. */
  spare?: boolean;
  /** Shows long texts whole, over several lines. */
  wrap?: boolean;
  cell(row: Row): ReactNode;
}
