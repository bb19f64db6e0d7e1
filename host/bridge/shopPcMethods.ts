import type { HostSide } from "../../shared/bridge/channel";
import type { ShopPcMethods } from "../../shared/bridge/shopPcMethods";
import { escapeHtml } from "../../shared/escapeHtml";
import { Refusal } from "../../shared/refusal";
import type { HostContext } from "../context";
import { leaveShop } from "../counter/leaveShop";
import { keepPcRole, pcRole, ROLES } from "../desktop/pcRole";
import { withPictures } from "../desktop/withPictures";

/** How this PC is used, and what its desktop does for the screens. */
export const shopPcMethods: HostSide<ShopPcMethods, HostContext> = {
  async setupRole(context, input) {
    if (input.op === "choose") {
      if (!ROLES.includes(input.role)) throw new Error("There is no such role.");
      if (context.database.get("pos_setup_complete") === "true") {
        throw new Refusal("The shop is set up already, so this PC keeps its role.");
      }
      // A PC that was a counter takes nothing of that shop into the next one.
      if (input.role !== "counter") await leaveShop(context);
      keepPcRole(context, input.role);
    }
    return { role: pcRole(context) };
  },

  setWindowTheme: (context, dark) => context.mainWindow.setTheme(dark),

  openPrintWindow(context, html, title = "") {
    // A browser shows the first title it finds, so this one only helps a document without its own.
    const page = `${html}<title>${escapeHtml(title)}</title>`;
    return context.mainWindow.showDocument(withPictures(page, context.database.media));
  },
};
