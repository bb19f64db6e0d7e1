import {
  DEFAULT_POS_SHORTCUTS,
  POS_SHORTCUT_LABELS,
  type PosAction,
  type PosShortcuts,
  posShortcutScope,
} from "../../core/settings";

const ACTIONS = Object.keys(POS_SHORTCUT_LABELS) as PosAction[];

const byUsualKey = (a: PosAction, b: PosAction) => usualPlace(a) - usualPlace(b);
const usualPlace = (action: PosAction) => Number(DEFAULT_POS_SHORTCUTS[action].slice(1)) || Number.POSITIVE_INFINITY;

function screenOf(action: PosAction): string {
  const scope = posShortcutScope(action);
  if (scope.startsWith("Return")) return "Return Screen";
  return scope.startsWith("Order") ? "Orders" : "POS Sales";
}

/** The actions with function keys, by screen and in the order of their usual keys. */
export const SALE_KEY_GROUPS = ["POS Sales", "Orders", "Return Screen"].map((screen) => ({
  screen,
  actions: ACTIONS.filter((action) => screenOf(action) === screen).sort(byUsualKey),
}));

export const keyedActions = (keys: PosShortcuts, actions: readonly PosAction[] = ACTIONS): PosAction[] =>
  actions.filter((action) => keys[action] !== "");

export const haveSameKeys = (a: PosShortcuts, b: PosShortcuts): boolean =>
  ACTIONS.every((action) => a[action] === b[action]);

/** Gives an action a key, and takes it from the one that had it on the same screen. */
export function assignSaleKey(keys: PosShortcuts, action: PosAction, key: string) {
  const scope = posShortcutScope(action);
  const movedFrom = ACTIONS.find(
    (other) => other !== action && keys[other] === key && posShortcutScope(other) === scope,
  );
  return { keys: { ...keys, ...(movedFrom && { [movedFrom]: "" }), [action]: key }, movedFrom };
}
