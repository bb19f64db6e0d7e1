type Key = Pick<KeyboardEvent, "key" | "isComposing" | "ctrlKey" | "altKey" | "metaKey">;

/** What comes between the characters of a code: Shift with its capitals, Caps Lock around its digits. */
export const isPassedOver = ({ key, isComposing }: Key): boolean =>
  isComposing || key === "Shift" || key === "CapsLock";

export const isCharacter = ({ key, ctrlKey, altKey, metaKey }: Key): boolean =>
  key.length === 1 && !ctrlKey && !altKey && !metaKey;

/** What a scanner can end its codes with. */
export const endsScan = ({ key, shiftKey }: Pick<KeyboardEvent, "key" | "shiftKey">): boolean =>
  key === "Enter" || (key === "Tab" && !shiftKey);
