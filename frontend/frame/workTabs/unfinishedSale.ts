import type { DraftStore } from "../../core/posDrafts";
import type { WorkTab } from "./WorkTabSurface";

/** The sale screen keeps the lines of the sale under this name. */
const CART = "cart";

export const hasSaleLines = (drafts: DraftStore): boolean => drafts.read<readonly unknown[]>(CART, []).length > 0;

export const hasUnfinishedSale = ({ path, drafts }: WorkTab): boolean => path === "/pos" && hasSaleLines(drafts);
