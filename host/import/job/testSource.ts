import type { ImportCommandOf, ImportPreview } from "../../../shared/import/importProtocol";
import { type ImportSource, newRow, type SourceTable, type SourceValue } from "../sources/importSource";
import { ImportJob } from "./importJob";
import type { JobMessage } from "./jobMessages";

/** For tests: a table from its column names and its rows. */
export function madeUpTable(
  name: string,
  columns: string,
  rows: readonly (readonly SourceValue[])[],
  more: Partial<SourceTable> = {},
): SourceTable {
  const names = columns.split(" ");
  return {
    name,
    rowCount: rows.length,
    columns: names.map((column) => ({ name: column, type: "text", nullable: true })),
    async *rows() {
      for (const cells of rows) {
        const row = newRow();
        for (const [index, column] of names.entries()) row[column] = cells[index] ?? null;
        yield row;
      }
    },
    ...more,
  };
}

/** For tests: a source that was read from nowhere. */
export const madeUpSource = (tables: SourceTable[], more: Partial<ImportSource> = {}): ImportSource => ({
  format: "sqlite",
  tables,
  warnings: [],
  close: async () => undefined,
  ...more,
});

const JOB = "0b9d3c1e-3f0a-4d0e-8a55-5d0f6a1f0001";

interface Choice extends Partial<Omit<ImportCommandOf<"commit">, "op">> {
  /** Only saves the raw archive. */
  op?: "archive";
  /** Cancels as soon as this is said. */
  cancelAt?: string;
  /** Breaks off when so many percent are written. */
  breakAt?: number;
  now?: number;
}

/** For tests: opens a source and imports all that can be, or what is chosen. Answers everything that was said. */
export async function runImport(
  source: ImportSource,
  dataFolder: string,
  { cancelAt, breakAt = 101, now, ...chosen }: Choice = {},
) {
  const said: JobMessage[] = [];
  const cancelFlag = new Int32Array(new SharedArrayBuffer(4));
  const start = { jobId: JOB, filePath: "/backups/old-shop.bak", dataFolder, cancelFlag };
  const job = new ImportJob(
    start,
    async () => source,
    () => now ?? Date.now(),
    (message) => {
      said.push(message);
      if (message.type === "progress" && message.message === "Committing imported data" && message.percent > breakAt) {
        throw new Error("The power is gone.");
      }
      if (cancelAt && "message" in message && message.message.startsWith(cancelAt)) Atomics.store(cancelFlag, 0, 1);
    },
  );
  await job.open();
  const preview = said.find((message) => message.type === "preview")?.preview;
  if (!preview) return { said, last: said.at(-1), preview };
  const selected = usableChoices(preview);
  await job.obey({ op: "commit", jobId: JOB, selected, mode: "merge", shopId: "default", ...chosen });
  const last = said.at(-1);
  return { said, preview, last, summary: last?.type === "done" ? last.summary : undefined };
}

const usableChoices = ({ tables }: ImportPreview): string[] =>
  tables
    .flatMap(({ mappings = [] }) => mappings.filter(({ rows, blockedReason }) => rows && !blockedReason))
    .map(({ id }) => id);
