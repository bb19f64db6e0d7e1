import type { KeyboardEvent } from "react";

/** What is typed in a panel is no key of the sale screen; its function keys still are. */
export function keepTyping(event: KeyboardEvent): void {
  if (event.target instanceof HTMLInputElement && !/^F\d+$/.test(event.key)) event.stopPropagation();
}
