/** For what appears in the place of the button that was pressed: the keyboard goes on there, and so do the eyes. */
export function takeFocus(part: HTMLElement | null): void {
  part?.focus({ preventScroll: true });
  part?.scrollIntoView({ block: "nearest" });
}
