/** A key combination as text: "F3", or modifiers in a fixed order before a letter, such as "Ctrl+Shift+H". */

const FUNCTION_KEY = /^F([1-9]|1[0-2])$/;
const COMBINATION = /^(?=Ctrl|Alt|Win)(Ctrl\+)?(Alt\+)?(Win\+)?(Shift\+)?[A-Z]$/;

const WINDOWS_LETTERS = Array.from("ABCDEFGHIKLMNOPQRSTUVWXYZ");

/** Keys for editing, the three page keys, and what Windows keeps for itself. */
const RESERVED = new Set([
  ...["A", "C", "V", "X", "Z", "Y", "S", "F", "P", "W"].map((letter) => `Ctrl+${letter}`),
  ...["W", "I", "J", "C", "V", "Z"].map((letter) => `Ctrl+Shift+${letter}`),
  ...["F1", "F9", "F12"],
  ...WINDOWS_LETTERS.map((letter) => `Win+${letter}`),
  ...["S", "M", "C", "T", "V", "Z"].map((letter) => `Win+Shift+${letter}`),
  ...["D", "F", "O", "N", "C", "Q", "S", "B"].map((letter) => `Ctrl+Win+${letter}`),
  "Ctrl+Alt+Win+B",
]);

export const isFunctionKey = (key: string): boolean => FUNCTION_KEY.test(key);

export function hasModifier(event: KeyboardEvent): boolean {
  return event.ctrlKey || event.altKey || event.metaKey || event.shiftKey;
}

/** The combination that a key press makes, or nothing when it can't be a shortcut. */
export function shortcutKeys(event: KeyboardEvent): string | undefined {
  if (event.getModifierState("AltGraph")) return undefined;
  if (isFunctionKey(event.key) && !hasModifier(event)) return event.key;
  if (!/^[a-z]$/i.test(event.key) || !(event.ctrlKey || event.altKey || event.metaKey)) return undefined;
  const modifiers = [
    event.ctrlKey && "Ctrl",
    event.altKey && "Alt",
    event.metaKey && "Win",
    event.shiftKey && "Shift",
  ].filter(Boolean);
  return [...modifiers, event.key.toUpperCase()].join("+");
}

/** Why a combination cannot be a person's own shortcut, or nothing. */
export function shortcutKeyProblem(keys: string): string | undefined {
  if (!COMBINATION.test(keys) && !isFunctionKey(keys)) {
    return "Use Ctrl, Alt or the Windows key with a letter (Shift can be added), or an available F1–F12 key.";
  }
  if (RESERVED.has(keys)) {
    return `${keys} is reserved for Windows, editing or app controls. Choose another combination.`;
  }
}
