import type { FeatureAction, FeaturePage, PageName, PosRight } from "../../../shared/people/roles";
import type { Auth } from "../../core/auth";
import { NAV_DEF } from "../house/navigation";

export interface ShortcutAction {
  id: string;
  /** Under which the settings list it. */
  screen: string;
  label: string;
  /** The page that the role must be allowed to open. */
  page?: PageName;
  /** What the role must be allowed to do there. */
  feature?: FeatureAction;
  posPermission?: PosRight;
  /** The address that it opens. */
  destination?: string;
  /** Where it works; with `prefix` also on the pages below. */
  route?: string;
  prefix?: boolean;
  /** The control that it presses, when that isn't the one marked with the action's id. */
  selector?: string;
  /** Puts the cursor into the control in place of a press. */
  focus?: boolean;
  /** Works on the open popup, and while somebody types. */
  popup?: boolean;
}

/** The inventory screen leads there. */
const NOT_OPENED = "/stock-movement";

const openPages: ShortcutAction[] = NAV_DEF.filter(({ path }) => path !== NOT_OPENED).map(({ path, page }) => ({
  id: `nav:${path}`,
  screen: "Sidebar navigation",
  label: `Open ${page}`,
  page,
  destination: path,
}));

type OnScreen = Omit<ShortcutAction, "screen" | "page" | "route">;

const onScreen = (page: PageName, route: string, actions: OnScreen[]): ShortcutAction[] =>
  actions.map((action) => ({ ...action, screen: page, page, route }));

/** The sale screen runs these itself. */
const saleActions: ShortcutAction[] = onScreen("POS Sales", "/pos", [
  { id: "pos.browseProducts", label: "Browse products" },
  { id: "pos.cartView", label: "Back to cart" },
  { id: "pos.findCart", label: "Find in cart" },
  { id: "pos.hold", label: "Hold current order", posPermission: "canHoldOrder" },
  { id: "pos.heldPanel", label: "Open held orders", posPermission: "canHoldOrder" },
  { id: "pos.discount", label: "Order discount", posPermission: "canApplyOrderDiscount" },
  { id: "pos.toggleTax", label: "Toggle tax", posPermission: "canToggleTax" },
  { id: "pos.split", label: "Split payment", posPermission: "canSplitPayment" },
  { id: "pos.clearCart", label: "Clear cart", posPermission: "canClearCart" },
  { id: "pos.return", label: "Process return", posPermission: "canProcessReturn" },
  { id: "pos.orderHistory", label: "Order history", posPermission: "canViewOrderHistory" },
  { id: "pos.checkout", label: "Complete sale", posPermission: "canCompleteSale" },
]);

const controls: ShortcutAction[] = [
  ...onScreen("POS Sales", "/pos", [
    { id: "pos.preview", label: "Draft receipt preview", posPermission: "canPrintReceipt" },
  ]),
  ...onScreen("Customers", "/customers", [
    { id: "customers.add", label: "Add customer", feature: "create" },
    { id: "customers.collection", label: "Open Collection tab" },
    { id: "customers.list", label: "Open Customers tab" },
    {
      id: "customers.payment",
      label: "Receive payment (open customer ledger)",
      feature: "account",
      prefix: true,
    },
    {
      id: "customers.reminder",
      label: "Review WhatsApp reminder (open customer ledger)",
      feature: "edit",
      prefix: true,
    },
  ]),
  ...onScreen("Print Labels", "/inventory/print-labels", [
    { id: "labels.search", label: "Find label products", focus: true },
    { id: "labels.purchase", label: "Labels from history" },
    { id: "labels.print", label: "Print selected labels", feature: "print" },
  ]),
  ...onScreen("Products", "/products", [{ id: "products.add", label: "Add product", feature: "create" }]),
  ...onScreen("Purchases", "/purchases", [{ id: "purchases.new", label: "New purchase", feature: "create" }]),
  ...onScreen("Cash Book", "/cash-book", [
    { id: "cash.add", label: "Add cash entry", feature: "create" },
    { id: "cash.today", label: "Today filter" },
    { id: "cash.all", label: "All entries" },
    { id: "cash.in", label: "In entries" },
    { id: "cash.out", label: "Out entries" },
  ]),
];

const exportMenus: ShortcutAction[] = (
  [
    ["Products", "/products"],
    ["Inventory", "/inventory"],
    ["Customers", "/customers"],
    ["Cash Book", "/cash-book"],
    ["Reports", "/reports"],
    ["Sales History", "/sales-history"],
  ] as const
).flatMap(([page, route]) =>
  onScreen(page, route, [
    {
      id: `export:${route}`,
      label: "Open Export menu",
      feature: "export",
      prefix: true,
      selector: "[data-shortcut-export]",
    },
  ]),
);

const forms: ShortcutAction[] = [
  { id: "form.save", screen: "Forms & Popups", label: "Save current form", popup: true },
  {
    id: "form.close",
    screen: "Forms & Popups",
    label: "Close current popup",
    popup: true,
    selector: "button[data-popup-close]",
  },
];

/** Everything that a person can bind a key combination to. */
export const CUSTOM_SHORTCUT_ACTIONS: readonly ShortcutAction[] = [
  ...openPages,
  ...saleActions,
  ...controls,
  ...exportMenus,
  ...forms,
];

const byId = new Map(CUSTOM_SHORTCUT_ACTIONS.map((action) => [action.id, action]));

export const customShortcutAction = (id: string): ShortcutAction | undefined => byId.get(id);

export const isSaleAction = (action: ShortcutAction): boolean => saleActions.includes(action);

/** Whether a role may do what the action does. */
export function actionAvailable(
  { page, feature, posPermission }: ShortcutAction,
  canAccessPage: Auth["canAccessPage"],
  canFeature: Auth["canFeature"],
  posPermissions: Auth["posPermissions"],
): boolean {
  if (page && !canAccessPage(page)) return false;
  if (page && feature && !canFeature(page as FeaturePage, feature)) return false;
  return !posPermission || posPermissions[posPermission] === true;
}
