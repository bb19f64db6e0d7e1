// @vitest-environment jsdom
import { expect, test } from "vitest";
import { applyThemePalette, liftDarkCard, resolveTextSize, resolveTheme, THEMES } from "./themes";

test("whatever a PC has stored names a theme and a text size", () => {
  expect(["black", "plum", "toString", "", null].map(resolveTheme)).toEqual(["indigo", "plum", "blue", "blue", "blue"]);
  expect(["xlarge", "small", "huge", undefined].map(resolveTextSize)).toEqual(["large", "small", "default", "default"]);
});

test("dark cards are lifted towards white", () => {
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
