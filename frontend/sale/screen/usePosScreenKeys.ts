import { useEffect, useEffectEvent } from "react";
import { flushSync } from "react-dom";
import { useNavigate } from "react-router";
import type { PosAction } from "../../core/settings";
import { focusCartFilter } from "../cartView/cartPlaces";
import type { SaleScreen } from "../draft/SaleScreenContext";
import type { SaleDraft, SaleNow } from "../draft/saleDraft";
import type { HeldBills } from "../held/useHeldBills";
import { INVOICE_NAME } from "../receipt/InvoiceDialog";
import { fieldOf, isPopupOnTop } from "./openPopups";
import { usePosKeyboardShortcuts } from "./usePosKeyboardShortcuts";

type ScreenParts = "permissions" | "isEditing" | "discountField" | "isComplete" | "clearSale" | "openReturn";

interface Inputs extends Pick<SaleScreen, ScreenParts> {
  isActive: boolean;
  sale: SaleNow;
  hasLines: boolean;
  leftView: SaleDraft["leftView"];
  /** Something else has the keys, or all but this one. */
  isHeldBack(action?: PosAction): boolean;
  selectedId: string;
  select(cartId: string): void;
  removeItem(cartId: string): void;
  focusSearch(): void;
  handleCheckout(): void;
  handleHold: HeldBills["handleHold"];
  openHeldOrders(): void;
  isReceiptOpen: boolean;
  closeReceipt(): void;
}

/** Everything that the keyboard does on the whole screen. */
export function usePosScreenKeys(screen: Inputs): void {
  const { isActive, sale, permissions, hasLines, leftView, isHeldBack, selectedId, select, focusSearch } = screen;
  const navigate = useNavigate();
  const maySell = permissions.canCompleteSale && hasLines && !screen.isComplete;
  const showCart = () => {
    sale.set("leftView", "cart");
    focusSearch();
  };

  usePosKeyboardShortcuts({
    isActive,
    isHeldBack,
    actions: {
      browseProducts: () => sale.set("leftView", "products"),
      cartView: showCart,
      search() {
        select("");
        showCart();
      },
      findCart() {
        flushSync(() => {
          select("");
          sale.set("leftView", "cart");
        });
        focusCartFilter();
      },
      // While a saved bill is edited it says why that can't be held.
      hold: (permissions.canHoldOrder || screen.isEditing) && screen.handleHold,
      heldPanel: permissions.canHoldOrder && screen.openHeldOrders,
      discount:
        permissions.canApplyOrderDiscount &&
        hasLines &&
        (() => {
          screen.discountField.current?.focus();
          screen.discountField.current?.select();
        }),
      toggleTax: permissions.canToggleTax && (() => sale.set("cartTaxEnabled", (isOn) => !isOn)),
      split: permissions.canSplitPayment && hasLines && (() => sale.set("showSplit", true)),
      clearCart: permissions.canClearCart && hasLines && screen.clearSale,
      return: permissions.canProcessReturn && screen.openReturn,
      orderHistory: permissions.canViewOrderHistory && (() => navigate("/pos/orders")),
      checkout: maySell && screen.handleCheckout,
    },
    removeCurrent:
      permissions.canDeleteCartItem &&
      selectedId !== "" &&
      leftView === "cart" &&
      (() => screen.removeItem(selectedId)),
  });

  const closeByEnter = useEffectEvent((event: KeyboardEvent) => {
    if (event.key !== "Enter" || event.isComposing || !isPopupOnTop(INVOICE_NAME)) return;
    event.preventDefault();
    event.stopPropagation();
    if (event.repeat) return;
    screen.closeReceipt();
    focusSearch();
  });
  useEffect(() => {
    if (!isActive || !screen.isReceiptOpen) return;
    document.addEventListener("keydown", closeByEnter, { capture: true });
    return () => document.removeEventListener("keydown", closeByEnter, { capture: true });
  }, [isActive, screen.isReceiptOpen]);

  const completeByEnter = useEffectEvent((event: KeyboardEvent) => {
    if (event.key !== "Enter" || event.shiftKey || event.ctrlKey || event.metaKey || event.repeat) return;
    const focused = document.activeElement;
    if (event.defaultPrevented || fieldOf(focused) || focused?.closest("button, a, [role=button]") || isHeldBack())
      return;
    if (maySell) screen.handleCheckout();
  });
  useEffect(() => {
    if (!isActive) return;
    document.addEventListener("keydown", completeByEnter);
    return () => document.removeEventListener("keydown", completeByEnter);
  }, [isActive]);
}
