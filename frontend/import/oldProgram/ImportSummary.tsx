/*
 * Reports the result of an import: totals, counts per entity, warnings, problems and the ways to
 * save them. `isStaged` splits the screen in two. Records that were only prepared get the pointer
 * to the next step in Settings, while a finished import gets the backup's path, the advice for
 * undoing it and a button to the page that `pageOf` picks.
 */
import { ArrowRight, FileJson } from "lucide-react";
import { useNavigate } from "react-router";
import { ORDER } from "../../../shared/import/entityWords";
import type { ImportEntity, ImportIssue, ImportSummary as Summary } from "../../../shared/import/importProtocol";
import { grouped } from "../../../shared/money/grouped";
import { Button, Card, CardFooter, type Column, Table } from "../../kit";
import { ExportButtons } from "../../printing";
import { saveIssues, saveReport } from "./importReport";
import { takeFocus } from "./takeFocus";

interface Props {
  summary: Summary;
  /** The records were only made ready for the shop server. */
  isStaged: boolean;
}

/** What an import has done. */
export function ImportSummary({ summary, isStaged }: Props) {
  const { imported, skipped, backupPath, archivePath, placeholders, warnings, issues } = summary;
  const navigate = useNavigate();
  return (
    <div ref={takeFocus} tabIndex={-1} className="outline-none">
      <Card title={`${isStaged ? "Prepared" : "Imported"} ${imported}; skipped ${skipped}`}>
        <div className="mb-3 grid gap-2.5">
          {isStaged ? <SecondStep /> : <WayBack backupPath={backupPath} />}
          {archivePath && <p className="wrap-anywhere">{`Complete source archive: ${archivePath}`}</p>}
          {placeholders && <p>{`Inactive placeholder products created: ${placeholders}`}</p>}
          <Counts summary={summary} />
          {warnings.length > 0 && (
            <ul aria-label="Warnings" className="max-h-48 overflow-y-auto text-warn">
              {warnings.map((warning) => (
                <li key={warning}>{warning}</li>
              ))}
            </ul>
          )}
          {issues.length > 0 && (
            <ul aria-label="Problems" className="max-h-48 overflow-y-auto rounded-lg border border-line px-3 py-2">
              {issues.map((issue) => (
                <li key={`${issue.table} ${issue.reason}`}>{issueText(issue)}</li>
              ))}
            </ul>
          )}
        </div>
        <CardFooter>
          <Button icon={FileJson} onClick={() => saveReport(summary)}>
            Save import report
          </Button>
          <ExportButtons onExport={(format) => saveIssues(issues, format)} />
          {!isStaged && (
            <Button variant="main" onClick={() => navigate(pageOf(summary))}>
              Show imported data
            </Button>
          )}
        </CardFooter>
      </Card>
    </div>
  );
}

/** Nobody can bring this copy back while the shop uses its database. */
function WayBack({ backupPath }: Pick<Summary, "backupPath">) {
  // The database is taken to lie beside the backup folder: `/data/import-backups/a.db` gives
  // `/data/pos.db`, and backslashes work as well. A path of another shape comes back unchanged, so
  // this pattern must follow any change to where backups are put. The two side files named in the
  // text belong to SQLite; the `-wal` file can hold changes not yet written to the main file, so
  // it has to leave together with the old database and not lie beside the restored one.
  const database = backupPath.replace(/import-backups[\\/][^\\/]*$/, "pos.db");
  return (
    <div className="wrap-anywhere">
      <p>{`Database backup: ${backupPath}`}</p>
      <details>
        <summary className="w-fit font-semibold text-accent">Undo this import?</summary>
        <p className="mt-1 text-muted">
          {`Close the shop. Move ${database} into another folder first, together with pos.db-wal and pos.db-shm where they are there, then put this backup in its place: whatever was entered since then is gone, too.`}
        </p>
      </details>
    </div>
  );
}

/** On the server's PC the records wait until they are moved into the shop that all counters share. */
function SecondStep() {
  // The button only opens the settings page at its system tab; moving the records is started there
  // by hand. The wording of the steps has to match the labels on that page.
  const navigate = useNavigate();
  return (
    <section className="grid justify-items-start gap-2 rounded-lg bg-good-soft px-3 py-2.5 text-good">
      <h3 className="font-strong">Step 2: move this data into the shop</h3>
      <p>Nothing has been added to the shop yet.</p>
      <p>
        Open Settings → System → Bring existing shop data, choose Preview data prepared in Data Import, check the counts
        and import.
      </p>
      <Button onClick={() => navigate("/settings?tab=system")}>
        Continue in Settings → System
        <ArrowRight aria-hidden />
      </Button>
    </section>
  );
}

/**
 * A tuple, so the columns below pick their value by position: changing the order here means
 * changing each `cell` as well.
 */
type Count = [entity: string, imported: number, skipped: number];

const COUNTS: readonly Column<Count>[] = [
  { key: "entity", title: "Entity", cell: ([entity]) => entity },
  { key: "imported", title: "Imported", right: true, width: "8rem", cell: ([, imported]) => grouped(imported) },
  { key: "skipped", title: "Skipped", right: true, width: "8rem", cell: ([, , skipped]) => grouped(skipped) },
];

function Counts({ summary: { byEntity, skippedByEntity = {} } }: Pick<Props, "summary">) {
  // An entity may occur on one side only, hence the union. Five products imported, with two
  // products and three customers skipped, give the rows product 5/2 and customer 0/3. The cast is
  // needed because `Object.keys` returns plain strings.
  const entities = new Set([...Object.keys(byEntity), ...Object.keys(skippedByEntity)] as ImportEntity[]);
  const counts = [...entities].map((entity): Count => [entity, byEntity[entity] ?? 0, skippedByEntity[entity] ?? 0]);
  return <Table label="Imported records" columns={COUNTS} rows={counts} rowKey={([entity]) => entity} />;
}

/**
 * Gives, for example, "items, row 12: no price (3)". Row and count are compared with `undefined`
 * so that a zero is still written out.
 */
const issueText = ({ table, row, reason, count }: ImportIssue): string =>
  `${table}${row === undefined ? "" : `, row ${row}`}: ${reason}${count === undefined ? "" : ` (${count})`}`;

/**
 * Entities without an entry have no page of their own here, and `pageOf` passes over them.
 */
const PAGES: Readonly<Partial<Record<ImportEntity, string>>> = {
  customer: "/customers",
  supplier: "/suppliers",
  sale: "/sales-history",
  cashTxn: "/cash-book",
};

/** Where the first kind of records is that came in; goods before everything else. */
function pageOf({ byEntity }: Summary): string {
  // `ORDER` decides which entity comes first, not the order of keys in the summary. An entity with
  // a count of 0 drops out as if it were absent.
  const entities = ORDER.filter((entity) => byEntity[entity]);
  const hasGoods = entities.some((entity) => ["product", "variant", "price", "stock"].includes(entity));
  // Any goods make the left side `false`, so the result is `/products`, even if customers came in
  // too. With only customers it is `/customers`. The same fallback serves when nothing was
  // imported or none of the entities has a page.
  return (!hasGoods && entities.map((entity) => PAGES[entity]).find(Boolean)) || "/products";
}
