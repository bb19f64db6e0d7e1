/*
 * Arranges an import around one point of no return. Before it come the checks, the backup, the
 * archive and the staging of all records in a separate file, and a failure there leaves the shop's
 * own records as they were. Then decideImport commits what is to be done, and takeOver moves the
 * staged records into the shop in short transactions. Only the part before the decision is undone
 * on an error; the part after it is resumed.
 */
import { setTimeout as pause } from "node:timers/promises";
import { COMMITTING } from "../../../../shared/import/committing";
import type { ImportSummary, ProgramQuestion } from "../../../../shared/import/importProtocol";
import { Refusal } from "../../../../shared/refusal";
import type { OpenedShop } from "../../../database/engine/types";
import { removeFolder } from "../../../database/media/durableFile";
import { createAttachmentArchive } from "../../sources/access/attachmentArchive";
import type { ImportSource } from "../../sources/importSource";
import type { ImportOptions, KeepAttachments } from "../importOptions";
import { type ImportProfile, selectedMappings } from "../importProfile";
import { findProgram } from "../mapping/findProgram";
import { ImportRegistry } from "../mapping/importRegistry";
import { emptiedKeys, type MappedSource, mapSource } from "../mapping/mapSource";
import { type StoredShop, storedShop } from "../storedShop";
import { validateSelection } from "../validateSelection";
import { archiveSource } from "./archiveSource";
import { copyShop } from "./copyShop";
import { decideImport } from "./decideImport";
import { Staging, stagingFolder } from "./staging";
import { isPending, takeOver } from "./takeOver";
import { UnfinishedImport } from "./unfinishedImport";

/** Lets a cashier's sale through between two pieces. */
const PAUSE = 10;

/** Brings the chosen records of a source into the shop: all that can be imported, or nothing. It may have to ask first. */
export async function importSource(
  source: ImportSource,
  profile: ImportProfile,
  database: OpenedShop,
  dataFolder: string,
  chosen: ImportOptions,
): Promise<ImportSummary | ProgramQuestion> {
  const { checkCancelled, onProgress } = chosen;
  // An earlier import that has met a full disk comes first.
  if (isPending(database.importConnection)) {
    await chosen.beginTakeOver();
    // Has to be through before anything is staged: Staging begins by deleting the folder that the
    // earlier import still reads from, and noteTakeOver can't create import_progress twice.
    await finish(database, chosen);
    chosen.endTakeOver();
  }
  const shop = storedShop(database);
  const registry = new ImportRegistry(shop);
  checkCancelled();
  const emptied = emptiedKeys(source, profile, chosen);
  const program = chosen.program ?? (await findProgram(source, profile, { shop, registry, emptied, checkCancelled }));
  // Anything but a number is the question for the user. It goes back before a backup, an archive
  // or a staging file is made, and the answer comes with the next call as chosen.program, where 0
  // counts too.
  if (typeof program !== "number") return program;
  const options = { ...chosen, program };
  const hasImported = (beginning: string) => registry.hasImported(beginning, program);
  // Finds a bad selection before the long work. decideImport validates again in its transaction,
  // because the shop may change while the records are staged.
  validateSelection(profile, options.selected, options.mode, { ...shop, hasImported }, source);
  if (options.mode === "replace") checkReplaceable(source, profile, options.selected);

  const backupPath = await copyShop(database, dataFolder, options);
  const archivePath = source.format === "dbf" ? await archiveSource(source, dataFolder, options) : undefined;
  onProgress(0, "Mapping source records");
  checkCancelled();

  const attachments = createAttachmentArchive(`${backupPath}.attachments`);
  let summary: ImportSummary;
  try {
    const mapped = await stage(source, profile, shop, registry, options, attachments.add);
    // This very object has to be returned: decideImport may still add a warning to it about saved
    // attachments.
    summary = { ...mapped.summary, backupPath, ...(archivePath && { archivePath }) };
    await options.beginTakeOver();
    decideImport({ source, profile, shop, emptied: mapped.emptied, attachments, summary, options });
    onProgress(0, COMMITTING);
  } catch (error) {
    attachments.rollback();
    removeFolder(stagingFolder(database.file));
    throw error;
  }
  // Stands outside the try, because its catch deletes the staging folder, and the next start needs
  // that folder to go on.
  await finish(database, options);
  return summary;
}

/** From here on the import is no longer called off. */
async function finish(database: OpenedShop, { clock, onProgress }: ImportOptions): Promise<void> {
  try {
    for (const done of takeOver(database, clock)) {
      onProgress(100 * done, COMMITTING);
      // Each piece is committed before takeOver yields, so no transaction is open during the
      // pause. Of 2,000 rows, the first 500 report 25 percent.
      await pause(PAUSE);
    }
  } catch (error) {
    throw new UnfinishedImport(error);
  }
}

/** A list is not emptied for a table that can't be read. */
function checkReplaceable({ tables }: ImportSource, profile: ImportProfile, selected: readonly string[]): void {
  for (const { sourceTable, blockedReason } of selectedMappings(profile, selected)) {
    const table = tables.find(({ name }) => name === sourceTable);
    if (table && !table.needsManualLayout && !blockedReason) continue;
    throw new Refusal(`Cannot replace from ${sourceTable}: source is missing or its layout is unresolved.`);
  }
}

/** Makes all records, in a file of their own. */
async function stage(
  source: ImportSource,
  profile: ImportProfile,
  shop: StoredShop,
  registry: ImportRegistry,
  options: ImportOptions,
  keepAttachments: KeepAttachments,
): Promise<MappedSource> {
  const staging = new Staging(shop.database, options.clock);
  try {
    const mapped = await mapSource(source, profile, shop, registry, staging, options, keepAttachments);
    staging.finish(registry.text());
    return mapped;
  } finally {
    // After a success, finish has closed the connection already, and closing it again does
    // nothing. After an error this lets go of the file, which Windows would not delete while it is
    // open.
    staging.close();
  }
}
