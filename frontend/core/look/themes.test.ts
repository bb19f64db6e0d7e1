// @vitest-environment jsdom
import { expect, test } from "vitest";
import { contrast } from "./colours";
import { applyThemePalette, liftDarkCard, resolveTextSize, resolveTheme, THEMES, type ThemeKey } from "./themes";

// "toString" is inherited by every plain object, so it would pass as a key if the lookup didn't
// ask for own properties. "black" and "xlarge" are no keys either but have fixed successors.
test("whatever a PC has stored names a theme and a text size", () => {
  expect(["black", "plum", "toString", "", null].map(resolveTheme)).toEqual(["indigo", "plum", "blue", "blue", "blue"]);
  expect(["xlarge", "small", "huge", undefined].map(resolveTextSize)).toEqual(["large", "small", "default", "default"]);
});

test("dark cards are lifted towards white", () => {
  // Red, for example: 0x34 is 52, and (52 * 93 + 255 * 7) / 100 rounds to 66, which is 0x42.
  expect(liftDarkCard("#34405b")).toBe("#424d66");
  expect(Object.values(THEMES).flatMap(({ dark, card }) => (dark ? card : []))).toEqual([
    "#424d66",
    "#3e5b4c",
    "#4b596d",
    "#664d6a",
    "#40616c",
    "#585754",
  ]);
});

// Properties are set on the root and not cleared first, so one that only dark themes set would
// survive the way back to blue and show in the style's text.
test("a theme replaces every colour of the one before", () => {
  const { style, dataset } = document.documentElement;
  applyThemePalette("blue", false);
  const light = style.cssText;
  applyThemePalette("graphite", true);
  expect(dataset.theme).toBe("graphite");
  expect(style.getPropertyValue("--card")).toBe("#585754");
  applyThemePalette("blue", false);
  expect(style.cssText).toBe(light);
});

/**
 * "accent" is no variable: textOf swaps it for the accent text of the theme's own brightness.
 */
const ON_CARDS = ["--surface-ink", "--surface-muted", "--muted-foreground", "--accent-foreground", "accent"];
const ON_PAGES = ["--workspace-ink", "--workspace-muted", "accent"];

test.each(Object.keys(THEMES) as ThemeKey[])("every text of the theme %s can be read on every ground", (theme) => {
  const { dark } = THEMES[theme];
  applyThemePalette(theme, dark);
  const colourOf = (name: string) => document.documentElement.style.getPropertyValue(name);
  const textOf = (name: string) => colourOf(name === "accent" ? `--theme-${dark ? "dark" : "light"}-text` : name);
  // Returns the failing pairs by name, so that a broken palette shows which text is faint on which
  // ground.
  const faint = (texts: readonly string[], grounds: readonly string[]) =>
    texts.flatMap((text) =>
      grounds
        .filter((ground) => contrast(textOf(text), colourOf(ground)) < 4.5)
        .map((ground) => `${text} on ${ground}`),
    );
  expect(faint(ON_CARDS, ["--card", "--secondary", "--cart-header", "--cart-workspace"])).toEqual([]);
  expect(faint(ON_PAGES, ["--background", "--cart-workspace"])).toEqual([]);
  // Both ends of the gradient carry white texts. Without a match the list is empty and the
  // comparison fails too.
  const ends = colourOf("--theme-gradient").match(/#\w{6}/g) ?? [];
  expect(ends.map((end) => contrast("#ffffff", end) >= 4.5)).toEqual([true, true]);
});
