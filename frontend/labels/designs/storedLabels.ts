import type { LabelTemplate } from "../../../shared/records/label";
import { BARCODE_TEMPLATES_KEY, readList, text } from "../../core/settings";
import { READY_MADE_LABELS } from "./readyMadeLabels";

/** The shop's own designs, in the order in which they were saved. */
const loadSavedTemplates = (): readonly LabelTemplate[] => readList(BARCODE_TEMPLATES_KEY);

export const getAllTemplates = (): readonly LabelTemplate[] => [...READY_MADE_LABELS, ...loadSavedTemplates()];

/** Prints whatever the shop has not chosen a design for. */
const FALLBACK_TEMPLATE = (READY_MADE_LABELS.find(({ id }) => id === "d-barcode-only") ??
  READY_MADE_LABELS[0]) as LabelTemplate;

/** The design that labels are printed with. */
export function getDefaultTemplate(): LabelTemplate {
  const chosen = text("bc_default_template_id");
  return getAllTemplates().find(({ id }) => id === chosen) ?? FALLBACK_TEMPLATE;
}
