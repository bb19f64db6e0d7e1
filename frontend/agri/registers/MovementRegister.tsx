import type { ComponentProps, ReactNode } from "react";
import type { FileAsked } from "../../../shared/bridge/figureMethods";
import { type Column, DataTable } from "../../kit";
import { Answered, Panel, useReportExport } from "../../reports";

interface Props<Row> {
  /** From `useAnswer`. */
  figures: ComponentProps<typeof Answered<readonly Row[]>>["figures"];
  /** The same table as a file, whose name is the title. */
  file: FileAsked;
  /** What it comes to, in one line. */
  note(rows: readonly Row[]): string;
  columns: readonly Column<Row>[];
  empty: ReactNode;
}

/** A register of what came into the stock and went out of it. */
export function MovementRegister<Row>({ figures, file, note, columns, empty }: Props<Row>) {
  const exportReport = useReportExport();
  return (
    <Answered figures={figures} waiting="Loading stock movements…">
      {(rows) => (
        <Panel
          title={file.name}
          note={note(rows)}
          onExport={rows.length > 0 ? (format) => exportReport(file, format) : undefined}
        >
          <DataTable label={file.name} columns={columns} rows={rows} rowKey={(_row, place) => place} empty={empty} />
        </Panel>
      )}
    </Answered>
  );
}
