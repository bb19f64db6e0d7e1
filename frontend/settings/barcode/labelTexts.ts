/*
 * Works out the texts that describe a design and tests a design against a group and a search.
 * Sizes come from the canvas, businesses from a table by id.
 */
import type { LabelTemplate } from "../../../shared/records/label";
import { matchesRecordSearch } from "../../core/text/searchMatching";
import { CANVAS_DPI, LABEL_BUSINESS_NAMES, READY_MADE_LABEL_BUSINESSES, READY_MADE_LABELS } from "../../labels";

type LabelBusiness = keyof typeof LABEL_BUSINESS_NAMES;
export type LabelGroup = "all" | "mine" | LabelBusiness;

/**
 * An id that is not in the table counts as general.
 */
const businessesOf = ({ id }: LabelTemplate): readonly LabelBusiness[] =>
  READY_MADE_LABEL_BUSINESSES[id] ?? ["general"];

/**
 * Compares by identity: a copy of a ready-made label with the same fields is not ready-made.
 */
const isReadyMade = (template: LabelTemplate) => READY_MADE_LABELS.includes(template);

/** In millimetres, such as "50 × 30 mm". */
export const sizeText = ({ canvasW, canvasH }: LabelTemplate, sign = " × ") =>
  `${canvasW / CANVAS_DPI}${sign}${canvasH / CANVAS_DPI} mm`;

/** Whom a design suits. */
export function businessText(template: LabelTemplate): string {
  // Has to come before the lookup, which would give an id without an entry the name of the general
  // business.
  if (!isReadyMade(template)) return "My template";
  return businessesOf(template)
    .map((business) => LABEL_BUSINESS_NAMES[business])
    .join(" · ");
}

/** A name without the size before its dash. */
export function shortName({ name }: LabelTemplate): string {
  // Without a dash indexOf gives -1, the slice starts at 0 and the whole name stays.
  return name.slice(name.indexOf("—") + 1).trim();
}

/** Keyboards have no "×". */
const typeable = (text: string) => text.replaceAll("×", "x");

export function matchesLabel(template: LabelTemplate, group: LabelGroup, search: string): boolean {
  const isReady = isReadyMade(template);
  const isInGroup =
    group === "all" || (group === "mine" ? !isReady : isReady && businessesOf(template).includes(group));
  const texts = [template.name, sizeText(template), businessText(template)].map(typeable);
  return isInGroup && matchesRecordSearch(typeable(search), ...texts);
}
