/*
 * Tests a single design: it must belong to the group, and its name, size or business text must fit
 * the search, with "×" and "x" taken as the same.
 */
import type { LabelTemplate } from "../../../shared/records/label";
import { matchesRecordSearch } from "../../core/text/searchMatching";
import { businessesOf, businessText, isReadyMade, type LabelBusiness, sizeText } from "../../labels";

export type LabelGroup = "all" | "mine" | LabelBusiness;

/** Keyboards have no "×". */
const typeable = (text: string) => text.replaceAll("×", "x");

/** Whether a design belongs to the group and fits the search. */
export function matchesLabel(design: LabelTemplate, group: LabelGroup, search: string): boolean {
  const isReady = isReadyMade(design);
  // A business group takes ready-made designs alone, so the shop's own never pass there.
  const isInGroup = group === "all" || (group === "mine" ? !isReady : isReady && businessesOf(design).includes(group));
  const texts = [design.name, sizeText(design), businessText(design)].map(typeable);
  return isInGroup && matchesRecordSearch(typeable(search), ...texts);
}
