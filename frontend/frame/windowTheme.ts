import { getSavedDarkMode, text } from "../core/settings";
import { applyThemePalette, resolveTheme } from "../core/themes";

/** Gives the first screens the look that the shop used last. */
export function applyLastTheme(): void {
  const isDark = getSavedDarkMode();
  document.documentElement.classList.toggle("dark", isDark);
  applyThemePalette(resolveTheme(text("pos_theme")), isDark);
}

/** Keeps the window's own frame as light or dark as the page, whoever changes that. */
export function followPageTheme(): void {
  const root = document.documentElement;
  const tellWindow = () =>
    void window.posDesktop?.setWindowTheme?.(root.classList.contains("dark")).catch(() => undefined);
  new MutationObserver(tellWindow).observe(root, { attributeFilter: ["class"] });
  tellWindow();
}
