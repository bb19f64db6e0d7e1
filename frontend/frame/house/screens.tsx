import type { ReactNode } from "react";
import { matchRoutes, type RouteObject } from "react-router";
import { LazyScreen } from "../kit";
import { movedTo } from "./navigation";

/** Every address of the signed-in area. One without a screen has no sidebar entry and cannot be opened. */
const SCREENS: Record<string, ReactNode> = {
  "/": null,
  "/pos": null,
  "/sales-history": null,
  "/products": null,
  "/products/add": null,
  "/products/edit/:id": null,
  "/inventory": null,
  "/inventory/adjustment": null,
  "/inventory/stock-audit": null,
  "/purchases": null,
  "/purchases/new": null,
  "/customers": null,
  "/customers/:id/ledger": null,
  "/suppliers": null,
  "/suppliers/:id/ledger": null,
  "/reports": null,
  "/settings": <LazyScreen load={() => import("../../settings/Settings").then((area) => area.Settings)} />,
  "/pos/orders": null,
  "/barcode-designer": null,
  "/receipt-designer": null,
  "/inventory/print-labels": null,
  "/employees": null,
  "/expenses": null,
  "/cash-book": null,
  "/recent-sales": null,
  "/stock-movement": null,
  "/data-import": null,
  "/backup": null,
  "/activity-log": <LazyScreen load={() => import("../../access/ActivityLog").then((area) => area.ActivityLog)} />,
  "/day-close": null,
};

export const screenRoutes: RouteObject[] = Object.entries(SCREENS).flatMap(([path, element]) =>
  element ? { path, element } : [],
);

/** Whether an address shows anything. */
export function hasScreen(path: string): boolean {
  return matchRoutes(screenRoutes, movedTo(path) ?? path) !== null;
}
