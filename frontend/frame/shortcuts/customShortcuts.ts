import type { CustomShortcut } from "../../../shared/records/settings";
import { Refusal } from "../../../shared/refusal";
import { getPosShortcuts, type PosShortcuts, writeList } from "../../core/settings";
import { customShortcutAction } from "./shortcutActions";
import { shortcutKeyProblem } from "./shortcutKeys";

/** Each person has shortcuts of their own. */
export const customShortcutStorageKey = (userId: string) => `pos_user_shortcuts_${userId}` as const;

/** What is stored, less what no version of today can read. */
export function readableShortcuts(stored: unknown): CustomShortcut[] {
  if (!Array.isArray(stored)) return [];
  return stored.filter((row) => typeof row?.keys === "string" && customShortcutAction(row.action));
}

/** The first reason against a shortcut, or nothing. `replacing` is the action of the shortcut that it takes the place of. */
export function validateCustomShortcut(
  { action, keys }: CustomShortcut,
  saved: readonly CustomShortcut[],
  saleKeys: PosShortcuts,
  replacing?: string,
): string | undefined {
  if (!customShortcutAction(action)) return "Choose a supported feature.";
  const problem = shortcutKeyProblem(keys);
  if (problem) return problem;

  const others = saved.filter((shortcut) => shortcut.action !== replacing);
  const holder = others.find((shortcut) => shortcut.keys === keys);
  if (holder) {
    return `${keys} is already assigned to ${customShortcutAction(holder.action)?.label ?? "another feature"}.`;
  }
  if (others.some((shortcut) => shortcut.action === action)) {
    return "This feature already has a custom shortcut. Edit it instead.";
  }
  if (Object.values(saleKeys).includes(keys)) {
    return `${keys} is already used by an existing shortcut. Choose another key.`;
  }
}

/** Replaces a person's shortcuts, when all of them are good. */
export async function saveCustomShortcuts(userId: string | undefined, rows: readonly CustomShortcut[]): Promise<void> {
  if (!userId) throw new Refusal("Sign in before saving shortcuts.");
  const saleKeys = getPosShortcuts();
  for (const [place, row] of rows.entries()) {
    const problem = validateCustomShortcut(row, rows.slice(0, place), saleKeys);
    if (problem) throw new Refusal(problem);
  }
  const shortcuts = rows.map(({ action, keys }) => ({ action, keys }));
  await writeList(customShortcutStorageKey(userId), shortcuts);
}
