import type { ImportEntity, ProgramQuestion } from "../../../../shared/import/importProtocol";
import { normalizeSearch } from "../../../../shared/searchText";
import type { ImportSource } from "../../sources/importSource";
import { ENTITY_KEYS, type ImportKey } from "../entities";
import type { ImportProfile, TableMapping } from "../importProfile";
import { rowFilter } from "../rowFilter";
import { columnReader } from "../sourceColumns";
import type { StoredShop } from "../storedShop";
import { externalIds, isFromTable, sourceIdOf } from "./externalIds";
import type { ImportRegistry } from "./importRegistry";

/** What has a name in the shop that stood in its row. */
const NAMED: readonly ImportEntity[] = ["product", "customer", "supplier", "category", "employee"];

/** Names of so many of one kind don't change by themselves. */
const SOME = 2;
const SHOWN_NAMES = 3;

/** How many rows of a table still have the name that the shop knows them by, and how many have another one. */
interface Comparison {
  program: number;
  same: number;
  other: number;
}

interface Known {
  shop: StoredShop;
  registry: ImportRegistry;
  /** Lists that are about to be replaced tell nothing. */
  emptied: ReadonlySet<ImportKey>;
  checkCancelled: () => void;
}

/**
 * The number of the program that a source is from, among those whose data came before. Equal tables don't tell: it is the
 * same one if its rows still have the names that their records have. Where that can't be seen, people are asked.
 */
export async function findProgram(
  source: ImportSource,
  profile: ImportProfile,
  known: Known,
): Promise<number | ProgramQuestion> {
  const { registry, emptied } = known;
  const tables = new Set(source.tables.map(({ name }) => name));
  const programs = registry.programs(profile.id, (id, key) => !emptied.has(key) && isFromTable(id, tables));
  if (programs.length === 0) return 1;

  const names = new Set<string>();
  const comparisons: Comparison[] = [];
  for (const mapping of profile.mappings) {
    comparisons.push(...(await compareNames(source, profile, mapping, programs, known, names)));
  }
  const ofProgram = (program: number) => comparisons.filter((one) => one.program === program);
  const [best] = programs
    .filter((program) => isSame(ofProgram(program)))
    .sort((a, b) => lead(ofProgram(b)) - lead(ofProgram(a)));
  if (best) return best;
  const [only, ...others] = programs;
  if (comparisons.length === 0 && only && others.length === 0) return only;
  return {
    programs: programs.map((program) => ({ program, names: broughtNames(profile, program, known) })),
    another: Math.max(...registry.programs(profile.id)) + 1,
    names: [...names],
  };
}

const lead = (comparisons: readonly Comparison[]): number =>
  comparisons.reduce((sum, { same, other }) => sum + same - other, 0);

/** Some may have been renamed in the shop. But two shops can sell the same goods, to other people. */
const isSame = (comparisons: readonly Comparison[]): boolean =>
  comparisons.length > 0 &&
  lead(comparisons) >= 0 &&
  !comparisons.some(({ same, other }) => other >= SOME && other > same);

/** Looks whether the names of earlier records stand anywhere in their rows, and notes some names of the source. */
async function compareNames(
  { tables }: ImportSource,
  profile: ImportProfile,
  mapping: TableMapping,
  programs: readonly number[],
  { shop, registry, emptied, checkCancelled }: Known,
  names: Set<string>,
): Promise<Comparison[]> {
  const { targetEntity: entity, sourceTable, columns } = mapping;
  const table = tables.find(({ name }) => name === sourceTable);
  if (!NAMED.includes(entity) || emptied.has(ENTITY_KEYS[entity]) || !table || table.needsManualLayout) return [];
  const compared = programs.map((program) => ({
    program,
    externalId: externalIds(profile, program),
    same: 0,
    other: 0,
  }));
  const takes = rowFilter(mapping);
  const reader = columnReader(table);
  for await (const row of table.rows()) {
    checkCancelled();
    const read = reader(row);
    const id = sourceIdOf(mapping, read);
    if (id === undefined || !takes(read)) continue;
    for (const one of compared) {
      const reference = registry.record(one.externalId(sourceTable, id, entity));
      const name = reference && normalizeSearch(textOf(shop.find(reference.key, reference.id)?.name));
      if (!name) continue;
      const isNamed = (value: unknown) => normalizeSearch(textOf(value)) === name;
      // Files among the columns are slow to read.
      const hasName = isNamed(read(columns.name ?? "")) || table.columns.some((column) => isNamed(row[column.name]));
      one[hasName ? "same" : "other"] += 1;
    }
    const name = textOf(read(columns.name ?? ""));
    if (name && names.size < SHOWN_NAMES) names.add(name);
  }
  return compared.filter(({ same, other }) => same + other > 0);
}

/** What stands in a cell; nothing for a file or a picture. */
const textOf = (value: unknown): string => (typeof value === "object" ? "" : String(value ?? "").trim());

/** Some names that a program has brought, by which people know it again. */
function broughtNames(profile: ImportProfile, program: number, { shop, registry }: Known): string[] {
  const names = new Set<string>();
  for (const entity of NAMED) {
    const key = ENTITY_KEYS[entity];
    for (const { id } of registry.recordsOf(profile.id, program, key)) {
      const name = textOf(shop.find(key, id)?.name);
      if (name) names.add(name);
      if (names.size === SHOWN_NAMES) return [...names];
    }
  }
  return [...names];
}
