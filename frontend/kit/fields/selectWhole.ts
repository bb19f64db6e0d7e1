/**
 * Typing into a field that has just got the focus replaces what stands there. A press of the mouse sets its cursor only
 * after the focus, so that it is selected once more, unless a key came first: its digit would be lost to the next one.
 */
export function selectWhole(field: HTMLInputElement): void {
  field.select();
  const again = setTimeout(() => document.activeElement === field && field.select());
  field.addEventListener("keydown", () => clearTimeout(again), { once: true });
}
