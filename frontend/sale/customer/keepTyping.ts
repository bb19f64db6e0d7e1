import type { KeyboardEvent } from "react";

/** It works wherever the cursor is. */
export const isFunctionKey = ({ key }: Pick<KeyboardEvent, "key">): boolean => /^F\d+$/.test(key);

/** What is typed in a panel is no key of the sale screen; its function keys still are. */
export function keepTyping(event: KeyboardEvent): void {
  if (event.target instanceof HTMLInputElement && !isFunctionKey(event)) event.stopPropagation();
}
