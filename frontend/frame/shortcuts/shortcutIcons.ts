/*
 * Picks an icon by lookup: the navigation's own where the page name is known there, fixed ones for
 * exports and the form actions, and a general one for the rest.
 */
import { AppWindow, Download, type LucideIcon, PanelLeft, Save, SquareX } from "lucide-react";
import { NAV_DEF } from "../house/navigation";
import { customShortcutAction, type ShortcutAction } from "./shortcutActions";

const PAGE_ICONS = new Map<string, LucideIcon>(NAV_DEF.map(({ page, icon }) => [page, icon]));

const OWN_ICONS = new Map<string, LucideIcon>([
  ["form.save", Save],
  ["form.close", SquareX],
]);

export function screenIcon(screen: string): LucideIcon {
  // The name of the sidebar group is read from one of its actions, not repeated here.
  return PAGE_ICONS.get(screen) ?? (screen === customShortcutAction("nav:/")?.screen ? PanelLeft : AppWindow);
}

export function actionIcon({ id, destination, page, screen }: ShortcutAction): LucideIcon {
  if (destination) return PAGE_ICONS.get(page ?? "") ?? PanelLeft;
  if (id.startsWith("export:")) return Download;
  return OWN_ICONS.get(id) ?? screenIcon(screen);
}
