import { useEffect, useEffectEvent } from "react";
import { flushSync } from "react-dom";
import { CUSTOM_SHORTCUT_EVENT, type CustomShortcutDetail, type PosAction } from "../../core/settings";
import { usePosShortcuts } from "../../core/settings/usePosShortcuts";
import { fieldOf } from "./openPopups";
import { endStop, stopNow } from "./stop";
import { commitTypedQuantity } from "./typedQuantity";

/** What a key of the screen does; absent while it is not allowed. */
type ScreenActions = Partial<Record<PosAction, (() => void) | false>>;

interface Inputs {
  isActive: boolean;
  /** Something else has the keys, or all but this one. */
  isHeldBack(action?: PosAction): boolean;
  /** In the order in which they are asked when two have the same key. */
  actions: ScreenActions;
  /** Before an action: whatever only tells of the customer before makes room. */
  putAway(): void;
  /** Removes the current line, and answers whether there is one; absent where nothing may be removed. */
  removeCurrent?: (() => boolean) | false;
}

/** The shop's own keys on the sale screen, wherever the cursor is. */
export function usePosKeyboardShortcuts(inputs: Inputs): void {
  const { isActive, isHeldBack, actions, putAway, removeCurrent } = inputs;
  const keys = usePosShortcuts();
  const named = useEffectEvent((name: string) => actions[name as PosAction] || undefined);
  const withKey = useEffectEvent((key: string) =>
    (Object.keys(actions) as PosAction[]).find((name) => named(name) && keys[name] === key),
  );

  const isScreenKey = useEffectEvent((key: string) =>
    (Object.keys(actions) as PosAction[]).some((name) => keys[name] === key),
  );

  const perform = useEffectEvent((name: string) => {
    const work = () => {
      commitTypedQuantity();
      flushSync(putAway);
      named(name)?.();
    };
    const stop = stopNow();
    if (!stop || name === "checkout") work();
    else endStop(name === "hold" && stop.mayHold ? { way: "hold" } : { way: "back", work });
  });

  const press = useEffectEvent((event: KeyboardEvent) => {
    if (event.defaultPrevented || event.repeat || hasModifier(event)) return;
    const name = withKey(event.key);
    if (event.key === "Delete") {
      if (!removeCurrent || isForText(event.target)) return;
      if (stopNow()) return endStop({ way: "back", work: () => void removeCurrent() });
      if (!isHeldBack() && removeCurrent()) event.preventDefault();
    } else if (name && !isHeldBack(name)) {
      event.preventDefault();
      perform(name);
    } else if (!name && isScreenKey(event.key)) {
      // A cashier who may give no discount types it all the same: 3 pieces must not become 35.
      commitTypedQuantity();
    }
  });

  const runCustom = useEffectEvent((event: CustomEvent<CustomShortcutDetail>) => {
    const { detail } = event;
    if (detail.handled || isHeldBack(detail.action as PosAction) || !named(detail.action)) return;
    detail.handled = true;
    perform(detail.action);
  });

  useEffect(() => {
    if (!isActive) return;
    const custom = (event: Event) => runCustom(event as CustomEvent<CustomShortcutDetail>);
    document.addEventListener("keydown", press);
    window.addEventListener(CUSTOM_SHORTCUT_EVENT, custom);
    return () => {
      document.removeEventListener("keydown", press);
      window.removeEventListener(CUSTOM_SHORTCUT_EVENT, custom);
    };
  }, [isActive]);
}

/**
 * In the search and on a line of the cart, Delete takes the line off the bill. Elsewhere a text in the field has it: who
 * corrects the discount must not lose goods by it.
 */
function isForText(target: EventTarget | null): boolean {
  const field = fieldOf(target);
  return field instanceof HTMLInputElement && field.value !== "" && !field.closest("[data-cart-row], [role=combobox]");
}

const hasModifier = (event: KeyboardEvent) => event.ctrlKey || event.altKey || event.shiftKey || event.metaKey;
