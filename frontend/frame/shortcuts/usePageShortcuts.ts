import { useEffect, useEffectEvent } from "react";
import { flushSync } from "react-dom";
import { useAuth } from "../../core/auth";
import { hasModifier } from "./shortcutKeys";
import { findControl, focusField, openPopup } from "./shortcutTargets";

const PAGE_KEYS: Partial<Record<string, (area: ParentNode) => void>> = {
  F1: (area) => focusField(searchField(area)),
  F9: (area) => printButton(area)?.click(),
  F12(area) {
    // A page can have several forms: the one with the cursor comes first.
    const form = document.activeElement?.closest("form") ?? null;
    const own = area.contains(form) ? form : null;
    withFieldLeft(() => ((own && saveButton(own)) ?? saveButton(area))?.click());
  },
};

const saveButton = (area: ParentNode) => findControl(area, 'button[data-shortcut-action="form.save"]');

/**
 * Some fields take over what was typed only when they are left, as they are by a press on the button. Several can be left
 * together, and the cursor be on a button among them.
 */
function withFieldLeft(save: () => void): void {
  const field = document.activeElement?.closest<HTMLElement>("input, textarea, button");
  flushSync(() => field?.blur());
  save();
  if (document.activeElement === document.body) field?.focus();
}

/** F1 searches, F9 prints and F12 saves on every screen that has no such keys of its own. */
export function usePageShortcuts(pathname: string): void {
  const { user } = useAuth();

  const press = useEffectEvent((event: KeyboardEvent) => {
    const act = PAGE_KEYS[event.key];
    if (!act || hasModifier(event) || event.repeat || event.isComposing || event.defaultPrevented) return;
    const belongsToSale = pathname.startsWith("/pos") && !(pathname === "/pos/orders" && event.key === "F1");
    if (belongsToSale || !user || !document.hasFocus()) return;
    // Also where nothing is found: the browser's help and tools would be a surprise.
    event.preventDefault();
    act(openPopup() ?? document.querySelector("main") ?? document);
  });

  useEffect(() => {
    // After the screens' own keys.
    window.addEventListener("keydown", press);
    return () => window.removeEventListener("keydown", press);
  }, []);
}

function searchField(area: ParentNode): HTMLInputElement | undefined {
  const isWritable = (field: HTMLInputElement) => !field.readOnly;
  return (
    findControl(area, '[data-shortcut-action$=".search"]', isWritable) ??
    findControl(area, "input", (field: HTMLInputElement) => {
      const isPlain = ["text", "search"].includes(field.type) && field.dataset.number === undefined;
      return isPlain && isWritable(field) && /search|scan/i.test(`${field.placeholder} ${nameOf(field)}`);
    })
  );
}

function nameOf(field: HTMLInputElement): string {
  return field.getAttribute("aria-label") ?? Array.from(field.labels ?? [], (label) => label.textContent).join(" ");
}

function printButton(area: ParentNode): HTMLElement | undefined {
  return (
    findControl(area, "button[data-shortcut-print]") ??
    findControl(
      area,
      "button",
      (button) => /^\s*print/i.test(button.textContent ?? "") && !button.closest("nav, aside, tbody, [data-cart-row]"),
    )
  );
}
