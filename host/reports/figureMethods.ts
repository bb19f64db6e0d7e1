import type { HostSide } from "../../shared/bridge/channel";
import type { FigureMethods } from "../../shared/bridge/figureMethods";
import { requireFeature, requirePage } from "../access/rights";
import type { HostContext } from "../context";
import { askFigures, askFilePiece } from "./figureThread";

/** What the shop has sold, earned and has in stock. */
export const figureMethods: HostSide<FigureMethods, HostContext> = {
  async figures(context, name, asked) {
    requirePage(context, name === "dashboard" ? "Dashboard" : "Reports");
    return askFigures(context, name, asked);
  },

  async reportFile(context, asked) {
    requireFeature(context, "Reports", "export");
    return askFilePiece(context, asked);
  },
};
