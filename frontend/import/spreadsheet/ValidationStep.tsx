/*
 * Sums up the check of a sheet: counts, notes, the rows with problems, and a few sentences on what
 * the import would do. All of it comes from rows.checked, and the counts derived from it also
 * decide whether the main button works and what it says. That button calls importRows without a
 * choice; when rows.replaced is set, a dialog shows and hands its choice to the same importRows.
 * While an import runs, the way back to the mapping is closed.
 */
import { CircleCheck, CircleX, Rows3, TriangleAlert } from "lucide-react";
import { grouped } from "../../../shared/money/grouped";
import { howMany } from "../../core/text/format";
import { Button, Card, CardFooter, type Column, DataTable, LongText, StatCard } from "../../kit";
import { ExampleTable } from "./ExampleTable";
import { ExistingProducts } from "./ExistingProducts";
import type { ImportWizard } from "./useImportWizard";
import type { RowImport } from "./useRowImport";
import type { RowProblem } from "./validateRows";

/** How many columns tell a row apart. */
const PREVIEWED = 3;

/**
 * The number also serves as the row key of the table below, so it has to differ from problem to
 * problem.
 */
const COLUMNS: readonly Column<RowProblem>[] = [
  { key: "number", title: "Row", width: "5rem", cell: ({ number }) => number },
  { key: "reason", title: "Reason", cell: ({ reason }) => <LongText>{reason}</LongText> },
  {
    key: "preview",
    title: "Data preview",
    width: "22rem",
    gives: true,
    // Takes the first three cells in the order of the row's keys; a shorter row gives what it has.
    cell: ({ row }) => Object.values(row).slice(0, PREVIEWED).join(", "),
  },
];

/** Which rows will be imported, and why the others won't. */
export function ValidationStep({ wizard, rows }: { wizard: ImportWizard; rows: RowImport }) {
  const { module, goTo } = wizard;
  const { sheet, problems, notes, unused, examples, forShop } = rows.checked;
  // Without forShop nothing counts as known, and a row without a problem counts as new.
  const known = forShop?.replaced.count ?? 0;
  // Of 100 rows with 4 problems and 30 known ones, 66 are new. The sum is right only while no row
  // counts both as a problem and as known.
  const valid = sheet.rows.length - problems.length - known;
  // A file with nothing new may still change what the shop has, so this keeps the main button open
  // when valid is 0.
  const replaces = (forShop?.replaced.columns.length ?? 0) > 0;
  return (
    <Card title="Validation Summary">
      <div className="grid grid-cols-3 gap-2.5">
        <StatCard Icon={Rows3} tone="slate" label="Total rows" value={grouped(sheet.rows.length)} />
        <StatCard Icon={CircleCheck} tone="emerald" label="Will import" value={grouped(valid)} />
        <StatCard
          Icon={CircleX}
          tone={problems.length > 0 ? "red" : "slate"}
          label="Problems"
          value={grouped(problems.length)}
        />
      </div>
      {examples && <ExampleTable goods={examples} mapping={wizard.mapping} />}
      {unused.length > 0 && (
        <p className="mt-3 rounded-lg bg-warn-soft px-3 py-2 wrap-anywhere text-warn">
          {`Not imported from your file: ${unused.join(", ")}. To use a column, go back to mapping and choose it there.`}
        </p>
      )}
      {notes.map((note) => (
        <p key={note} className="mt-3 rounded-lg bg-warn-soft px-3 py-2 wrap-anywhere text-warn">
          {note}
        </p>
      ))}
      {problems.length > 0 && (
        <section className="mt-3 flex max-h-72 flex-col">
          <h3 className="mb-1.5 font-strong">Rows with problems</h3>
          <DataTable
            label="Rows with problems"
            columns={COLUMNS}
            rows={problems}
            rowKey={({ number }) => number}
            empty={null}
          />
        </section>
      )}
      <Outlook module={module} valid={valid} refused={problems.length} known={known} replaces={replaces} />
      <CardFooter>
        <p role="status" className="mr-1 text-muted">
          {rows.isImporting && (rows.progress || "Looking for products that you have already…")}
        </p>
        <Button disabled={rows.isImporting} onClick={() => goTo(3)}>
          ← Back to mapping
        </Button>
        <Button
          variant="main"
          disabled={valid === 0 && !replaces}
          busy={rows.isImporting}
          onClick={() => rows.importRows()}
        >
          {rows.isBegun
            ? "Import the rest"
            : replaces && valid === 0
              ? "Replace existing…"
              : `Import ${howMany(valid, "record")}`}
        </Button>
      </CardFooter>
      {rows.replaced && (
        <ExistingProducts replaced={rows.replaced} onChoose={rows.importRows} onCancel={rows.cancelChoice} />
      )}
    </Card>
  );
}

interface OutlookProps {
  module: string;
  valid: number;
  refused: number;
  /** So many rows mean what the shop server has already. */
  known: number;
  /** Whether the file says anything else of it. */
  replaces: boolean;
}

/**
 * Says in one box what the counts mean. The sentences on refused and known rows appear only when
 * there are such rows.
 */
function Outlook({ module, valid, refused, known, replaces }: OutlookProps) {
  // Known rows alone are no failure: the red box is for a file that has neither new nor known
  // ones.
  if (valid === 0 && known === 0) {
    return (
      <p role="status" className="my-3 flex items-center gap-2 rounded-lg bg-bad-soft px-3 py-2 text-bad">
        <TriangleAlert size={16} className="flex-none" aria-hidden />
        No valid rows to import. Go back and fix the column mapping.
      </p>
    );
  }
  // With valid 0, refused 2, known 30 and replaces true it says that nothing is new, that 2 rows
  // will be skipped, and that 30 products are there already, with a question to come.
  return (
    <div role="status" className="my-3 rounded-lg bg-good-soft px-3 py-2 text-good">
      {valid > 0 ? (
        <>
          {howMany(valid, "row")} ready to import into <strong>{module}</strong>.
        </>
      ) : (
        "Nothing in this file is new."
      )}
      {refused > 0 && ` ${howMany(refused, "row")} will be skipped.`}
      {known > 0 &&
        ` ${howMany(known, "product is", "products are")} in the shop already${replaces ? ": you are asked what the file replaces" : ""}.`}
    </div>
  );
}
