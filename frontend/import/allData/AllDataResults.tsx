/*
 * Sums up a finished import in its heading and lists what was imported, skipped and failed under
 * each key.
 */
import type { AllDataResult } from "../../../shared/backup/allDataImport";
import { grouped } from "../../../shared/money/grouped";
import { howMany } from "../../core/text/format";
import { Button, Card, CardFooter, type Column, DataTable } from "../../kit";
import { type AllDataImport, recordsIn } from "./useAllDataImport";

/**
 * The field serves as the column's key and as the property that its cells read.
 */
const count = (field: "imported" | "skipped" | "failed", title: string): Column<AllDataResult> => ({
  key: field,
  title,
  right: true,
  width: "7rem",
  cell: (result) => grouped(result[field]),
});

const COLUMNS: readonly Column<AllDataResult>[] = [
  { key: "key", title: "Key", cell: ({ key }) => <code>{key}</code> },
  count("imported", "Imported"),
  count("skipped", "Skipped"),
  count("failed", "Failed"),
];

/** What became of each key. */
export function AllDataResults({ allData: { mode, results }, onAgain }: { allData: AllDataImport; onAgain(): void }) {
  const verb = mode === "merge" ? "Merged" : "Replaced";
  // The total counts imported records only, but every key: 10, 0 and 5 imported under three keys
  // in merge mode give "Merged 15 records across 3 keys", whatever was skipped or failed.
  return (
    <Card
      title="Import complete"
      subtitle={`${verb} ${howMany(recordsIn(results), "record")} across ${howMany(results.length, "key")}`}
    >
      <div className="list-room mb-3 h-96">
        <DataTable label="Imported keys" columns={COLUMNS} rows={results} rowKey={({ key }) => key} empty={null} />
      </div>
      <CardFooter>
        <Button onClick={onAgain}>Start another import →</Button>
      </CardFooter>
    </Card>
  );
}
