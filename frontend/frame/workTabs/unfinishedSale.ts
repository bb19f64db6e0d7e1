/*
 * Reports an unfinished sale for the /pos tab alone, from its drafts.
 */
import { isSaleUnfinished } from "../../core/posDrafts";
import type { WorkTab } from "./WorkTabSurface";

export const hasUnfinishedSale = ({ path, drafts }: WorkTab): boolean => path === "/pos" && isSaleUnfinished(drafts);
