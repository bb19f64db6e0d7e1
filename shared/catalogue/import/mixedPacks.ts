import type { ImportSheet } from "../../import/importSheet";
import { type ColumnMapping, SKIP } from "../../import/matchColumns";
import { howMany } from "../../money/grouped";
import { tellsPacks } from "./columnWords";
import type { ProductGroup, ReadRow } from "./readRows";

/**
 * What to know of new goods that would be batches of one product although a column that fills nothing tells them apart, as the
 * strength of a medicine does where the names are without it: the till would sell one for the other.
 */
export function mixedPacks(
  rows: readonly ReadRow[],
  mapping: ColumnMapping,
  { headers, rows: written }: Pick<ImportSheet, "headers" | "rows">,
): string[] {
  return headers
    .filter((column) => (mapping[column] ?? SKIP) === SKIP && tellsPacks(column))
    .flatMap((column) => {
      const packs = new Map<ProductGroup, { name: string; said: Map<string, string> }>();
      for (const { saved, place, fields, group } of rows) {
        const pack = written[place]?.[column]?.trim();
        if (saved || !pack) continue;
        const found = packs.get(group) ?? { name: fields.name ?? "", said: new Map() };
        packs.set(group, found);
        found.said.set(pack.toLowerCase().replace(/\s/g, ""), pack);
      }
      const mixed = [...packs.values()].filter(({ said }) => said.size > 1);
      const [first] = mixed;
      if (!first) return [];
      const [one, other] = first.said.values();
      const others = mixed.length > 1 ? ` So it is with ${howMany(mixed.length - 1, "other name")}.` : "";
      return [
        `"${first.name}" would be one product, though “${column}” says ${one} and ${other}.${others} Write that behind the names in your file, or one is sold for the other.`,
      ];
    });
}
