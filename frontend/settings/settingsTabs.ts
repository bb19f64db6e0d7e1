import { CircleUserRound, Keyboard, type LucideIcon, MonitorCog, Palette, ShieldCheck, Users } from "lucide-react";
import type { ComponentType } from "react";
import { MyAccountSettings } from "../access/MyAccountSettings";
import { RolesPermissions } from "../access/RolesPermissions";
import { UserManagement } from "../access/UserManagement";
import type { Auth } from "../core/auth";
import { ShortcutSettings } from "../frame/shortcuts/ShortcutSettings";
import { AppearanceSettings } from "./AppearanceSettings";
import { AppUpdate } from "./AppUpdate";

interface SettingsTab {
  /** Names the tab in the address: `/settings?tab=users`. */
  id: string;
  label: string;
  icon: LucideIcon;
  isFor(auth: Auth): boolean;
  Panel: ComponentType;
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
    Panel: MyAccountSettings,
  },
  {
    id: "appearance",
    label: "Appearance",
    icon: Palette,
    isFor: whoMayOpen("Settings: Appearance"),
    Panel: AppearanceSettings,
  },
  {
    id: "shortcuts",
    label: "Shortcut Keys",
    icon: Keyboard,
    isFor: whoMayOpen("Settings: Shortcut Keys"),
    Panel: ShortcutSettings,
  },
  { id: "users", label: "User Management", icon: Users, isFor: administrators, Panel: UserManagement },
  { id: "roles", label: "Roles & Permissions", icon: ShieldCheck, isFor: administrators, Panel: RolesPermissions },
  {
    id: "system",
    label: "System",
    icon: MonitorCog,
    isFor: whoMayOpen("Settings: Updates & Connection"),
    Panel: AppUpdate,
  },
];
