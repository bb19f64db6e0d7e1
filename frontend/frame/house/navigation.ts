import {
  Activity,
  ArrowLeftRight,
  BookOpen,
  CalendarCheck,
  ChartColumn,
  ClipboardCheck,
  History,
  LayoutDashboard,
  ListOrdered,
  type LucideIcon,
  Package,
  PackagePlus,
  Receipt,
  Settings,
  ShoppingCart,
  Tags,
  Truck,
  UserCheck,
  Users,
  Warehouse,
} from "lucide-react";
import { canOpenSettings, type PageName } from "../../../shared/people/roles";

/** Where somebody is sent who is not signed in. */
export const LOGIN_PATH = "/login";

export interface NavItem {
  path: string;
  /** The text of the entry, and the name under which a role's right to the page is stored. */
  page: PageName;
  icon: LucideIcon;
}

/** The sidebar, in its order. */
export const NAV_DEF: readonly NavItem[] = [
  { path: "/", page: "Dashboard", icon: LayoutDashboard },
  { path: "/pos", page: "POS Sales", icon: ShoppingCart },
  { path: "/pos/orders", page: "Orders", icon: ListOrdered },
  { path: "/customers", page: "Customers", icon: Users },
  { path: "/products", page: "Products", icon: Package },
  { path: "/inventory", page: "Inventory", icon: Warehouse },
  { path: "/stock-movement", page: "Stock Movement", icon: ArrowLeftRight },
  { path: "/inventory/stock-audit", page: "Stock Audit", icon: ClipboardCheck },
  { path: "/inventory/print-labels", page: "Print Labels", icon: Tags },
  { path: "/purchases", page: "Purchases", icon: PackagePlus },
  { path: "/suppliers", page: "Suppliers", icon: Truck },
  { path: "/cash-book", page: "Cash Book", icon: BookOpen },
  { path: "/expenses", page: "Shop Expenses", icon: Receipt },
  { path: "/day-close", page: "Day Close", icon: CalendarCheck },
  { path: "/sales-history", page: "Sales History", icon: History },
  { path: "/reports", page: "Reports", icon: ChartColumn },
  { path: "/employees", page: "Employees", icon: UserCheck },
  { path: "/activity-log", page: "Activity Log", icon: Activity },
  { path: "/settings", page: "Settings", icon: Settings },
];

/** Pages outside the sidebar. */
const UTILITY_PATH_PAGES: readonly Omit<NavItem, "icon">[] = [
  { path: "/barcode-designer", page: "Barcode Designer" },
  { path: "/receipt-designer", page: "Receipt Designer" },
  { path: "/backup", page: "Backup" },
  { path: "/data-import", page: "Data Import" },
  { path: "/recent-sales", page: "POS Sales" },
];

/** The longest first, so that the closest page decides. */
const ROUTE_PAGES = [...NAV_DEF, ...UTILITY_PATH_PAGES].sort((a, b) => b.path.length - a.path.length);

/** Addresses of older links, and where their pages are now. */
const MOVED_PATHS = new Map([
  ["/inventory/add-stock", "/purchases/new"],
  ["/inventory/stock-history", "/stock-movement"],
]);

/** Where a page is now, or nothing for one that has not moved. */
export const movedTo = (path: string): string | undefined => MOVED_PATHS.get(path);

type CanAccess = (page: PageName) => boolean;

function allows(canAccess: CanAccess, page: PageName): boolean {
  return page === "Settings" ? canOpenSettings(canAccess) : canAccess(page);
}

/** The sidebar entries of a role. */
export function navItemsFor(canAccess: CanAccess): NavItem[] {
  return NAV_DEF.filter(({ page }) => {
    // The inventory screen leads there.
    if (page === "Stock Movement" && allows(canAccess, "Inventory")) return false;
    return allows(canAccess, page);
  });
}

/** Whether a role may open an address, whatever it asks of the page behind its "?". */
export function mayOpen(canAccess: CanAccess, address: string): boolean {
  const [path = ""] = address.split("?");
  const guard = ROUTE_PAGES.find((route) => path === route.path || (route.path !== "/" && isWithin(path, route.path)));
  return guard !== undefined && allows(canAccess, guard.page);
}

const isWithin = (path: string, page: string) => path.startsWith(`${page}/`);

/** The path of the sidebar entry that an address belongs to. */
export function activeNavPath(path: string): string | undefined {
  if (path === "/") return path;
  return NAV_DEF.map((item) => item.path)
    .filter((entry) => entry !== "/" && (path === entry || isWithin(path, entry)))
    .sort((a, b) => b.length - a.length)[0];
}
