/*
 * Lets somebody look through the keys of a backup, choose between merging and replacing, and start
 * the import. The wizard supplies the file and the steps; `allData` holds the mode, the number of
 * known keys and the import itself. A successful import moves the wizard on to step 4, and both
 * ways back lead to step 2, where the file is chosen.
 */
import { Check, TriangleAlert } from "lucide-react";
import { grouped } from "../../../shared/money/grouped";
import { howMany } from "../../core/text/format";
import { Badge, Button, Card, CardFooter, type Column, DataTable } from "../../kit";
import { ChoiceCard } from "../ChoiceCard";
import type { ImportWizard } from "../spreadsheet/useImportWizard";
import type { AllDataKey } from "./readAllDataFile";
import type { AllDataImport } from "./useAllDataImport";

/**
 * The row count was taken when the file was read, so drawing the list does not parse the backup
 * again.
 */
const COLUMNS: readonly Column<AllDataKey>[] = [
  { key: "key", title: "Key", cell: ({ key }) => <code>{key}</code> },
  { key: "rows", title: "Rows", right: true, width: "7rem", cell: ({ rows }) => grouped(rows) },
  {
    key: "status",
    title: "Status",
    width: "10rem",
    // Known means that the key can be imported at all. It says nothing of the user's rights, so a
    // known key can still be skipped when the import checks the role. An unknown key is listed but
    // never handed to the import.
    cell: ({ isKnown }) =>
      isKnown ? (
        <Badge tone="good">
          <Check size={12} aria-hidden />
          Known
        </Badge>
      ) : (
        <Badge tone="warn">
          <TriangleAlert size={12} aria-hidden />
          Will be skipped
        </Badge>
      ),
  },
];

/** What a whole backup holds, and how it is taken over. */
export function AllDataKeys({ wizard, allData }: { wizard: ImportWizard; allData: AllDataImport }) {
  const { file, goTo } = wizard;
  const { mode, setMode } = allData;
  // Replacing changes two things here: the warning appears and the button turns to the danger
  // look. With no known key the button reads "Import 0 keys" and is disabled, since there would be
  // nothing to hand over.
  return (
    <Card
      title="Validate backup"
      subtitle={`${file.name} · ${howMany(file.keys.length, "key")} found`}
      actions={
        <Button size="sm" onClick={() => goTo(2)}>
          ← Change file
        </Button>
      }
    >
      <div className="list-room h-72">
        <DataTable
          label="Keys of the backup"
          columns={COLUMNS}
          rows={file.keys}
          rowKey={({ key }) => key}
          empty={null}
        />
      </div>
      <fieldset className="my-3">
        <legend className="mb-1.5 font-strong">Import Mode</legend>
        <div className="grid gap-2.5 sm:grid-cols-2">
          <ChoiceCard title="Merge" isChosen={mode === "merge"} onChoose={() => setMode("merge")}>
            Append new records; skip any whose ID already exists. Settings values are not overwritten.
          </ChoiceCard>
          <ChoiceCard title="Replace" isChosen={mode === "replace"} onChoose={() => setMode("replace")}>
            Overwrite each key completely. Existing data for all recognised keys will be replaced.
          </ChoiceCard>
        </div>
      </fieldset>
      {mode === "replace" && (
        <p role="status" className="mb-3 flex items-center gap-2 rounded-lg bg-warn-soft px-3 py-2 text-warn">
          <TriangleAlert size={16} className="flex-none" aria-hidden />
          Replace will overwrite all existing data for every recognised key. This cannot be undone.
        </p>
      )}
      <CardFooter>
        <p role="status" className="mr-1 text-muted">
          {allData.isImporting && "Saving a safety backup, then importing…"}
        </p>
        <Button disabled={allData.isImporting} onClick={() => goTo(2)}>
          ← Back
        </Button>
        <Button
          variant={mode === "replace" ? "danger" : "main"}
          disabled={allData.known === 0}
          busy={allData.isImporting}
          onClick={allData.importAll}
        >
          {`Import ${howMany(allData.known, "key")}`}
        </Button>
      </CardFooter>
    </Card>
  );
}
