/*
 * Warns that rows of one name are about to become several products although they differ in size,
 * colour or batch. Rows are gathered by lower-cased name, each name with its set of products and
 * its set of option combinations, and the names that pass the test give one joint message.
 */
import { howMany } from "../../money/grouped";
import { plainOption, SIZE_KEYS } from "../sizes";
import type { ProductGroup, ReadRow } from "./readRows";

const OPTIONS = [...SIZE_KEYS, "color", "batch_no"];

/** What to know of new rows that look like sizes of one product and would become several; nothing when there are none. */
export function separateSizes(rows: readonly ReadRow[]): string[] {
  const byName = new Map<string, { products: Set<number | ProductGroup>; options: Set<string>; name: string }>();
  for (const { saved, isDeleted, fields, attributes, group } of rows) {
    if (fields.productGroup || isDeleted) continue;
    const name = fields.name ?? "";
    const found = byName.get(name.toLowerCase()) ?? { products: new Set(), options: new Set(), name };
    byName.set(name.toLowerCase(), found);
    // Products already in the shop go in by number, new ones as the group object itself. Rows that
    // share a group therefore count once, and newOnes tells the new ones by their type.
    found.products.add(saved?.productId ?? group.productId ?? group);
    found.options.add(JSON.stringify(OPTIONS.map((key) => plainOption(key, attributes.variant[key] ?? ""))));
  }
  const newOnes = ({ products }: { products: Set<unknown> }) =>
    [...products].filter((product) => typeof product === "object").length;
  // Two new groups called "Shirt" in M and L make two products and two combinations, so they are
  // reported; with the same options in both they are not.
  const separate = [...byName.values()].filter(
    (found) => newOnes(found) > 0 && found.products.size > 1 && found.options.size > 1,
  );
  const [first] = separate;
  if (!first) return [];
  const count = separate.reduce((sum, found) => sum + newOnes(found), 0);
  const names = separate.length > 1 ? `"${first.name}" and ${separate.length - 1} more` : `"${first.name}"`;
  return [
    `${names} would become ${howMany(count, "new product")}, one for each size, colour or batch. To keep them together, copy the column of the names in your file and call the copy "Product Group ID".`,
  ];
}
