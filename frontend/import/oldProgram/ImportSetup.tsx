/*
 * Lays out the screen between reading an old program's backup and importing it, and decides when
 * the import may start. The answers live in `choice`: the inputs here and in the source list below
 * write through its `change`, and the next render reads them back. The work itself belongs to
 * `job`, which reads the file again, archives, commits and cancels. `commit` gathers the answers
 * into one request, sent by the main button or, once `job.question` is set, again by the answer to
 * that question.
 */
import { Archive } from "lucide-react";
import { openReferences } from "../../../shared/import/entityWords";
import type { ImportPreview } from "../../../shared/import/importProtocol";
import { Button, Card, CardFooter, Checkbox, SelectField } from "../../kit";
import { ImportSourcePreview } from "./ImportSourcePreview";
import { MANUAL_PROFILE } from "./importChoices";
import { JobProgress } from "./JobProgress";
import { ProgramQuestion } from "./ProgramQuestion";
import { TableMappings } from "./TableMappings";
import { takeFocus } from "./takeFocus";
import { ENCODINGS, type ImportChoiceState } from "./useImportChoice";
import type { ImportJob } from "./useImportJob";

/**
 * The smaller components below take their props from this type with `Pick` and `Omit`, so a change
 * here reaches them too.
 */
interface Props {
  job: ImportJob;
  preview: ImportPreview;
  choice: ImportChoiceState;
}

/** What was found in a source, and what is to become of it. */
export function ImportSetup({ job, preview, choice }: Props) {
  // `isBusy` locks the inputs during whatever the job is doing. `isCommitting` is used only for
  // the signs of a running import: the progress display, the busy mark and the button's label.
  const { isBusy, isCommitting } = job;
  const { selected, mappings, mode, isReplaceConfirmed, shopId, applyShopProfile } = choice;
  // Only a dbf source gets the choice of text language and the button for the raw archive.
  const isDbf = preview.format === "dbf";
  // Only ticked tables count here: a mapping whose references are still unsaid does not hold up
  // the import while its table stays unticked.
  const isOpen = mappings.some((mapping) => selected.includes(mapping.id ?? "") && openReferences(mapping).length > 0);
  // Four conditions must hold together: something is ticked, no ticked table has an open
  // reference, a shop is named, and replacing was confirmed if that mode is chosen. With two kinds
  // ticked and a `shopId` of two spaces, the trimmed id is empty and the button stays disabled.
  const isReady = selected.length > 0 && !isOpen && shopId.trim() !== "" && (mode === "merge" || isReplaceConfirmed);

  // Called bare by the import button and with a number by `ProgramQuestion`. The button wraps it
  // in an arrow function so that nothing a click hands over can land in `program`. Spreading
  // `false` or `undefined` adds no key, so `mappings` is absent from the request when there are
  // none, and `program` when it was not given. The arrays are copied, which also turns the
  // readonly lists into plain ones.
  const commit = (program?: number) =>
    job.commit({
      selected: [...selected],
      mode,
      shopId,
      applyShopProfile,
      ...(mappings.length > 0 && { mappings: [...mappings] }),
      ...(program && { program }),
    });
  // A `tabIndex` of -1 lets a script focus the box without adding a stop for the Tab key.
  return (
    <div ref={takeFocus} tabIndex={-1} className="grid gap-2.5 outline-none">
      <Card title={`${preview.filename} — ${preview.profile}`}>
        <div className="grid gap-3">
          {isDbf && <TextLanguage job={job} choice={choice} />}
          <ShopProfile preview={preview} choice={choice} isBusy={isBusy} />
          <BackupNotes warnings={preview.warnings} />
          <Mode preview={preview} choice={choice} isBusy={isBusy} />
        </div>
      </Card>
      <ImportSourcePreview
        preview={preview}
        mappings={mappings}
        selected={selected}
        busy={isBusy}
        onChange={(next) => choice.change({ selected: next })}
      />
      {preview.profile === MANUAL_PROFILE && <TableMappings preview={preview} choice={choice} busy={isBusy} />}
      {/* However long the lists are, the import and the way out of it stay in sight. */}
      <div className="sticky bottom-0 z-10">
        <Card title="3. Import your selected records">
          <p className="mb-3 text-muted">
            {isOpen && "Say first which tables the marked fields refer to. "}
            {selected.length > 0 ? "Only the ticked records will be imported." : "Tick at least one kind of record."}{" "}
            Wait for the completion message after clicking Import.
          </p>
          <CardFooter>
            {isCommitting && <JobProgress {...job.progress} />}
            <Button disabled={!job.canCancel} onClick={job.cancel}>
              Cancel
            </Button>
            {isDbf && (
              <Button icon={Archive} disabled={isBusy} onClick={job.archive}>
                Save raw archive only
              </Button>
            )}
            <Button variant="main" disabled={!isReady || isBusy} busy={isCommitting} onClick={() => commit()}>
              {isCommitting ? "Importing…" : "Import selected data"}
            </Button>
          </CardFooter>
        </Card>
      </div>
      {job.question && <ProgramQuestion question={job.question} onAnswer={commit} onCancel={job.leaveOpen} />}
    </div>
  );
}

function TextLanguage({ job, choice }: Pick<Props, "job" | "choice">) {
  return (
    <div className="grid gap-1.5">
      <div className="max-w-80">
        <SelectField
          label="1. Check text language"
          value={choice.encoding}
          disabled={job.isBusy}
          onChange={(encoding) => {
            // The choice is stored first so that the field shows it. The reading then gets the new
            // value as an argument, because `choice` in this render still holds the former
            // encoding.
            choice.change({ encoding });
            void job.readAs(encoding);
          }}
        >
          {Object.entries(ENCODINGS).map(([value, label]) => (
            <option key={value} value={value}>
              {label}
            </option>
          ))}
        </SelectField>
      </div>
      <p className="text-sm text-muted">
        Check the product and customer names shown below. If Urdu letters look wrong, choose Urdu / Arabic. If names
        already read correctly, keep this choice.
      </p>
      <p className="text-sm text-muted">
        2. Keep the records you need ticked, then use the import button below. Changing the text language only refreshes
        the preview; it does not import data.
      </p>
    </div>
  );
}

function ShopProfile({ preview: { shopPreview }, choice, isBusy }: Omit<Props, "job"> & { isBusy: boolean }) {
  // Without a shop in the preview the checkbox disappears along with the names.
  if (!shopPreview) return null;
  // Empty parts are filtered out below, so a shop with only a name gives one line. `dir="auto"`
  // lets each text run in its own direction, while the class keeps all of them at the left edge.
  const { name, nameUrdu, address } = shopPreview;
  return (
    <div className="grid gap-1.5">
      {[name, nameUrdu, address].filter(Boolean).map((text) => (
        <p key={text} dir="auto" className="text-left font-strong">
          {text}
        </p>
      ))}
      <Checkbox
        label="Fill business name and address from this backup"
        checked={choice.applyShopProfile}
        disabled={isBusy}
        onChange={(applyShopProfile) => choice.change({ applyShopProfile })}
      />
    </div>
  );
}

/** So few are read before anything is chosen: one may say that half of the file is missing. */
const SHOWN_AT_ONCE = 4;

/**
 * Four notes start unfolded, five start folded with their number in the summary line.
 */
function BackupNotes({ warnings }: { warnings: readonly string[] }) {
  if (warnings.length === 0) return null;
  return (
    <details open={warnings.length <= SHOWN_AT_ONCE}>
      <summary className="font-semibold text-warn">{`Backup notes (${warnings.length}) — view details`}</summary>
      <p className="my-1.5 text-muted">
        Some source records need attention. Review these notes before importing; details are also included in the import
        report.
      </p>
      <ul className="max-h-48 overflow-y-auto">
        {warnings.map((warning) => (
          <li key={warning}>{warning}</li>
        ))}
      </ul>
    </details>
  );
}

/**
 * A preview without `branches` counts as having none. The branch field appears from two branches
 * on; below that `shopId` must already be filled in `choice`, or `isReady` in `ImportSetup` never
 * becomes true. Every change of mode also clears the confirmation: going from replace to merge and
 * back asks for the tick again, so an old consent cannot carry over.
 */
function Mode({ preview: { branches = [] }, choice, isBusy }: Omit<Props, "job"> & { isBusy: boolean }) {
  // `change` is called here without `choice` in front of it, so it must not depend on `this`.
  const { mode, shopId, isReplaceConfirmed, change } = choice;
  return (
    <div className="grid gap-2.5">
      <p>
        {mode === "merge"
          ? "Your existing data is kept. Previously imported records are skipped."
          : "Replace mode is selected: the selected collections will be replaced. Users and your activity history are never removed."}{" "}
        A database backup is saved before import.
      </p>
      <div className="grid gap-2.5 sm:grid-cols-2">
        {branches.length > 1 && (
          <SelectField
            label="Choose branch from this backup"
            hint="Stock, sales and purchases will use the selected source branch."
            value={shopId}
            disabled={isBusy}
            onChange={(next) => change({ shopId: next })}
          >
            <option value="">Choose branch</option>
            {branches.map(({ id, name }) => (
              <option key={id} value={id}>
                {name}
              </option>
            ))}
          </SelectField>
        )}
        <SelectField
          label="Import mode"
          value={mode}
          disabled={isBusy}
          onChange={(next) => change({ mode: next, isReplaceConfirmed: false })}
        >
          <option value="merge">Merge — skip existing imports</option>
          <option value="replace">Replace selected collections</option>
        </SelectField>
      </div>
      {mode === "replace" && (
        <Checkbox
          label={
            <span className="text-bad">
              Replace existing records in the selected collections. An automatic database backup will be saved first.
            </span>
          }
          checked={isReplaceConfirmed}
          disabled={isBusy}
          onChange={(next) => change({ isReplaceConfirmed: next })}
        />
      )}
    </div>
  );
}
