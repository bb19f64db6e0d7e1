import type { ImportSource } from "../sources/importSource";
import type { ImportProfile } from "./importProfile";
import { candelaProfile, candelaScore } from "./profiles/candelaProfile";
import { foxproProfile } from "./profiles/foxproProfile";
import type { ReadingOptions } from "./profiles/foxproShop";
import { foxproScore } from "./profiles/foxproTables";

/** For sources of programs that nobody knows: the shop's owner says which table is what. */
const GENERIC: ImportProfile = { id: "generic", label: "Manual column mapping", mappings: [] };

/** The program that a source comes from. */
export async function selectProfile(source: ImportSource, options: ReadingOptions): Promise<ImportProfile> {
  const [candela, foxpro] = [candelaScore(source), foxproScore(source)];
  if (Math.max(candela, foxpro) <= 0.5) return GENERIC;
  return candela >= foxpro ? candelaProfile : foxproProfile(source, options);
}
