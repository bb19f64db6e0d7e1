/*
 * Renders a folded, read-only list of a preview's tables with their row counts, destinations and
 * samples. The destinations come from choicesOf, which also builds the choices that can be ticked,
 * so both follow the same rules and change with the mappings handed in. Nothing here changes what
 * is selected.
 */
import { LABELS } from "../../../shared/import/entityWords";
import type { ImportPreview, ImportTablePreview, SentMapping } from "../../../shared/import/importProtocol";
import { grouped } from "../../../shared/money/grouped";
import { type Column, Table, TwoLines } from "../../kit";
import { choicesOf } from "./importChoices";

/**
 * The second line appears only for a count above zero: both 0 and a missing deletedRows leave it
 * out.
 */
const rowCount = ({ rowCount: count, deletedRows }: ImportTablePreview) => (
  <TwoLines main={grouped(count)} sub={deletedRows ? `${grouped(deletedRows)} deleted` : undefined} />
);

/** The old program's own tables, for whoever knows them. */
export function SourceTables({
  preview: { tables, ignoredFiles = [] },
  mappings,
}: {
  preview: ImportPreview;
  mappings: readonly SentMapping[];
}) {
  const columns: Column<ImportTablePreview>[] = [
    { key: "name", title: "Source table / file", cell: ({ name, file }) => <TwoLines main={name} sub={file} /> },
    { key: "rows", title: "Rows", width: "8rem", right: true, cell: rowCount },
    {
      key: "destination",
      title: "Import destination",
      wrap: true,
      cell: (table) => {
        // choicesOf takes the first source that has something: the table's preset mappings, then
        // those made by hand, then the table's own entity. A choice's own label goes before the
        // general word for its entity.
        const names = choicesOf(table, mappings).map(({ label, entity }) => label ?? LABELS[entity]);
        // No names means that all three were empty, as for a table without an entity that nobody
        // has mapped.
        return names.length > 0 ? names.map((name) => <div key={name}>{name}</div>) : "Kept as original data only";
      },
    },
    { key: "sample", title: "Decoded sample", wrap: true, cell: (table) => <Samples table={table} /> },
  ];
  return (
    <details className="mt-3">
      <summary className="font-semibold text-accent">Advanced: original files and sample records</summary>
      <div className="mt-2 max-h-96 overflow-y-auto rounded-xl border border-line">
        <Table label="Tables of the source" columns={columns} rows={tables} rowKey={({ name }) => name} />
      </div>
      {ignoredFiles.length > 0 && (
        <details className="mt-2">
          <summary>{`Ignored runtime/index files (${ignoredFiles.length})`}</summary>
          <ul className="mt-1 text-sm text-muted">
            {ignoredFiles.map((file) => (
              <li key={file}>{file}</li>
            ))}
          </ul>
        </details>
      )}
    </details>
  );
}

function Samples({ table: { samples = [], rowCount: count } }: { table: ImportTablePreview }) {
  // Without samples the count decides: 5 rows give a dash, since there are records but none to
  // show, while 0 rows give "Empty table".
  if (samples.length === 0) return count > 0 ? "—" : "Empty table";
  return (
    <details>
      <summary>{`View sample (${samples.length} records)`}</summary>
      {samples.map((row, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the samples of one preview stay in their places
        <dl key={place} className="my-1.5 grid grid-cols-2 gap-x-2 text-sm">
          {Object.entries(row).map(([column, value]) => (
            <div key={column} className="contents">
              <dt className="text-muted">{column}</dt>
              <dd dir="auto" className="text-left">
                {value === null ? "(null)" : String(value)}
              </dd>
            </div>
          ))}
        </dl>
      ))}
    </details>
  );
}
