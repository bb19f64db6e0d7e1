/*
 * Checks how stored maps, role defaults and the administrator's fixed rights combine into what a
 * role may open and do. Helpers stand in for the store: they serialise the given maps, and a key
 * without one reads as null, which means never edited. Pages are tested first, then actions, which
 * depend on their page being open.
 */
import { describe, expect, it } from "vitest";
import {
  ALL_SIDEBAR_ITEMS,
  allowsFeature,
  allowsPage,
  defaultAccess,
  FEATURE_DEFAULTS,
  type FeatureAction,
  isSettingsTab,
  roleAccess,
  SIDEBAR_PAGES,
} from "./roles";

/**
 * Goes through JSON text, as the stored maps do, so parsing and merging with the defaults are
 * exercised too.
 */
const access = (role: string | null, stored: Record<string, unknown> = {}) =>
  roleAccess(role, (key) => (key in stored ? JSON.stringify(stored[key]) : null));
const open = (role: string | null, stored?: Record<string, unknown>) =>
  ALL_SIDEBAR_ITEMS.filter((page) => allowsPage(access(role, stored), page));
/**
 * Only names beginning with "Settings: " count, so the designers, Backup and Data Import are left
 * out.
 */
const tabs = ALL_SIDEBAR_ITEMS.filter(isSettingsTab);

describe("the pages of a role", () => {
  it("are the defaults until the administrator changes one", () => {
    // The result follows the sidebar's order, not the order in which the defaults grant the pages.
    expect(open("cashier")).toEqual(["Dashboard", "POS Sales", "Orders", "Customers", "Sales History"]);
    expect(open("cashier", { pos_cashier_sidebar: { Orders: false } })).not.toContain("Orders");
    expect(open("cashier", { pos_cashier_sidebar: { Orders: false } })).toContain("Customers");
    expect(open("manager")).toEqual(expect.arrayContaining([...SIDEBAR_PAGES]));
    expect(open("manager").filter(isSettingsTab)).toEqual([]);
    expect(open("admin")).toEqual(ALL_SIDEBAR_ITEMS);
    // A missing role and an unknown one both get nothing, rather than some default.
    expect([...open(null), ...open("owner")]).toEqual([]);
  });

  it("open the settings while any of their tabs is on", () => {
    const settings = (pages: Record<string, boolean>) => access("custom", { pos_custom_sidebar: pages }).pages;
    const opened = (pages: Record<string, boolean>) => tabs.filter((tab) => settings(pages)[tab]);
    // A tab without a value of its own takes that of "Settings"; a stored false for one tab wins
    // over it.
    expect(opened({ Settings: true })).toEqual(tabs);
    expect(opened({ Settings: true, "Settings: Tax": false })).toEqual(tabs.filter((tab) => tab !== "Settings: Tax"));
    // The stored false is overruled, because "Settings" is recomputed from its tabs and one of
    // them is on.
    expect(settings({ Settings: false, "Settings: Tax": true }).Settings).toBe(true);
    expect(settings({}).Settings).toBe(false);
  });
});

describe("the actions of a role", () => {
  it("are the defaults where none are stored, also of those that came with an update", () => {
    // 5 is valid JSON but no map, and "{" doesn't parse; both fall back to the defaults.
    expect(access("custom", { pos_custom_perms: 5 }).pos).toEqual(defaultAccess("custom").pos);
    expect(roleAccess("custom", () => "{").features).toEqual(FEATURE_DEFAULTS);
    const { pos, features } = access("cashier", {
      pos_cashier_perms: { canHoldOrder: false },
      pos_cashier_features: { "Orders:edit": false },
    });
    // A stored map replaces just the names it holds, so a right missing from an older map keeps
    // its default.
    expect(pos).toEqual({ ...defaultAccess("cashier").pos, canHoldOrder: false });
    expect(features).toEqual({ ...FEATURE_DEFAULTS, "Orders:edit": false });
    expect(Object.values(access("admin").pos)).not.toContain(false);
  });

  it("need the page, and leave the catalogue of a shop with counters to the administrator", () => {
    // Cashiers don't have Products by default, so the page is opened here to let the action rules
    // decide.
    const stored = { pos_cashier_sidebar: { Products: true } };
    const may = (role: "admin" | "cashier", action: FeatureAction<"Products">, multiCounter: boolean, maps = stored) =>
      allowsFeature(access(role, maps), { role, multiCounter }, "Products", action);
    // Every feature is granted by default, so the three refusals come from the counter rule alone;
    // export isn't covered by it.
    expect((["export", "create", "edit", "delete"] as const).map((action) => may("cashier", action, true))).toEqual([
      true,
      false,
      false,
      false,
    ]);
    expect([may("cashier", "edit", false), may("admin", "edit", true)]).toEqual([true, true]);
    // The export right is still granted, but a closed page blocks its actions.
    expect(may("cashier", "export", false, { pos_cashier_sidebar: { Products: false } })).toBe(false);
    expect(allowsFeature(access(null), null, "Products", "export")).toBe(false);
  });
});
