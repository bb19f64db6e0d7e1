import type { KeyboardEvent } from "react";

const STEPS: Readonly<Record<string, number>> = { ArrowDown: 1, ArrowUp: -1 };

export const choicesIn = (list: HTMLElement | null): HTMLElement[] =>
  Array.from(list?.querySelectorAll<HTMLElement>("[data-choice]:not(:disabled)") ?? []);

/** The arrow keys lead through the choices of a list, and from a field above it to the nearer end. */
export function moveAmongChoices(event: KeyboardEvent, list: HTMLElement | null): void {
  const step = STEPS[event.key];
  if (!step || event.altKey || event.ctrlKey) return;
  event.preventDefault();
  const choices = choicesIn(list);
  const place = choices.indexOf(document.activeElement as HTMLElement);
  const next = place < 0 ? choices.at(step === 1 ? 0 : -1) : choices[place + step];
  next?.focus({ preventScroll: true });
  next?.scrollIntoView({ block: "nearest" });
}
