/*
 * Lists the settings tabs as plain data: what each is called, who may see it, and how its panel is
 * fetched. Each isFor is a pure question about the signed-in user, mostly built by the small
 * helpers above the list, so it can be asked outside a component. Each load imports its panel on
 * demand, so listing the tabs does not pull in the code of the panels. The order of the array is
 * the order shown, and an id is part of an address, so changing one breaks links that use it.
 */
import {
  Barcode,
  Building2,
  CircleUserRound,
  DatabaseBackup,
  Import,
  Keyboard,
  Landmark,
  Mail,
  MonitorCog,
  Palette,
  Percent,
  Printer,
  ReceiptText,
  ShieldCheck,
  ShoppingCart,
  Tags,
  Trash2,
  Users,
} from "lucide-react";
import type { ComponentType } from "react";
import type { PageName } from "../../shared/people/roles";
import type { Auth } from "../core/auth";
import type { TabEntry } from "../kit";

/** A tab of the settings. Its id names it in the address: `/settings?tab=users`. */
interface SettingsTab extends TabEntry<string> {
  /**
   * Takes the auth as an argument instead of calling a hook, so a caller may use it in a filter or
   * a loop.
   */
  isFor(auth: Auth): boolean;
  /** Its panel, a file of the area that it belongs to. */
  load(): Promise<ComponentType>;
}

/**
 * Fixes the page now and answers for a user later: whoMayOpen("Backup") gives a function that asks
 * that user's canAccessPage("Backup") at each call.
 */
const whoMayOpen =
  (page: PageName) =>
  ({ canAccessPage }: Auth) =>
    canAccessPage(page);

/**
 * For a tab that serves two permissions: one of them is enough. A user with "Receipt Designer" but
 * without "Settings: Invoice" still gets the Invoice tab.
 */
const whoMayOpenEither = (first: PageName, second: PageName) => (auth: Auth) =>
  auth.canAccessPage(first) || auth.canAccessPage(second);

/**
 * Goes by the role and not by page permissions. With nobody signed in, the role is undefined and
 * the answer is false.
 */
const administrators = ({ user }: Auth) => user?.role === "admin";

/** The settings, in the order of their list. */
export const SETTINGS_TABS: readonly SettingsTab[] = [
  {
    id: "account",
    label: "My Account",
    icon: CircleUserRound,
    isFor: whoMayOpen("Settings: My Account"),
    // The modules export their panels by name, so then picks the component out of the module. The
    // path has to stay a literal string for a bundler to find the module.
    load: () => import("../access/account/MyAccountSettings").then((panel) => panel.MyAccountSettings),
  },
  {
    id: "business",
    label: "Business Information",
    icon: Building2,
    isFor: whoMayOpen("Settings: Business Information"),
    load: () => import("./business/BusinessSettings").then((panel) => panel.BusinessSettings),
  },
  {
    id: "appearance",
    label: "Appearance",
    icon: Palette,
    isFor: whoMayOpen("Settings: Appearance"),
    load: () => import("./AppearanceSettings").then((panel) => panel.AppearanceSettings),
  },
  {
    id: "attributes",
    label: "Product Options",
    icon: Tags,
    isFor: whoMayOpen("Settings: Product Options"),
    load: () => import("./attributes/AttributesWithDefaults").then((panel) => panel.AttributesWithDefaults),
  },
  {
    id: "invoice",
    label: "Invoice",
    icon: ReceiptText,
    isFor: whoMayOpenEither("Settings: Invoice", "Receipt Designer"),
    load: () => import("./invoice/InvoiceSettings").then((panel) => panel.InvoiceSettings),
  },
  {
    id: "barcode",
    label: "Barcode",
    icon: Barcode,
    isFor: whoMayOpenEither("Settings: Barcode", "Barcode Designer"),
    load: () => import("./barcode/BarcodeSettings").then((panel) => panel.BarcodeSettings),
  },
  {
    id: "printer",
    label: "Printer",
    icon: Printer,
    isFor: whoMayOpen("Settings: Printer"),
    load: () => import("./printers/PrinterSettings").then((panel) => panel.PrinterSettings),
  },
  {
    id: "tax",
    label: "Tax Settings",
    icon: Percent,
    isFor: whoMayOpen("Settings: Tax"),
    load: () => import("./tax/TaxSettings").then((panel) => panel.TaxSettings),
  },
  {
    id: "fbr",
    label: "FBR Integration",
    icon: Landmark,
    isFor: whoMayOpen("Settings: FBR"),
    load: () => import("./fbr/FbrSettings").then((panel) => panel.FbrSettings),
  },
  {
    id: "pos",
    label: "POS Settings",
    icon: ShoppingCart,
    isFor: whoMayOpen("Settings: POS Settings"),
    load: () => import("./pos/PosSettings").then((panel) => panel.PosSettings),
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
    // This panel, like those of roles and day close reports, belongs to another area, and its tab
    // is granted by the administrator role alone.
    load: () => import("../access/people/UserManagement").then((panel) => panel.UserManagement),
  },
  {
    id: "roles",
    label: "Roles & Permissions",
    icon: ShieldCheck,
    isFor: administrators,
    load: () => import("../access/people/RolesPermissions").then((panel) => panel.RolesPermissions),
  },
  {
    id: "email",
    label: "Day Close Reports",
    icon: Mail,
    isFor: administrators,
    load: () => import("../cash/dailyReport/DayCloseReports").then((panel) => panel.DayCloseReports),
  },
  {
    id: "backup",
    label: "Backup",
    icon: DatabaseBackup,
    isFor: whoMayOpen("Backup"),
    // The export is called BackupTab, not Backup like its file, so the name here must follow the
    // export.
    load: () => import("../backup/screen/Backup").then((panel) => panel.BackupTab),
  },
  {
    id: "dataimport",
    label: "Data Import",
    icon: Import,
    isFor: whoMayOpen("Data Import"),
    // Here too the export, DataImportSettings, differs from the name of its file.
    load: () => import("../import/DataImport").then((panel) => panel.DataImportSettings),
  },
  {
    id: "bulkdelete",
    label: "Bulk Delete",
    icon: Trash2,
    // A shop with several counters removes its products on the server.
    isFor: ({ user, isShared }) => user?.role === "admin" && !isShared,
    // Loading checks no rights of its own; isFor has to be asked before.
    load: () => import("./bulkDelete/BulkDeleteSettings").then((panel) => panel.BulkDeleteSettings),
  },
  {
    id: "system",
    label: "System",
    icon: MonitorCog,
    isFor: whoMayOpen("Settings: Updates & Connection"),
    load: () => import("./SystemSettings").then((panel) => panel.SystemSettings),
  },
];
