/*
 * Turns a label design into the texts that describe it: its size, its short name and whom it
 * suits. Whether it is ready-made and which trades it suits hang on its id alone, so a renamed
 * design keeps both answers.
 */
import type { LabelTemplate } from "../../../shared/records/label";
import { CANVAS_DPI } from "./measures";
import {
  LABEL_BUSINESS_NAMES,
  type LabelBusiness,
  READY_MADE_LABEL_BUSINESSES,
  READY_MADE_LABELS,
} from "./readyMadeLabels";

export const isReadyMade = ({ id }: LabelTemplate): boolean => READY_MADE_LABELS.some((design) => design.id === id);

/** In millimetres, such as "50 × 30 mm". */
export const sizeText = ({ canvasW, canvasH }: LabelTemplate): string =>
  `${canvasW / CANVAS_DPI} × ${canvasH / CANVAS_DPI} mm`;

/** A name without the size before its dash. */
export const shortName = ({ name }: LabelTemplate): string => name.slice(name.indexOf("—") + 1).trim();

export const businessesOf = ({ id }: LabelTemplate): readonly LabelBusiness[] =>
  READY_MADE_LABEL_BUSINESSES[id] ?? ["general"];

/** Whom a design suits. */
export function businessText(design: LabelTemplate): string {
  // Asked first, because an id without listed trades would otherwise read as general.
  if (!isReadyMade(design)) return "My template";
  return businessesOf(design)
    .map((business) => LABEL_BUSINESS_NAMES[business])
    .join(" · ");
}
