/*
 * Maps each address of the signed-in area to a screen whose code is imported only when its loader
 * is called, then turns that map into the flat route list that the router takes. The same list
 * answers `hasScreen`, so a link check and the router cannot disagree about which addresses exist.
 * The sale screen's loader stands apart because it has two users: the "/pos" entry and
 * `fetchSaleScreen`, which starts the import ahead of time. A failed early fetch is swallowed
 * there, so its promise resolves to undefined instead of rejecting.
 */
import type { ReactNode } from "react";
import { matchRoutes, type RouteObject } from "react-router";
import { fetchScreen, LazyScreen } from "../../kit";
import { movedTo } from "./navigation";

/**
 * Picks the named export out of the module, so renaming `POSSales` there means changing it here
 * too. Both the early fetch and the "/pos" entry go through this one function: once the import has
 * succeeded, a later call resolves to the same module.
 */
const loadSale = () => import("../../sale/screen/POSSales").then((area) => area.POSSales);

/** For whoever sells: the first scan can follow the press that opens the sale within a moment. */
export const fetchSaleScreen = () => fetchScreen(loadSale).catch(() => undefined);

/** Every address of the signed-in area. One without a screen has no sidebar entry and cannot be opened. */
const SCREENS: Record<string, ReactNode> = {
  "/": <LazyScreen load={() => import("../../reports/dashboard/Dashboard").then((area) => area.Dashboard)} />,
  "/pos": <LazyScreen load={loadSale} />,
  "/sales-history": (
    <LazyScreen load={() => import("../../returns/history/SalesHistory").then((area) => area.SalesHistory)} />
  ),
  "/products": (
    <LazyScreen load={() => import("../../catalogue/list/ProductManagement").then((area) => area.ProductManagement)} />
  ),
  "/products/add": (
    <LazyScreen load={() => import("../../catalogue/form/AddProduct").then((area) => area.AddProduct)} />
  ),
  "/products/edit/:id": (
    <LazyScreen load={() => import("../../catalogue/form/EditProduct").then((area) => area.EditProduct)} />
  ),
  "/inventory": <LazyScreen load={() => import("../../stock/inventory/Inventory").then((area) => area.Inventory)} />,
  "/inventory/adjustment": (
    <LazyScreen load={() => import("../../stock/adjustment/StockAdjustment").then((area) => area.StockAdjustment)} />
  ),
  "/inventory/stock-audit": (
    <LazyScreen load={() => import("../../stock/audit/StockAudit").then((area) => area.StockAudit)} />
  ),
  "/purchases": <LazyScreen load={() => import("../../purchases/list/Purchases").then((area) => area.Purchases)} />,
  "/purchases/new": (
    <LazyScreen load={() => import("../../purchases/form/NewPurchase").then((area) => area.NewPurchase)} />
  ),
  "/customers": <LazyScreen load={() => import("../../customers/list/Customers").then((area) => area.Customers)} />,
  "/customers/:id/ledger": (
    <LazyScreen load={() => import("../../customers/ledger/CustomerLedger").then((area) => area.CustomerLedger)} />
  ),
  "/suppliers": (
    <LazyScreen load={() => import("../../purchases/suppliers/Suppliers").then((area) => area.Suppliers)} />
  ),
  "/suppliers/:id/ledger": (
    <LazyScreen load={() => import("../../purchases/suppliers/SupplierLedger").then((area) => area.SupplierLedger)} />
  ),
  "/reports": <LazyScreen load={() => import("../../reports/screen/Reports").then((area) => area.Reports)} />,
  "/settings": <LazyScreen load={() => import("../../settings/Settings").then((area) => area.Settings)} />,
  "/pos/orders": (
    <LazyScreen load={() => import("../../returns/orders/OrdersHistory").then((area) => area.OrdersHistory)} />
  ),
  "/barcode-designer": (
    <LazyScreen load={() => import("../../labels/designer/BarcodeDesigner").then((area) => area.BarcodeDesigner)} />
  ),
  "/receipt-designer": (
    <LazyScreen load={() => import("../../printing/designer/ReceiptDesigner").then((area) => area.ReceiptDesigner)} />
  ),
  "/inventory/print-labels": (
    <LazyScreen load={() => import("../../labels/selection/PrintLabels").then((area) => area.PrintLabels)} />
  ),
  "/employees": <LazyScreen load={() => import("../../staff/Employees").then((area) => area.Employees)} />,
  "/expenses": <LazyScreen load={() => import("../../cash/expenses/ShopExpenses").then((area) => area.ShopExpenses)} />,
  "/cash-book": <LazyScreen load={() => import("../../cash/cashBook/CashBook").then((area) => area.CashBook)} />,
  "/recent-sales": (
    <LazyScreen load={() => import("../../returns/history/RecentSales").then((area) => area.RecentSales)} />
  ),
  "/stock-movement": (
    <LazyScreen load={() => import("../../stock/timeline/StockMovement").then((area) => area.StockMovement)} />
  ),
  "/data-import": <LazyScreen load={() => import("../../import/DataImport").then((area) => area.DataImport)} />,
  "/backup": <LazyScreen load={() => import("../../backup/screen/Backup").then((area) => area.Backup)} />,
  "/activity-log": (
    <LazyScreen load={() => import("../../access/activity/ActivityLog").then((area) => area.ActivityLog)} />
  ),
  "/day-close": <LazyScreen load={() => import("../../cash/dayClose/DayClose").then((area) => area.DayClose)} />,
};

/**
 * Returning an empty array from `flatMap` drops an entry, so an address whose element is null
 * stays in the map but gets no route, and `hasScreen` is then false for it. The order of entries
 * carries no weight, as the router ranks matches by how specific they are: "/pos/orders" is not
 * caught by "/pos".
 */
export const screenRoutes: RouteObject[] = Object.entries(SCREENS).flatMap(([path, element]) =>
  element ? { path, element } : [],
);

/** Whether an address shows anything. */
export function hasScreen(path: string): boolean {
  // An address that `movedTo` translates is checked under its new form, any other as it is.
  // Matching uses route patterns rather than map keys, so "/products/edit/7" is found through
  // "/products/edit/:id", while a plain lookup in the map would miss it. `matchRoutes` gives null
  // when nothing fits.
  return matchRoutes(screenRoutes, movedTo(path) ?? path) !== null;
}
