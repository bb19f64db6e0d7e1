/*
 * Turns key presses anywhere on the sale screen into its actions, as far as the cashier's
 * permissions and the goods on the bill allow. The shop's own keys go through
 * `usePosKeyboardShortcuts`, which gets a table of actions where one that isn't allowed is false.
 * Enter is listened for separately: one listener closes the receipt, the other completes the sale.
 * Where the first takes the event, it does so in the capture phase and ends it there, so that one
 * Enter doesn't close a receipt and sell the next bill as well.
 */
import { useEffect, useEffectEvent } from "react";
import { flushSync } from "react-dom";
import { useNavigate } from "react-router";
import type { PosAction } from "../../core/settings";
import { POPUP_SURFACES } from "../../kit";
import { focusCartFilter } from "../cartView/cartPlaces";
import type { SaleScreen } from "../draft/SaleScreenContext";
import { type SaleDraft, type SaleNow, useIsSaleBegun, useSaleDraft } from "../draft/saleDraft";
import { INVOICE_NAME } from "../receipt/InvoiceDialog";
import { fieldOf, isPopupOnTop } from "./openPopups";
import type { Checkout } from "./useCheckout";
import { usePosKeyboardShortcuts } from "./usePosKeyboardShortcuts";
import type { useScreenPopups } from "./useScreenPopups";

interface Inputs {
  screen: SaleScreen;
  isActive: boolean;
  sale: SaleNow;
  leftView: SaleDraft["leftView"];
  /** Something else has the keys, or all but this one. */
  isHeldBack(action?: PosAction): boolean;
  select(cartId: string): void;
  /** Answers whether there is a current line. */
  removeCurrent(): boolean;
  whenScanned: Checkout["whenScanned"];
  popups: ReturnType<typeof useScreenPopups>;
}

/** Everything that the keyboard does on the whole screen. */
export function usePosScreenKeys(inputs: Inputs): void {
  const { screen, isActive, sale, leftView, isHeldBack, select, whenScanned, popups } = inputs;
  const { permissions, hasGoods, focusSearch } = screen;
  const isBegun = useIsSaleBegun();
  const navigate = useNavigate();
  // False on an empty bill, so Enter completes nothing there. The shop's key for it reaches
  // further: it also goes through where goods were refused.
  const checkout = hasGoods && screen.handleCheckout;
  const [refused] = useSaleDraft("refused");
  const showCart = () => {
    sale.set("leftView", "cart");
    focusSearch();
  };

  usePosKeyboardShortcuts({
    isActive,
    isHeldBack,
    putAway: popups.putAway,
    actions: {
      browseProducts: () => sale.set("leftView", "products"),
      cartView: showCart,
      search() {
        select("");
        showCart();
      },
      findCart() {
        // Both changes are drawn before the cursor is moved; otherwise the filter of a cart that
        // isn't in view yet couldn't take it.
        flushSync(() => {
          select("");
          sale.set("leftView", "cart");
        });
        focusCartFilter();
      },
      // While a saved bill is edited it says why that can't be held.
      hold: (permissions.canHoldOrder || screen.isEditing) && screen.handleHold,
      heldPanel: permissions.canHoldOrder && (() => popups.setHeldOpen(true)),
      discount:
        permissions.canApplyOrderDiscount &&
        hasGoods &&
        (() => {
          // With the old discount selected, the next digits replace it.
          screen.discountField.current?.focus();
          screen.discountField.current?.select();
        }),
      toggleTax:
        permissions.canToggleTax && hasGoods && (() => whenScanned(() => screen.setTaxed(!sale.get("cartTaxEnabled")))),
      split: permissions.canSplitPayment && hasGoods && (() => sale.set("showSplit", true)),
      clearCart: permissions.canClearCart && isBegun && screen.clearSale,
      return: permissions.canProcessReturn && screen.openReturn,
      orderHistory: permissions.canViewOrderHistory && (() => navigate("/pos/orders")),
      // It says that nothing is sold where all was refused.
      checkout: checkout || (refused.length > 0 && screen.handleCheckout),
    },
    removeCurrent: permissions.canDeleteCartItem && leftView === "cart" && inputs.removeCurrent,
  });

  const closeByEnter = useEffectEvent((event: KeyboardEvent) => {
    // An Enter that confirms composed text, as with an input method, isn't meant for the receipt.
    if (event.key !== "Enter" || event.isComposing || !isPopupOnTop(INVOICE_NAME)) return;
    // What is typed under it is the next customer's: the Enter of a scan puts the article on the bill.
    if (fieldOf(event.target)?.closest(POPUP_SURFACES) === null) return popups.closeReceipt();
    // From here on the Enter belongs to the receipt: neither a focused button nor the listener
    // that completes the sale gets it. A held key is swallowed too, as the check for repeats comes
    // after, but it closes nothing.
    event.preventDefault();
    event.stopPropagation();
    if (event.repeat) return;
    popups.closeReceipt();
    focusSearch();
  });
  useEffect(() => {
    if (!isActive || !popups.isReceiptOpen) return;
    document.addEventListener("keydown", closeByEnter, { capture: true });
    return () => document.removeEventListener("keydown", closeByEnter, { capture: true });
  }, [isActive, popups.isReceiptOpen]);

  const completeByEnter = useEffectEvent((event: KeyboardEvent) => {
    if (event.key !== "Enter" || event.shiftKey || event.ctrlKey || event.metaKey || event.repeat) return;
    const focused = document.activeElement;
    // A field, a button or a link has its own use for Enter. If the shop has put one of its
    // actions on Enter, that listener was added first and has prevented the default, so the action
    // isn't followed by a sale.
    if (event.defaultPrevented || fieldOf(focused) || focused?.closest("button, a, [role=button]") || isHeldBack())
      return;
    if (checkout) checkout();
  });
  useEffect(() => {
    if (!isActive) return;
    document.addEventListener("keydown", completeByEnter);
    return () => document.removeEventListener("keydown", completeByEnter);
  }, [isActive]);
}
