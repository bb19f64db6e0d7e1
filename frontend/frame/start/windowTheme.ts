import { applyThemePalette, THEMES } from "../../core/look/themes";
import { getSavedTheme } from "../../core/settings";

/** Gives the first screens the look that the shop used last. */
export function applyLastTheme(): void {
  const theme = getSavedTheme();
  const { dark } = THEMES[theme];
  document.documentElement.classList.toggle("dark", dark);
  applyThemePalette(theme, dark);
}

/** Keeps the window's own frame as light or dark as the page, whoever changes that. */
export function followPageTheme(): void {
  const root = document.documentElement;
  const tellWindow = () =>
    void window.posDesktop?.setWindowTheme?.(root.classList.contains("dark")).catch(() => undefined);
  new MutationObserver(tellWindow).observe(root, { attributeFilter: ["class"] });
  tellWindow();
}
