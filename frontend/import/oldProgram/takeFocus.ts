/** For what appears in the place of the button that was pressed: the keyboard goes on there, and so do the eyes. */
export function takeFocus(part: HTMLElement | null): void {
  part?.focus({ preventScroll: true });
  // Of a long part, "nearest" can be the end, and what has happened stands at its top.
  part?.scrollIntoView({ block: "start" });
}
