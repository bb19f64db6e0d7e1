/*
 * Answers what the screens ask of this PC: its role, which lies in a file of the data folder, and
 * window, link, clipboard and print requests, which it hands on to the services in the context. A
 * choice of role is checked, then written, and the answer is read back from the file either way,
 * so the screens get what is really stored.
 */
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import type { HostSide } from "../../shared/bridge/channel";
import type { PcRole, ShopPcMethods } from "../../shared/bridge/shopPcMethods";
import { escapeHtml } from "../../shared/escapeHtml";
import { Refusal } from "../../shared/refusal";
import type { HostContext } from "../context";
import { writeDurableFile } from "../database/media/durableFile";
import { withPictures } from "./withPictures";

const ROLES: readonly PcRole[] = ["single", "server", "counter"];

/** How this PC is used, and what its desktop does for the screens. */
export const shopPcMethods: HostSide<ShopPcMethods, HostContext> = {
  setupRole(context, input) {
    const file = join(context.dataFolder, "pc-role");
    if (input.op === "choose") {
      // The type holds only while compiling, so the value itself is checked before it reaches the
      // file.
      if (!ROLES.includes(input.role)) throw new Error("There is no such role.");
      if (context.database.get("pos_setup_complete") === "true") {
        throw new Refusal("The shop is set up already, so this PC keeps its role.");
      }
      writeDurableFile(file, Buffer.from(input.role));
    }
    const stored = existsSync(file) ? readFileSync(file, "utf8") : "";
    // No file, or a text that is no known role, gives an undefined role.
    return { role: ROLES.find((role) => role === stored) };
  },

  setWindowTheme: (context, dark) => context.mainWindow.setTheme(dark),
  openExternal: (context, address) => context.desktop.opener.openLink(address),
  copyText: (context, text) => context.desktop.clipboard.writeText(text),

  openPrintWindow(context, html, title = "") {
    // A browser shows the first title it finds, so this one only helps a document without its own.
    const page = `${html}<title>${escapeHtml(title)}</title>`;
    return context.mainWindow.showDocument(withPictures(page, context.database.media));
  },
};
