/*
 * Runs the mapping of a whole source. It orders the chosen mappings, empties the lists that are to
 * be replaced, and sends each table's rows one by one through a row importer that shares one work
 * object. Sales, opening balances and lists are finished only after the last table, and the
 * summary is drawn up after that. The caller gets the summary and the emptied lists, while the
 * records go through the staging file.
 */
import type { ImportEntity, ImportSummary } from "../../../../shared/import/importProtocol";
import { storedAccounts } from "../../../access/accounts";
import type { ImportSource, SourceTable } from "../../sources/importSource";
import { completedBy, ENTITY_KEYS, type ImportKey, importOrder } from "../entities";
import type { ImportOptions, KeepAttachments } from "../importOptions";
import { type ImportProfile, selectedMappings, type TableMapping } from "../importProfile";
import { columnReader } from "../sourceColumns";
import type { StoredShop } from "../storedShop";
import type { Staging } from "../writing/staging";
import { clashingCodes } from "./clashingCodes";
import { externalIds } from "./externalIds";
import type { ImportRegistry } from "./importRegistry";
import { rowImporter } from "./importRow";
import { ImportTally } from "./importTally";
import type { ImportWork } from "./importWork";
import { OpeningBalances } from "./openingBalances";
import { SalesInWork } from "./salesInWork";
import { ShopInWork } from "./shopInWork";

/** Progress is told each time that so many rows are read. */
const ROWS_A_STEP = 256;

/** What an import brings, when all of it waits in the staging file. */
export interface MappedSource {
  summary: Omit<ImportSummary, "backupPath">;
  /** Lists whose present records make way for the new ones. */
  emptied: ReadonlySet<ImportKey>;
}

/** Makes the shop's records of the source's rows. A row that can't be one is left out, and its reason is noted. */
export async function mapSource(
  source: ImportSource,
  profile: ImportProfile,
  shop: StoredShop,
  registry: ImportRegistry,
  staging: Staging,
  options: ImportOptions,
  keepAttachments: KeepAttachments,
): Promise<MappedSource> {
  // A price is refused without its variant and a sale line without its sale, so the mappings run
  // by importOrder and not in the order of the profile. Mappings of equal rank keep their order,
  // as the sort is stable.
  const mappings = selectedMappings(profile, options.selected).sort(
    (a, b) => importOrder(a.targetEntity) - importOrder(b.targetEntity),
  );
  const lists = new ShopInWork(shop, staging, registry);
  const emptied = emptiedKeys(source, profile, options);
  for (const key of emptied) lists.empty(key);

  const work: ImportWork = {
    source,
    profile,
    options,
    keepAttachments,
    registry,
    lists,
    externalId: externalIds(profile, options.program ?? 1),
    tally: new ImportTally(),
    sales: new SalesInWork(staging),
    openings: new OpeningBalances(lists),
    preparation: (await profile.prepare?.(source, options)) ?? {},
    usernames: usernamesOf(shop),
  };
  for (const [index, mapping] of mappings.entries()) {
    // Each mapping has an equal part of the progress, whatever its size: halfway through the
    // second of four, it stands at 100 * (1 + 0.5) / 4 = 37.5 percent.
    await importTable(work, mapping, (share) => (100 * (index + share)) / mappings.length);
  }

  // Lines of a sale can come from any later table, so this must wait for all of them. It is given
  // the tally, which is why the summary is taken afterwards.
  work.sales.finish(registry, work.tally, options);
  work.openings.finish();
  lists.finish();
  return { emptied, summary: { ...work.tally.summary(), warnings: warnings(work, shop) } };
}

async function importTable(work: ImportWork, mapping: TableMapping, percent: (share: number) => number): Promise<void> {
  const { source, tally, options } = work;
  options.checkCancelled();
  const table = source.tables.find(({ name }) => name === mapping.sourceTable);
  // The number of rows isn't known here, so only the issue is noted; a blocked table also counts
  // its rows as skipped.
  if (!table) return tally.leaveOut(mapping, "Source table absent");
  const reason = blockedReason(table, mapping);
  if (reason) return tally.leaveOut(mapping, reason, table.rowCount);

  const importRow = rowImporter(work, mapping, table);
  const read = columnReader(table);
  let number = 0;
  for await (const row of table.rows()) {
    number += 1;
    options.checkCancelled();
    // importRow must stand first, as it has to run for every row. Progress is told only if the
    // 256th, 512th and so on was a row that had to be looked at, so a stretch of known rows passes
    // in silence.
    const isNews = importRow(row, read(row), number) && number % ROWS_A_STEP === 0;
    if (!isNews) continue;
    // The row count may be 0 or too low: with 512 rows read of 500 expected, the share stays at 1.
    const share = Math.min(1, number / Math.max(1, table.rowCount));
    options.onProgress(percent(share), `${table.name}: ${number}/${table.rowCount}`);
  }
}

function blockedReason(table: SourceTable, mapping: TableMapping): string | undefined {
  return table.needsManualLayout ? "Unresolved physical layout" : mapping.blockedReason;
}

/** Without its users nobody could sign in any more, and the shop's history is kept whatever happens. */
const NEVER_EMPTIED: readonly ImportEntity[] = ["user", "activity"];

/** The lists whose records an import replaces. */
export function emptiedKeys(
  { tables }: ImportSource,
  profile: ImportProfile,
  { mode, selected }: Pick<ImportOptions, "mode" | "selected">,
): ReadonlySet<ImportKey> {
  const replaced = mode === "replace" ? selectedMappings(profile, selected) : [];
  const keys = replaced.flatMap((mapping) => {
    const { sourceTable, targetEntity } = mapping;
    const table = tables.find(({ name }) => name === sourceTable);
    // A part shares the list of the record it completes. If it counted here, importing prices
    // alone would empty the variants.
    const stays = completedBy(targetEntity) || NEVER_EMPTIED.includes(targetEntity);
    // A table that is absent or blocked brings nothing, so it gives no reason to remove what the
    // shop has.
    return stays || !table || blockedReason(table, mapping) ? [] : [ENTITY_KEYS[targetEntity]];
  });
  return new Set(keys);
}

function usernamesOf({ database }: StoredShop): Set<string> {
  const { admin, staff } = storedAccounts(database);
  // Accounts that are missing or have no username drop out. Trimming and lower case must match how
  // the row importer compares names.
  return new Set([admin, ...staff].flatMap((account) => account?.username?.trim().toLowerCase() ?? []));
}

/** What the source's readers have noted by now, and what the shop should look at after the import. */
function warnings({ source, lists, tally }: ImportWork, shop: StoredShop): string[] {
  // Copied, so that the additions below don't end up in the source's own list.
  const found = [...source.warnings];
  const codes = clashingCodes(lists, shop);
  if (codes.length > 0) {
    found.push(
      `Check Products: ${codes.length} imported barcode(s) are also used by another item (for example ${codes.slice(0, 5).join(", ")}). Scanning one may pick the wrong item.`,
    );
  }
  if (tally.repaired > 0) {
    found.push(
      `Restored original codes for ${tally.repaired} previously imported records. Other record values were kept.`,
    );
  }
  return found;
}
