/*
 * Turns a key press into a person's own shortcut. The press becomes a text, the text is looked up
 * in the stored list, and the action found must pass the checks for sale keys, role, route and
 * typing. It then opens an address, sends an event to the sale screen or presses a control. The
 * listener is attached once, and as an effect event it still sees the latest path, rights and
 * stored list.
 */
import { useEffect, useEffectEvent } from "react";
import { useAuth } from "../../core/auth";
import { CUSTOM_SHORTCUT_EVENT, type CustomShortcutDetail, getPosShortcuts } from "../../core/settings";
import { useStoredState } from "../../core/store/storedState";
import { customShortcutStorageKey, readableShortcuts, validateCustomShortcut } from "./customShortcuts";
import { actionAvailable, customShortcutAction, isSaleAction, type ShortcutAction } from "./shortcutActions";
import { shortcutKeys } from "./shortcutKeys";
import { findControl, focusField, isTyping, openPopup } from "./shortcutTargets";

/** The signed-in person's own key combinations, as long as the caller is shown. */
export function useCustomShortcuts(pathname: string, navigate: (address: string) => void): void {
  const { user, canAccessPage, canFeature, posPermissions } = useAuth();
  const [stored] = useStoredState(customShortcutStorageKey(user?.id ?? ""), []);

  /** What the keys mean to this person here. A key that the sale screen has taken since means nothing any more. */
  const actionFor = (keys: string): ShortcutAction | undefined => {
    const shortcut = readableShortcuts(stored).find((each) => each.keys === keys);
    // The empty list leaves out the comparison with the person's other shortcuts, in which this
    // one would find itself.
    if (!shortcut || validateCustomShortcut(shortcut, [], getPosShortcuts())) return undefined;
    const action = customShortcutAction(shortcut.action);
    if (!action || !actionAvailable(action, canAccessPage, canFeature, posPermissions)) return undefined;
    return isOnRoute(action, pathname) ? action : undefined;
  };

  const run = useEffectEvent((event: KeyboardEvent) => {
    if (!user || !document.hasFocus()) return;
    const keys = shortcutKeys(event);
    const action = keys && actionFor(keys);
    if (!action) return;
    if (event.target instanceof Element && event.target.closest("[data-shortcut-capture]")) return;
    if (!canRunCustomShortcut(action, event)) return;

    // Taken before the check for repeats: otherwise a held key would act once here and then reach
    // the browser.
    event.preventDefault();
    event.stopImmediatePropagation();
    if (event.repeat) return;
    if (action.destination) navigate(action.destination);
    else if (isSaleAction(action)) tellSaleScreen(action);
    else pressControl(action);
  });

  useEffect(() => {
    // Before the screens' own keys.
    document.addEventListener("keydown", run, { capture: true });
    return () => document.removeEventListener("keydown", run, { capture: true });
  }, []);
}

function isOnRoute({ route, prefix }: ShortcutAction, pathname: string): boolean {
  return !route || pathname === route || (prefix === true && pathname.startsWith(`${route}/`));
}

/** Typing and open popups come first, except for what is meant for them. */
function canRunCustomShortcut(action: ShortcutAction, event: KeyboardEvent): boolean {
  if (event.defaultPrevented || event.isComposing) return false;
  return action.popup === true || !(isTyping(event) || openPopup());
}

function tellSaleScreen({ id }: ShortcutAction): void {
  // The event carries the bare name: "pos.hold" is sent as "hold".
  const detail: CustomShortcutDetail = { action: id.replace("pos.", ""), handled: false };
  window.dispatchEvent(new CustomEvent(CUSTOM_SHORTCUT_EVENT, { detail }));
}

function pressControl({ id, selector = `[data-shortcut-action="${id}"]`, popup, focus }: ShortcutAction): void {
  const surface = popup && openPopup();
  // With no popup open, closing does nothing, whereas saving goes on to search the whole page.
  if (id === "form.close" && !surface) return;
  // An open popup is the only place searched, so a save button behind it is not pressed when the
  // popup has none.
  const control = findControl(surface || document, selector);
  if (focus) focusField(control);
  else control?.click();
}
