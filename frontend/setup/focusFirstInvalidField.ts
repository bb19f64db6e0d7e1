/** Takes the keyboard to the first field that shows a message. */
export function focusFirstInvalidField(area: HTMLElement | null): void {
  const field = area?.querySelector<HTMLElement>('[aria-invalid="true"]');
  if (!field) return;
  const control = field.matches("fieldset")
    ? (field.parentElement?.querySelector<HTMLElement>('[role="checkbox"]') ?? field.querySelector("button"))
    : field;
  field.scrollIntoView({ block: "center" });
  control?.focus({ preventScroll: true });
}
