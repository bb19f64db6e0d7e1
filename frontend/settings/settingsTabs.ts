import { CircleUserRound, Keyboard, MonitorCog, Palette, ShieldCheck, Users } from "lucide-react";
import type { ComponentType } from "react";
import type { Auth } from "../core/auth";
import type { TabEntry } from "../frame/kit";

/** A tab of the settings. Its id names it in the address: `/settings?tab=users`. */
interface SettingsTab extends TabEntry<string> {
  isFor(auth: Auth): boolean;
  /** Its panel, a file of the area that it belongs to. */
  load(): Promise<ComponentType>;
}

const whoMayOpen =
  (page: string) =>
  ({ canAccessPage }: Auth) =>
    canAccessPage(page);

const administrators = ({ user }: Auth) => user?.role === "admin";

/** The settings, in the order of their list. */
export const SETTINGS_TABS: readonly SettingsTab[] = [
  {
    id: "account",
    label: "My Account",
    icon: CircleUserRound,
    isFor: whoMayOpen("Settings: My Account"),
    load: () => import("../access/MyAccountSettings").then((panel) => panel.MyAccountSettings),
  },
  {
    id: "appearance",
    label: "Appearance",
    icon: Palette,
    isFor: whoMayOpen("Settings: Appearance"),
    load: () => import("./AppearanceSettings").then((panel) => panel.AppearanceSettings),
  },
  {
    id: "shortcuts",
    label: "Shortcut Keys",
    icon: Keyboard,
    isFor: whoMayOpen("Settings: Shortcut Keys"),
    load: () => import("../frame/shortcuts/ShortcutSettings").then((panel) => panel.ShortcutSettings),
  },
  {
    id: "users",
    label: "User Management",
    icon: Users,
    isFor: administrators,
    load: () => import("../access/UserManagement").then((panel) => panel.UserManagement),
  },
  {
    id: "roles",
    label: "Roles & Permissions",
    icon: ShieldCheck,
    isFor: administrators,
    load: () => import("../access/RolesPermissions").then((panel) => panel.RolesPermissions),
  },
  {
    id: "system",
    label: "System",
    icon: MonitorCog,
    isFor: whoMayOpen("Settings: Updates & Connection"),
    load: () => import("./AppUpdate").then((panel) => panel.AppUpdate),
  },
];
