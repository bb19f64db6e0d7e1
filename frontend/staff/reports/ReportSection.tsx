import type { ComponentProps, ReactNode } from "react";
import { DataTable } from "../../kit";

interface Props<Row> extends Omit<ComponentProps<typeof DataTable<Row>>, "label" | "empty"> {
  title: string;
  /** The sums over the table. */
  children?: ReactNode;
}

/** One of the reports below each other: a long one scrolls by itself. */
export function ReportSection<Row>({ title, children, ...table }: Props<Row>) {
  const height = `${2 + 3 * Math.min(Math.max(1, table.rows.length), 10)}rem`;
  return (
    <section aria-label={title} className="flex flex-col gap-2.5">
      <h2 className="font-strong text-page-ink">{title}</h2>
      {children && <div className="report-figures">{children}</div>}
      <div className="report-table" style={{ height }}>
        <DataTable label={title} {...table} empty={null} />
      </div>
    </section>
  );
}
