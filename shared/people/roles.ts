import { roundQty } from "../money/quantities";
import type { Role, SessionUser } from "../records/account";
import type { CartLine, SaleOrder } from "../records/sale";

/** A map of granted names. Only the value true grants. */
export type Grants<Name extends string = string> = Record<Name, boolean>;

/** What a role may do: pages and settings tabs, actions of the sale screen, actions of the other screens. */
export interface RoleAccess {
  pages: Grants;
  pos: Grants<PosRight>;
  features: Grants;
}

/** The roles whose rights the administrator edits. */
export type EditableRole = Exclude<Role, "admin">;

const EDITABLE_ROLES: readonly EditableRole[] = ["manager", "cashier", "custom"];

/** The pages of the sidebar, in its order. */
export const SIDEBAR_PAGES = [
  "Dashboard",
  "POS Sales",
  "Orders",
  "Customers",
  "Products",
  "Inventory",
  "Stock Movement",
  "Stock Audit",
  "Print Labels",
  "Purchases",
  "Suppliers",
  "Cash Book",
  "Shop Expenses",
  "Day Close",
  "Sales History",
  "Reports",
  "Employees",
  "Activity Log",
] as const;

/** Something to switch on or off in the role editor. */
interface Labelled {
  name: string;
  label: string;
  description: string;
}

/** The settings tabs, and the pages that also show as a tab there, as the role editor names them. */
export const SETTINGS_PAGES = [
  { name: "Settings: My Account", label: "My Account", description: "Own account and password" },
  {
    name: "Settings: Business Information",
    label: "Business Information",
    description: "Shop name, logo, phone and address",
  },
  { name: "Settings: Appearance", label: "Appearance", description: "Theme and text size" },
  {
    name: "Settings: Product Options",
    label: "Product Options",
    description: "Categories, units, brands, sizes and colors",
  },
  { name: "Settings: Invoice", label: "Invoice", description: "Invoice numbering and default receipt design" },
  { name: "Receipt Designer", label: "Receipt Designer", description: "Design receipts (also shows the Invoice tab)" },
  { name: "Settings: Barcode", label: "Barcode", description: "Default label and weighing scale settings" },
  { name: "Barcode Designer", label: "Barcode Designer", description: "Design labels (also shows the Barcode tab)" },
  { name: "Settings: Printer", label: "Printer", description: "Receipt and label printers, cash drawer" },
  { name: "Settings: Tax", label: "Tax Settings", description: "Sales tax and rate" },
  { name: "Settings: FBR", label: "FBR Integration", description: "FBR invoice connection" },
  {
    name: "Settings: POS Settings",
    label: "POS Settings",
    description: "Discounts, customers, credit sales and godown",
  },
  { name: "Settings: Shortcut Keys", label: "Shortcut Keys", description: "Keyboard shortcuts" },
  { name: "Backup", label: "Backup", description: "Backup tab" },
  { name: "Data Import", label: "Data Import", description: "Data Import tab" },
  {
    name: "Settings: Updates & Connection",
    label: "Updates & Connection",
    description: "App updates and shop connection",
  },
] as const satisfies readonly Labelled[];

/** A page that a role may open: of the sidebar, or a tab of the settings. */
export type PageName = (typeof SIDEBAR_PAGES)[number] | (typeof SETTINGS_PAGES)[number]["name"] | "Settings";

export const ALL_SIDEBAR_ITEMS: readonly PageName[] = [...SIDEBAR_PAGES, ...SETTINGS_PAGES.map((page) => page.name)];

/** The actions of the sale screen, in the role editor's order. */
export const PERMISSION_LABELS = [
  { name: "canEditCart", label: "Add items / change quantities", description: "Build and edit the sale cart" },
  { name: "canCompleteSale", label: "Complete Sale", description: "Save a sale and collect payment" },
  { name: "canCreditSale", label: "Sell on credit", description: "Put unpaid bills on a selected customer account" },
  {
    name: "canWholesale",
    label: "Use wholesale rates",
    description: "Switch this sale to the product wholesale prices",
  },
  {
    name: "canReceivePayment",
    label: "Receive customer payments",
    description: "Multi-counter shops: take customer account payments at this counter",
  },
  { name: "canHoldOrder", label: "Hold Order", description: "Pause current sale and start a new one" },
  { name: "canPrintReceipt", label: "Print Receipt", description: "Print or reprint receipt after sale" },
  { name: "canClearCart", label: "Clear Cart", description: "Remove all items from cart at once" },
  { name: "canDeleteCartItem", label: "Delete Cart Item", description: "Remove a single item from cart" },
  { name: "canSplitPayment", label: "Split Payment", description: "Accept payment across multiple methods" },
  {
    name: "canApplyOrderDiscount",
    label: "Apply Bill Discount",
    description: "Apply discount to the entire order total",
  },
  {
    name: "canApplyTradeDiscount",
    label: "Apply Trade Offer (Item Discount)",
    description: "Apply PKR or percentage trade discounts when Trade Offer is enabled in POS Settings",
  },
  {
    name: "canCancelOrders",
    label: "Cancel current-day orders",
    description: "Cancel selected unreturned active business-day bills (needs Process Return and Orders access)",
  },
  { name: "canProcessReturn", label: "Process Return", description: "Refund or exchange a completed order" },
  {
    name: "canReturnWithoutReceipt",
    label: "Return without receipt",
    description: "Return scanned items when the customer has no bill (needs Process Return)",
  },
  { name: "canViewOrderHistory", label: "View Order History", description: "Browse past completed orders" },
  { name: "canToggleTax", label: "Toggle Tax", description: "Enable or disable tax on an order" },
] as const satisfies readonly Labelled[];

/** What somebody may do on the sale screen. */
export type PosRight = (typeof PERMISSION_LABELS)[number]["name"];

/** An edit may change any line of a saved bill, take goods back and settle the difference. */
export const BILL_EDIT_RIGHTS = [
  "canEditCart",
  "canCompleteSale",
  "canDeleteCartItem",
  "canProcessReturn",
] as const satisfies readonly PosRight[];

/**
 * What the last edit of a bill needs, which had these lines before: goods that are added to an account are sold on credit,
 * and those that are added to a dealer's bill at wholesale rates.
 */
export function billEditRights(
  before: readonly CartLine[],
  { items, billEdits = [] }: Pick<SaleOrder, "items" | "billEdits">,
): readonly PosRight[] {
  const addsToAccount = (billEdits.at(-1)?.accountDelta ?? 0) > 0;
  const addsAtWholesale = items.some(
    ({ productId }) => wholesaleQuantity(items, productId) > wholesaleQuantity(before, productId),
  );
  return [
    ...BILL_EDIT_RIGHTS,
    ...(addsToAccount ? (["canCreditSale"] as const) : []),
    ...(addsAtWholesale ? (["canWholesale"] as const) : []),
  ];
}

/** An edit can split a line in two: what they come to counts. */
const wholesaleQuantity = (lines: readonly CartLine[], article: CartLine["productId"]): number =>
  roundQty(lines.reduce((sum, line) => (line.wholesale && line.productId === article ? sum + line.quantity : sum), 0));

/** The actions of the other screens, in the role editor's order. */
export const FEATURE_GROUPS = [
  {
    page: "Orders",
    actions: [
      { action: "edit", description: "Edit open-day cash / credit bills" },
      { action: "return", description: "Process full / partial returns" },
      { action: "print", description: "Print sale / return receipts" },
    ],
  },
  {
    page: "Sales History",
    actions: [
      { action: "print", description: "Print sales invoices" },
      { action: "export", description: "Export sales history" },
    ],
  },
  {
    page: "Products",
    actions: [
      { action: "export", description: "Export products" },
      { action: "create", description: "Add / duplicate products and variants" },
      { action: "edit", description: "Edit products and variants" },
      { action: "delete", description: "Delete products and variants" },
    ],
  },
  {
    page: "Inventory",
    actions: [
      { action: "print", description: "Print stock labels" },
      { action: "export", description: "Export inventory" },
      { action: "edit", description: "Adjust stock quantities" },
    ],
  },
  {
    page: "Stock Audit",
    actions: [
      { action: "print", description: "Print audit report" },
      { action: "create", description: "Start stock audits" },
      { action: "edit", description: "Update / complete stock audits" },
      { action: "delete", description: "Delete audits" },
    ],
  },
  {
    page: "Purchases",
    actions: [
      { action: "print", description: "Print purchases" },
      { action: "create", description: "Record purchases and stock receipts" },
      { action: "edit", description: "Edit purchases" },
      { action: "delete", description: "Delete purchases" },
    ],
  },
  {
    page: "Suppliers",
    actions: [
      { action: "account", description: "Record supplier payments / ledger entries" },
      { action: "print", description: "Print supplier ledger" },
      { action: "export", description: "Export supplier ledger" },
      { action: "create", description: "Add suppliers" },
      { action: "edit", description: "Edit suppliers" },
      { action: "delete", description: "Delete suppliers" },
    ],
  },
  {
    page: "Customers",
    actions: [
      { action: "account", description: "Receive account payments / ledger entries" },
      { action: "print", description: "Print customer ledger" },
      { action: "export", description: "Export customer ledger" },
      { action: "create", description: "Add customers" },
      { action: "edit", description: "Edit customers" },
      { action: "delete", description: "Delete customers" },
    ],
  },
  {
    page: "Cash Book",
    actions: [
      { action: "export", description: "Export cash entries" },
      { action: "create", description: "Record receipts / payments" },
      { action: "edit", description: "Edit cash entries" },
      { action: "delete", description: "Delete cash entries" },
    ],
  },
  {
    page: "Shop Expenses",
    actions: [
      { action: "create", description: "Add expenses" },
      { action: "edit", description: "Edit expenses" },
      { action: "delete", description: "Delete expenses" },
    ],
  },
  {
    page: "Employees",
    actions: [
      { action: "payroll", description: "Manage salary and advances" },
      { action: "attendance", description: "Manage attendance" },
      { action: "print", description: "Print employee ledger and salary slips" },
      { action: "create", description: "Add employees" },
      { action: "edit", description: "Edit employee records" },
      { action: "delete", description: "Delete employee records" },
    ],
  },
  {
    page: "Day Close",
    actions: [
      { action: "create", description: "Close the day" },
      { action: "edit", description: "Set opening cash" },
      { action: "print", description: "Print daily summary" },
    ],
  },
  {
    page: "Settings",
    actions: [{ action: "edit", description: "Save changes in the allowed Settings tabs" }],
  },
  {
    page: "Barcode Designer",
    actions: [
      { action: "create", description: "Create / duplicate label designs" },
      { action: "delete", description: "Delete label designs" },
      { action: "edit", description: "Save label designs" },
      { action: "print", description: "Print labels" },
    ],
  },
  {
    page: "Receipt Designer",
    actions: [
      { action: "create", description: "Create / duplicate receipt designs" },
      { action: "delete", description: "Delete receipt designs" },
      { action: "edit", description: "Save receipt designs" },
      { action: "print", description: "Print receipts" },
    ],
  },
  {
    page: "Print Labels",
    actions: [{ action: "print", description: "Print product labels" }],
  },
  {
    page: "Stock Movement",
    actions: [
      { action: "print", description: "Print stock movements" },
      { action: "export", description: "Export stock movements" },
    ],
  },
  {
    page: "Activity Log",
    actions: [{ action: "export", description: "Export activity history" }],
  },
  {
    page: "Reports",
    actions: [{ action: "export", description: "Export reports" }],
  },
  {
    page: "Backup",
    actions: [
      { action: "create", description: "Create / export backups" },
      { action: "edit", description: "Change folder, schedule, encryption and retention" },
      { action: "delete", description: "Delete backup history" },
    ],
  },
  {
    page: "Data Import",
    actions: [{ action: "create", description: "Import data and create safety backups" }],
  },
] as const satisfies readonly {
  page: PageName;
  actions: readonly { action: string; description: string }[];
}[];

type FeatureGroup = (typeof FEATURE_GROUPS)[number];

/** A page on which a role's actions are switched one by one. */
export type FeaturePage = FeatureGroup["page"];

/** What can be done on a page. */
export type FeatureAction<Page extends FeaturePage = FeaturePage> = Extract<
  FeatureGroup,
  { page: Page }
>["actions"][number]["action"];

/** The pages on which an action can be done. */
export type PageWith<Action extends FeatureAction> = {
  [Page in FeaturePage]: Action extends FeatureAction<Page> ? Page : never;
}[FeaturePage];

const DESIGNERS = ["Receipt Designer", "Barcode Designer"] as const;
const DEFAULT_PAGE_NAMES: readonly PageName[] = [...SIDEBAR_PAGES, ...DESIGNERS, "Backup", "Data Import"];

/** Pages of a role that nobody has edited yet. */
const DEFAULT_SIDEBAR: Record<EditableRole, Grants> = {
  cashier: grants(DEFAULT_PAGE_NAMES, ["Dashboard", "POS Sales", "Orders", "Sales History", "Customers"]),
  manager: grants(DEFAULT_PAGE_NAMES, [...SIDEBAR_PAGES, ...DESIGNERS]),
  custom: grants(DEFAULT_PAGE_NAMES, ["Dashboard", "POS Sales", "Orders", "Sales History"]),
};

const POS_PERMISSIONS = PERMISSION_LABELS.map((permission) => permission.name);

/** Sale-screen actions of a role that nobody has edited yet. */
const DEFAULT_POS: Record<EditableRole, Grants<PosRight>> = {
  cashier: grants(POS_PERMISSIONS, [
    "canEditCart",
    "canCompleteSale",
    "canCreditSale",
    "canWholesale",
    "canHoldOrder",
    "canPrintReceipt",
    "canClearCart",
    "canDeleteCartItem",
    "canSplitPayment",
    "canViewOrderHistory",
  ]),
  manager: grants(POS_PERMISSIONS, [
    "canEditCart",
    "canCompleteSale",
    "canCreditSale",
    "canWholesale",
    "canHoldOrder",
    "canPrintReceipt",
    "canClearCart",
    "canDeleteCartItem",
    "canSplitPayment",
    "canApplyOrderDiscount",
    "canProcessReturn",
    "canReturnWithoutReceipt",
    "canViewOrderHistory",
    "canToggleTax",
  ]),
  custom: grants(POS_PERMISSIONS, [
    "canEditCart",
    "canCompleteSale",
    "canCreditSale",
    "canWholesale",
    "canHoldOrder",
    "canPrintReceipt",
    "canClearCart",
    "canDeleteCartItem",
  ]),
};

/** The name of a screen's action in the feature map: `Products:edit`. */
export function featureKey(page: string, action: string): string {
  return `${page}:${action}`;
}

const FEATURE_KEYS = FEATURE_GROUPS.flatMap(({ page, actions }) =>
  actions.map(({ action }) => featureKey(page, action)),
);

export const FEATURE_DEFAULTS: Grants = grants(FEATURE_KEYS, FEATURE_KEYS);

export function isEditableRole(role: unknown): role is EditableRole {
  return EDITABLE_ROLES.includes(role as EditableRole);
}

export function isSettingsTab(name: string): boolean {
  return name.startsWith("Settings: ");
}

const SETTINGS_TABS = ALL_SIDEBAR_ITEMS.filter(isSettingsTab);

/** Completes a page map for the settings tabs; "Settings" is on when any of them is. */
function expandSettingsAccess(pages: Grants): Grants {
  const tabs = Object.fromEntries(SETTINGS_TABS.map((tab) => [tab, pages[tab] ?? pages.Settings === true]));
  return { ...pages, ...tabs, Settings: Object.values(tabs).includes(true) };
}

/** Whether the settings page has anything to show to somebody with these pages. */
export function canOpenSettings(check: (page: PageName) => boolean): boolean {
  return SETTINGS_PAGES.some((page) => check(page.name));
}

/** Where a role's rights are stored. */
export type RoleKey = `pos_${EditableRole}_${"sidebar" | "perms" | "features"}`;

/** Where the three maps of a role are stored. */
export function roleKeys(role: EditableRole) {
  return { pages: `pos_${role}_sidebar`, pos: `pos_${role}_perms`, features: `pos_${role}_features` } as const;
}

/** The three maps of a role that nobody has edited yet. */
export function defaultAccess(role: EditableRole): RoleAccess {
  return { pages: DEFAULT_SIDEBAR[role], pos: DEFAULT_POS[role], features: FEATURE_DEFAULTS };
}

/** What cashiers open in a shop with several counters that has changed nothing: nobody else could close the day there. */
export const COUNTER_PAGES: Grants = { ...DEFAULT_SIDEBAR.cashier, "Day Close": true };

/** A stored map laid over its default; a text that is no map counts as not stored. */
function storedGrants<Name extends string>(text: string | null, defaults: Grants<Name>): Grants<Name> {
  if (!text) return defaults;
  try {
    const stored: unknown = JSON.parse(text);
    if (typeof stored !== "object" || stored === null || Array.isArray(stored)) return defaults;
    return { ...defaults, ...stored };
  } catch {
    return defaults;
  }
}

const ADMIN_ACCESS: RoleAccess = {
  pages: grants([...ALL_SIDEBAR_ITEMS, "Settings"], [...ALL_SIDEBAR_ITEMS, "Settings"]),
  pos: grants(POS_PERMISSIONS, POS_PERMISSIONS),
  features: FEATURE_DEFAULTS,
};

const NO_ACCESS: RoleAccess = { pages: {}, pos: grants(POS_PERMISSIONS, []), features: {} };

/** What a role may do, given the texts stored under its keys. Nobody's role, and any unknown one, may do nothing. */
export function roleAccess(role: string | null | undefined, stored: (key: RoleKey) => string | null): RoleAccess {
  if (role === "admin") return ADMIN_ACCESS;
  if (!isEditableRole(role)) return NO_ACCESS;
  const keys = roleKeys(role);
  const defaults = defaultAccess(role);
  return {
    pages: expandSettingsAccess(storedGrants(stored(keys.pages), defaults.pages)),
    pos: storedGrants(stored(keys.pos), defaults.pos),
    features: storedGrants(stored(keys.features), defaults.features),
  };
}

export function allowsPage(access: RoleAccess, page: PageName): boolean {
  return access.pages[page] === true;
}

/** With several counters the catalogue belongs to the shop server, and there to the administrator. */
export const isOwnersAlone = (page: string, action: string): boolean =>
  page === "Products" && ["create", "edit", "delete"].includes(action);

/** Whether somebody may take an action on a screen that is not the sale screen. */
export function allowsFeature<Page extends FeaturePage>(
  access: RoleAccess,
  user: Pick<SessionUser, "role" | "multiCounter"> | null,
  page: Page,
  action: FeatureAction<Page>,
): boolean {
  const isAdmin = user?.role === "admin";
  if (user?.multiCounter && !isAdmin && isOwnersAlone(page, action)) return false;
  if (!allowsPage(access, page)) return false;
  return isAdmin || access.features[featureKey(page, action)] === true;
}

function grants<Name extends string>(names: readonly Name[], granted: readonly NoInfer<Name>[]): Grants<Name> {
  return Object.fromEntries(names.map((name) => [name, granted.includes(name)])) as Grants<Name>;
}
