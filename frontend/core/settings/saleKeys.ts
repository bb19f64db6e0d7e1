import { setItemAsync } from "../store/storeClient";
import { readJson } from "./values";

/** What the keys of the sale screen, and of the return and order screens, do. An empty key: none. */
const SALE_KEYS = {
  browseProducts: { label: "Browse products", key: "F10" },
  cartView: { label: "Back to cart", key: "F8" },
  search: { label: "Focus product search", key: "F1" },
  findCart: { label: "Find cart item", key: "F2" },
  hold: { label: "Hold current sale", key: "" },
  heldPanel: { label: "Open held orders", key: "F3" },
  discount: { label: "Jump to order discount", key: "F4" },
  toggleTax: { label: "Toggle tax on/off", key: "F5" },
  split: { label: "Open split payment", key: "F6" },
  clearCart: { label: "Clear cart", key: "F7" },
  return: { label: "Process a return", key: "F11" },
  orderHistory: { label: "Open order history", key: "F9" },
  checkout: { label: "Checkout (works while typing)", key: "F12" },
  returnSearch: { label: "Return order list: focus search", key: "F1", scope: "Return order search" },
  returnScan: { label: "Return items: focus barcode scan", key: "F1", scope: "Return items" },
  returnReview: { label: "Return items: review return", key: "F12", scope: "Return items" },
  ordersSearch: { label: "Orders: focus search", key: "F1", scope: "Orders list" },
  orderPrint: { label: "Order popup: print receipt", key: "F9", scope: "Order popup" },
  orderReturn: { label: "Order popup: process return", key: "F12", scope: "Order popup" },
} satisfies Record<string, { label: string; key: string; scope?: string }>;

export type PosAction = keyof typeof SALE_KEYS;
export type PosShortcuts = Record<PosAction, string>;

const ACTIONS = Object.keys(SALE_KEYS) as PosAction[];

const forEachAction = (value: (action: PosAction) => string) =>
  Object.fromEntries(ACTIONS.map((action) => [action, value(action)])) as Record<PosAction, string>;

export const POS_SHORTCUT_LABELS: Readonly<Record<PosAction, string>> = forEachAction(
  (action) => SALE_KEYS[action].label,
);
export const DEFAULT_POS_SHORTCUTS: Readonly<PosShortcuts> = forEachAction((action) => SALE_KEYS[action].key);

/** Where an action's key counts: the same key may do something else elsewhere. */
export function posShortcutScope(action: PosAction): string {
  const entry = SALE_KEYS[action];
  return "scope" in entry ? entry.scope : "POS Sales";
}

type ChosenKeys = Partial<Record<PosAction, string>>;

/** The keys that the shop chose, those of an older layout put where they belong today. */
function chosenKeys(): ChosenKeys {
  const stored: unknown = readJson("pos_shortcuts", {});
  const entries: unknown[] = Array.isArray(stored) ? stored : Object.entries(stored as object);
  const chosen: ChosenKeys = {};
  for (const entry of entries) {
    const [action, key] = Array.isArray(entry) ? entry : [];
    if (Object.hasOwn(SALE_KEYS, action) && typeof key === "string") chosen[action as PosAction] = key;
  }
  if (chosen.return === "F8" && (chosen.cartView ?? "F11") === "F11") {
    chosen.return = "F11";
    chosen.cartView = "F8";
  }
  if (chosen.findCart === undefined && chosen.hold === "F2") chosen.hold = "";
  return chosen;
}

/** The key of every action, each once on its screen: the usual keys give way to those that the shop chose. */
export function getPosShortcuts(): PosShortcuts {
  const keys: PosShortcuts = forEachAction(() => "");
  const give = (action: PosAction, key: string) => {
    const scope = posShortcutScope(action);
    if (!ACTIONS.some((other) => keys[other] === key && posShortcutScope(other) === scope)) keys[action] = key;
  };
  const chosen = chosenKeys();
  for (const action of ACTIONS) give(action, chosen[action] ?? "");
  for (const action of ACTIONS) if (chosen[action] === undefined) give(action, DEFAULT_POS_SHORTCUTS[action]);
  return keys;
}

/** Stored as pairs: in a record, the key of the action `discount` would be taken for money. */
export function savePosShortcuts(keys: PosShortcuts): Promise<void> {
  return setItemAsync("pos_shortcuts", Object.entries(keys));
}

/** Raised on the window for the sale screen. Whoever runs the action sets `handled`, and leaves a handled one alone. */
export const CUSTOM_SHORTCUT_EVENT = "pos-custom-shortcut-action";

export interface CustomShortcutDetail {
  /** Such as "hold". */
  action: string;
  handled: boolean;
}
