import type { LabelTemplate } from "../../../shared/records/label";
import { BARCODE_TEMPLATES_KEY, getBusinessTypeId, getSetting, readList } from "../../core/settings";
import { READY_MADE_LABELS } from "./readyMadeLabels";

/** The shop's own designs, in the order in which they were saved. */
export const loadSavedTemplates = (): readonly LabelTemplate[] => readList(BARCODE_TEMPLATES_KEY);

export const getAllTemplates = (): readonly LabelTemplate[] => [...READY_MADE_LABELS, ...loadSavedTemplates()];

/** Wide enough for the codes that the shop itself makes for sizes and colours. */
const FOR_SIZES = "d-hang-tag";
const STARTING_DESIGNS = new Map([
  ["garments", FOR_SIZES],
  ["footwear", FOR_SIZES],
]);

/** The design that labels are printed with: the chosen one, or while there is none the one that suits the trade. */
export function getDefaultTemplate(): LabelTemplate {
  const find = (id: string) => getAllTemplates().find((design) => design.id === id);
  const starting = STARTING_DESIGNS.get(getBusinessTypeId() ?? "") ?? "d-barcode-only";
  return (find(getSetting("bc_default_template_id")) ?? find(starting)) as LabelTemplate;
}
