/*
 * Pins down how rights turn into sidebar entries, which addresses a role may open, and which entry
 * an address marks. The initials of a shop are checked here as well.
 */
import { expect, test } from "vitest";
import type { PageName } from "../../../shared/people/roles";
import { activeNavPath, mayOpen, navItemsFor } from "./navigation";
import { shopInitials } from "./shopInitials";

/**
 * Gives the same kind of function as the canAccess that the navigation asks, true for the named
 * pages only.
 */
const roleWith =
  (...pages: PageName[]) =>
  (page: PageName) =>
    pages.includes(page);

test("a role sees its pages, and opens what lies within them", () => {
  // The result follows the sidebar and not the order of the rights, so the two pages below come
  // back swapped.
  const entries = (...pages: PageName[]) => navItemsFor(roleWith(...pages)).map(({ page }) => page);
  expect(entries("Stock Movement", "POS Sales")).toEqual(["POS Sales", "Stock Movement"]);
  // The inventory screen leads to the movements.
  expect(entries("Inventory", "Stock Movement")).toEqual(["Inventory"]);
  expect(entries("Backup")).toEqual(["Settings"]);

  // The longest route decides: "/inventory/stock-audit" asks for Stock Audit, and the right to
  // Inventory doesn't help. "/positions" isn't within "/pos", since a slash must follow.
  const opened: [PageName, string, boolean][] = [
    ["Inventory", "/inventory/adjustment", true],
    ["Inventory", "/inventory/stock-audit", false],
    ["Stock Audit", "/inventory/stock-audit", true],
    ["POS Sales", "/recent-sales", true],
    ["POS Sales", "/pos/orders", false],
    ["POS Sales", "/positions", false],
    ["Dashboard", "/", true],
    ["Dashboard", "/nowhere", false],
    ["Backup", "/backup", true],
    ["Backup", "/settings", true],
    ["Settings: Barcode", "/settings?tab=barcode", true],
    ["Inventory", "/inventory/print-labels?variants=7", false],
    ["Purchases", "/inventory/add-stock", false],
  ];
  // The path stands on both sides so that a failure names its address.
  for (const [page, path, isAllowed] of opened)
    expect([path, mayOpen(roleWith(page), path)]).toEqual([path, isAllowed]);
});

test("an address marks the closest entry", () => {
  const paths = ["/", "/pos/orders", "/inventory/stock-audit", "/inventory/adjustment", "/recent-sales"];
  expect(paths.map(activeNavPath)).toEqual(["/", "/pos/orders", "/inventory/stock-audit", "/inventory", undefined]);
});

test("a shop without a logo has its initials", () => {
  expect(["  green  valley traders", "Rahat"].map(shopInitials)).toEqual(["GV", "R"]);
});
