/*
 * Lets the renderer-facing questions about figures through to the figure thread, once the rights
 * of whoever is signed in suffice and staged records are written.
 */
import type { HostSide } from "../../shared/bridge/channel";
import type { FigureMethods, FigureName } from "../../shared/bridge/figureMethods";
import type { PageName } from "../../shared/people/roles";
import { requireFeature, requirePage } from "../access/rights";
import type { HostContext } from "../context";
import { writeStaged } from "../database/writeStaged";
import { askFigures, askFilePiece } from "./figureThread";

/** Figures that stand on other pages than the reports. */
const PAGES: Partial<Record<FigureName, PageName>> = {
  dashboard: "Dashboard",
  soldArticles: "Suppliers",
  stockMovement: "Stock Movement",
};

/** What the shop has sold, earned and has in stock. */
export const figureMethods: HostSide<FigureMethods, HostContext> = {
  // A name without an entry in `PAGES` needs the right to the reports.
  async figures(context, name, asked) {
    if (name === "stockMovementFile") requireFeature(context, "Stock Movement", "export");
    else requirePage(context, PAGES[name] ?? "Reports");
    // Comes after the check of rights, so a refused question writes nothing, and before the
    // question, because figures are read from the database file by another connection.
    await writeStaged(context);
    return askFigures(context, name, asked);
  },

  async reportFile(context, asked) {
    // Asked again for each piece of a file, not only for its first.
    requireFeature(context, "Reports", "export");
    await writeStaged(context);
    return askFilePiece(context, asked);
  },
};
