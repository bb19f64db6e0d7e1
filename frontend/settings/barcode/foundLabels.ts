/*
 * Narrows the designs by group first and then by text. The name, the size and the business text of
 * a design are searched together, with "×" turned into "x" on both sides, so "50x38" and "50 × 38"
 * find the same.
 */
import type { LabelTemplate } from "../../../shared/records/label";
import { foundOrWithin } from "../../core/text/recordSearcher";
import { matchesRecordSearch } from "../../core/text/searchMatching";
import { businessesOf, businessText, isReadyMade, type LabelBusiness, sizeText } from "../../labels";

export type LabelGroup = "all" | "mine" | LabelBusiness;

/** Keyboards have no "×". */
const typeable = (text: string) => text.replaceAll("×", "x");

/** The designs of a group that fit the search. */
export function foundLabels(
  designs: readonly LabelTemplate[],
  group: LabelGroup,
  search: string,
): readonly LabelTemplate[] {
  const grouped = designs.filter((design) => {
    const isReady = isReadyMade(design);
    // The shop's own designs appear under "all" and "mine" but under no business.
    return group === "all" || (group === "mine" ? !isReady : isReady && businessesOf(design).includes(group));
  });
  const textsOf = (design: LabelTemplate) => [design.name, sizeText(design), businessText(design)].map(typeable);
  const find = (text: string) => grouped.filter((design) => matchesRecordSearch(text, ...textsOf(design)));
  return foundOrWithin(find, typeable(search));
}
