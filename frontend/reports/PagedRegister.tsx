import type { ComponentProps, ReactNode } from "react";
import type { FileAsked, RowsPage } from "../../shared/bridge/figureMethods";
import { type Column, DataTable, PaginationBar } from "../kit";
import { Answered } from "./Answered";
import { Panel } from "./Panel";
import { useReportExport } from "./useReportExport";

interface Props<Row> extends Pick<ComponentProps<typeof PaginationBar>, "pages" | "itemLabel"> {
  title: string;
  /** What it comes to, in one line. */
  note: string;
  /** The same table as a file. */
  file: FileAsked;
  /** With `pages` from `usePagedAnswer`. */
  figures: ComponentProps<typeof Answered<RowsPage<Row>>>["figures"];
  /** What is said until it is there. */
  waiting?: string;
  columns: readonly Column<Row>[];
  empty: ReactNode;
}

/** A register that can be as long as the shop's history, one page at a time. */
export function PagedRegister<Row>({
  title,
  note,
  file,
  figures,
  pages,
  itemLabel,
  waiting,
  columns,
  empty,
}: Props<Row>) {
  const exportReport = useReportExport();
  return (
    <Panel
      title={title}
      note={figures.isCurrent ? note : undefined}
      onExport={pages.total > 0 ? (format) => exportReport(file, format) : undefined}
    >
      <Answered figures={figures} waiting={waiting}>
        {({ rows }) => (
          <DataTable label={title} columns={columns} rows={rows} rowKey={(_row, place) => place} empty={empty} />
        )}
      </Answered>
      <PaginationBar pages={pages} itemLabel={itemLabel} />
    </Panel>
  );
}
