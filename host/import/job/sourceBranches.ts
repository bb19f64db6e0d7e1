/*
 * Finds the branches that a source has records of and settles on one. discoverSourceBranches
 * collects ids from the rows that the profile's mappings would take, then names and sorts them;
 * resolveSourceBranch weighs such a list against the user's choice.
 */
import type { ImportPreview } from "../../../shared/import/importProtocol";
import { Refusal } from "../../../shared/refusal";
import type { ImportSource } from "../sources/importSource";
import type { ImportProfile } from "./importProfile";
import { rowFilter } from "./rowFilter";
import { isPresent, readTable } from "./sourceColumns";

export type Branch = NonNullable<ImportPreview["branches"]>[number];

/**
 * Puts branch 2 before branch 10, which plain text order would not.
 */
const naturally = new Intl.Collator("en", { numeric: true });

/** The branches whose records a source holds. */
export async function discoverSourceBranches(
  source: ImportSource,
  { mappings }: ImportProfile,
  checkCancelled: () => void,
): Promise<Branch[]> {
  const found = new Set<string>();
  for (const mapping of mappings) {
    const column = mapping.columns.sourceShopId;
    // Without a shop column there is no branch to read, and a blocked mapping's rows don't count,
    // so neither costs a pass over its table.
    if (!column || mapping.blockedReason) continue;
    const takes = rowFilter(mapping);
    for await (const read of readTable(source, mapping.sourceTable, checkCancelled)) {
      const branch = read(column);
      // A branch whose rows are all filtered out is not offered. As text, 3 and "3" count once.
      if (isPresent(branch) && takes(read)) found.add(String(branch));
    }
  }
  const names = await branchNames(source, checkCancelled);
  return [...found].sort(naturally.compare).map((id) => ({ id, name: names.get(id) ?? `Branch ${id}` }));
}

async function branchNames(source: ImportSource, checkCancelled: () => void): Promise<Map<string, string>> {
  const table = source.tables.find(({ name }) => /^tblDefShops?$/i.test(name));
  const names = new Map<string, string>();
  for await (const read of readTable(source, table?.name, checkCancelled)) {
    const name = ["shop_name", "field_name", "name"].map(read).find((value) => value != null);
    // A shop left out here still gets a name from its id, such as "Branch 7".
    if (isPresent(read("shop_id")) && isPresent(name)) names.set(String(read("shop_id")), String(name).trim());
  }
  return names;
}

/** The branch that an import takes. */
export function resolveSourceBranch(branches: readonly Branch[], selected: string): string {
  const [first, ...others] = branches;
  if (!first) return "default";
  // A lone branch is taken whatever was selected; from two on, the choice must match an id
  // exactly.
  if (others.length === 0) return first.id;
  const chosen = branches.find(({ id }) => id === selected);
  if (!chosen) throw new Refusal("Choose the source branch to import.");
  return chosen.id;
}
