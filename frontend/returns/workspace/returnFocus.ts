import type { KeyboardEvent } from "react";

/** What the arrow and Tab keys of the return screens stop at. */
type ReturnStop = "quantity" | "reason" | "review" | "exchange" | "bill";

/** Marks the root of a return screen: the keys stay within it. */
export const RETURN_SCOPE = { "data-return-scope": "" } as const;
/** Marks a control at which the keys stop. */
export const returnStop = (stop: ReturnStop) => ({ "data-return-stop": stop }) as const;

export const isInQuantity = (element: Element | null) =>
  element instanceof HTMLElement && element.dataset.returnStop === ("quantity" satisfies ReturnStop);

const hasModifier = ({ altKey, ctrlKey, metaKey }: KeyboardEvent) => altKey || ctrlKey || metaKey;
const scopeOf = (element: Element) => element.closest("[data-return-scope]");

function controls(scope: Element | null, stops: readonly ReturnStop[]): HTMLElement[] {
  const marked = stops.map((stop) => `[data-return-stop="${stop}"]:enabled`).join(", ");
  return [...(scope?.querySelectorAll<HTMLElement>(marked) ?? [])];
}

export function focusControl(control: HTMLElement | null | undefined): void {
  if (!control) return;
  control.focus({ preventScroll: true });
  control.scrollIntoView({ block: "nearest" });
  if (control instanceof HTMLInputElement) control.select();
}

/** Tab goes round through the quantities, the reason and the buttons. */
export function cycleReturnTab(event: KeyboardEvent): void {
  if (event.key !== "Tab" || hasModifier(event) || event.nativeEvent.isComposing) return;
  const ring = controls(scopeOf(event.currentTarget), ["quantity", "reason", "review", "exchange"]);
  if (ring.length === 0) return;
  const place = ring.indexOf(document.activeElement as HTMLElement);
  const next = event.shiftKey ? (place < 0 ? -1 : place - 1) : (place + 1) % ring.length;
  event.preventDefault();
  focusControl(ring.at(next));
}

/** Up, Down, Home and End move among the controls with this mark, and stop at the first and the last. */
export function moveReturnFocus(event: KeyboardEvent, stop: ReturnStop, origin = event.currentTarget): void {
  if (hasModifier(event) || event.nativeEvent.isComposing) return;
  const all = controls(scopeOf(origin), [stop]);
  const place = all.indexOf(origin as HTMLElement);
  const targets: Record<string, number> = {
    Home: 0,
    End: all.length - 1,
    ArrowDown: place < 0 ? 0 : Math.min(place + 1, all.length - 1),
    ArrowUp: place < 0 ? all.length - 1 : Math.max(place - 1, 0),
  };
  const target = targets[event.key];
  if (target === undefined) return;
  event.preventDefault();
  focusControl(all[target]);
}

/** After the type of the return was chosen: the keyboard goes on with the quantities, or with the reason. */
export function focusReturnDetails(button: Element): void {
  requestAnimationFrame(() => {
    const scope = scopeOf(button);
    focusControl(controls(scope, ["quantity"])[0] ?? controls(scope, ["reason"])[0]);
  });
}
