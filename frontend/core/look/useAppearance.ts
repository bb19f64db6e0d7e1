import { useEffect, useMemo, useState } from "react";
import type { Auth } from "../auth";
import { flag, getSavedTheme, text } from "../settings";
import { setItemAsync } from "../store/storeClient";
import { applyThemePalette, resolveTextSize, resolveTheme, TEXT_SIZES, THEMES } from "./themes";

type Appearance = Pick<Auth, "darkMode" | "textSize" | "theme" | "setTextSize" | "setTheme">;

/** The theme and text size of this PC, applied to the document and kept for everybody who signs in here. */
export function useAppearance(): Appearance {
  const [theme, setTheme] = useState(getSavedTheme);
  const [textSize, setTextSize] = useState(() => resolveTextSize(text("pos_textsize")));
  const darkMode = THEMES[theme].dark;

  useEffect(() => {
    document.documentElement.classList.toggle("dark", darkMode);
    applyThemePalette(theme, darkMode);
    if (flag("pos_dark", false) !== darkMode) setItemAsync("pos_dark", darkMode).catch(() => undefined);
    keep("pos_theme", theme);
  }, [theme, darkMode]);

  useEffect(() => {
    document.documentElement.style.setProperty("--font-size", TEXT_SIZES[textSize].scale);
    keep("pos_textsize", textSize);
  }, [textSize]);

  return useMemo(
    () => ({
      darkMode,
      textSize,
      theme,
      setTextSize: (size) => setTextSize(resolveTextSize(size)),
      setTheme: (key) => setTheme(resolveTheme(key)),
    }),
    [darkMode, textSize, theme],
  );
}

/** A choice that could not be stored stays applied all the same. */
function keep(key: "pos_theme" | "pos_textsize", value: string): void {
  if (text(key) !== value) setItemAsync(key, value).catch(() => undefined);
}
