/** The keys that work on every screen. */
export { useCustomShortcuts } from "./useCustomShortcuts";
export { usePageShortcuts } from "./usePageShortcuts";
