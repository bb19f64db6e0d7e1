import type { ReactNode } from "react";
import { matchRoutes, type RouteObject } from "react-router";
import { LazyScreen } from "../kit";
import { movedTo } from "./navigation";

/** Every address of the signed-in area. One without a screen has no sidebar entry and cannot be opened. */
const SCREENS: Record<string, ReactNode> = {
  "/": null,
  "/pos": <LazyScreen load={() => import("../../sale/screen/POSSales").then((area) => area.POSSales)} />,
  "/sales-history": null,
  "/products": (
    <LazyScreen load={() => import("../../catalogue/list/ProductManagement").then((area) => area.ProductManagement)} />
  ),
  "/products/add": (
    <LazyScreen load={() => import("../../catalogue/form/AddProduct").then((area) => area.AddProduct)} />
  ),
  "/products/edit/:id": (
    <LazyScreen load={() => import("../../catalogue/form/EditProduct").then((area) => area.EditProduct)} />
  ),
  "/inventory": null,
  "/inventory/adjustment": (
    <LazyScreen load={() => import("../../stock/adjustment/StockAdjustment").then((area) => area.StockAdjustment)} />
  ),
  "/inventory/stock-audit": null,
  "/purchases": null,
  "/purchases/new": null,
  "/customers": <LazyScreen load={() => import("../../customers/list/Customers").then((area) => area.Customers)} />,
  "/customers/:id/ledger": (
    <LazyScreen load={() => import("../../customers/ledger/CustomerLedger").then((area) => area.CustomerLedger)} />
  ),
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
  "/stock-movement": (
    <LazyScreen load={() => import("../../stock/timeline/StockMovement").then((area) => area.StockMovement)} />
  ),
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
