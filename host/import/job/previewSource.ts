/*
 * Builds the summary of an import source from which people choose what to bring in. The tables are
 * handled one after another, in the source's order: each gets its row counts first, then one
 * choice per profile mapping that reads it, with the reason it is blocked and the mappings it
 * needs. Rows are read only to count a table that several mappings share and to take samples of
 * dbf tables; everything else comes from the table's description and the profile.
 */
import { basename } from "node:path";
import type { ImportChoice, ImportPreview, ImportTablePreview } from "../../../shared/import/importProtocol";
import type { ImportSource, SourceTable } from "../sources/importSource";
import { type ImportProfile, mappingId, type TableMapping } from "./importProfile";
import { mappingNeeds } from "./mappingNeeds";
import { isPassedOver, rowFilter } from "./rowFilter";
import type { Branch } from "./sourceBranches";
import { keptValue, readTable } from "./sourceColumns";

const SAMPLES = 3;
/** Longer tables are not read only to count what each choice would take. */
const LONGEST_COUNTED = 200_000;

interface PreviewedJob {
  jobId: string;
  filePath: string;
  profile: ImportProfile;
  branches: Branch[];
  checkCancelled: () => void;
}

/** What the screen shows of a source, so that people can choose from it. */
export async function previewSource(source: ImportSource, job: PreviewedJob): Promise<ImportPreview> {
  const tables: ImportTablePreview[] = [];
  for (const table of source.tables) tables.push(await previewTable(source, table, job));
  const { name = "", address = "", urduName = "" } = source.shopPreview ?? {};
  return {
    jobId: job.jobId,
    filename: basename(job.filePath),
    format: source.format,
    profile: job.profile.label,
    warnings: source.warnings,
    ignoredFiles: source.ignoredFiles,
    ...(source.shopPreview && { shopPreview: { name, address, nameUrdu: urduName } }),
    branches: job.branches,
    tables,
  };
}

async function previewTable(source: ImportSource, table: SourceTable, job: PreviewedJob): Promise<ImportTablePreview> {
  const { profile, checkCancelled } = job;
  const { name, rowCount, columns, file, deletedRows, codePage } = table;
  const mappings = profile.mappings.filter(({ sourceTable }) => sourceTable === name);
  const counts = await countRows(source, table, mappings, checkCancelled);
  const choices = mappings.map((mapping): ImportChoice => {
    const blockedReason = blockedReasonOf(source, profile, table, mapping);
    const { targetEntity: entity, label } = mapping;
    // No count means that the rows were not read one by one, so the whole table's number is shown,
    // even for a mapping with a filter.
    const rows = counts.get(mapping) ?? rowCount;
    return {
      id: mappingId(mapping),
      entity,
      label,
      blockedReason,
      rows,
      needs: mappingNeeds(profile, mapping, source),
    };
  });
  // The first mapping in the profile's order speaks for the whole table. Without any mapping, only
  // an unresolved layout can block it.
  const [first] = choices;
  return {
    name,
    rowCount,
    columns: columns.map((column) => column.name),
    file,
    deletedRows,
    codePage,
    ...(source.format === "dbf" && { samples: await samplesOf(table, checkCancelled) }),
    entity: first?.entity,
    blockedReason: first ? first.blockedReason : unresolvedLayout(table),
    ...(choices.length > 0 && { mappings: choices }),
  };
}

const unresolvedLayout = ({ needsManualLayout }: SourceTable) =>
  needsManualLayout ? "Physical layout unresolved" : undefined;

function blockedReasonOf(
  { tables }: ImportSource,
  { mappings }: ImportProfile,
  table: SourceTable,
  mapping: TableMapping,
): string | undefined {
  // Looks from a sales table to its lines: a saleLine mapping whose saleId refers to this table,
  // and whose own table still needs a manual layout.
  const hasUnreadableLines = mappings.some(
    ({ targetEntity, references, sourceTable }) =>
      targetEntity === "saleLine" &&
      references?.saleId === table.name &&
      tables.some(({ name, needsManualLayout }) => name === sourceTable && needsManualLayout),
  );
  const needsLines = mapping.targetEntity === "sale" && hasUnreadableLines;
  // The first reason found wins: the table's own layout, then that of its lines, then what the
  // profile says.
  return (
    unresolvedLayout(table) ??
    (needsLines ? "Matching sale lines require a layout override" : undefined) ??
    mapping.blockedReason
  );
}

/** How many rows each mapping takes of a table that several share. */
async function countRows(
  source: ImportSource,
  table: SourceTable,
  mappings: readonly TableMapping[],
  checkCancelled: () => void,
): Promise<Map<TableMapping, number>> {
  const counts = new Map<TableMapping, number>();
  const isShared =
    mappings.length > 1 && mappings.some(({ filter, where, filterNull }) => filter ?? where ?? filterNull);
  // An empty map makes the caller fall back to the table's row count. A shared table of 200,000
  // rows is still counted, one of 200,001 is not.
  if (!isShared || table.rowCount > LONGEST_COUNTED) return counts;
  const filters = mappings.map((mapping) => ({ mapping, takes: rowFilter(mapping) }));
  // Starting at 0 keeps a mapping that takes no row from looking uncounted, which would show the
  // full row count.
  for (const mapping of mappings) counts.set(mapping, 0);
  for await (const read of readTable(source, table.name, checkCancelled)) {
    for (const { mapping, takes } of filters) {
      // Each mapping is asked on its own, so one row can count for several of them or for none.
      if (!isPassedOver(mapping, read) && takes(read)) counts.set(mapping, (counts.get(mapping) ?? 0) + 1);
    }
  }
  return counts;
}

async function samplesOf(table: SourceTable, checkCancelled: () => void) {
  const names = table.columns.map(({ name }) => name);
  const samples: ImportTablePreview["samples"] = [];
  for await (const row of table.rows()) {
    checkCancelled();
    // Null keeps a column without a value in the sample, under its name.
    samples.push(Object.fromEntries(names.map((name) => [name, keptValue(row[name]) ?? null])));
    if (samples.length === SAMPLES) break;
  }
  return samples;
}
