/** The keys that work on every screen. */
export { CUSTOM_SHORTCUT_EVENT, type CustomShortcutDetail, useCustomShortcuts } from "./useCustomShortcuts";
export { usePageShortcuts } from "./usePageShortcuts";
export { usePosShortcuts } from "./usePosShortcuts";
