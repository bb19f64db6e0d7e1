import { useEffect, useEffectEvent, useLayoutEffect, useMemo, useRef, useState } from "react";
import { useNavigate } from "react-router";
import { withTime } from "../../../shared/day/recordTime";
import { useProducts } from "../../catalogue";
import { useAuth } from "../../core/auth";
import { getScaleBarcode, type PosAction, useGodownSettings } from "../../core/settings";
import { useShop } from "../../core/shopServer/useShop";
import { showToast } from "../../core/showToast";
import { useWorkTabActive } from "../../kit";
import { pendingExchangeCredit } from "../../returns";
import { editProducts } from "../billEdit/editProducts";
import { useBillEdit } from "../billEdit/useBillEdit";
import { cartIdOf } from "../cart/lines";
import { focusCartLine } from "../cartView/cartPlaces";
import { PosCartContext } from "../draft/PosCartContext";
import type { SaleScreen } from "../draft/SaleScreenContext";
import { isAtCreditRate, saleCustomer } from "../draft/saleCustomer";
import { EMPTY_SALE, type SaleDraft, useSaleDraft } from "../draft/saleDraft";
import { useHeldBills } from "../held/useHeldBills";
import { useLineRemoval } from "../held/useLineRemoval";
import { resolveScan } from "../scan/resolveScan";
import { useReadyLookups } from "../scan/useReadyLookups";
import { cartOperations } from "./cartOperations";
import { withDeliveries, withoutDeliveries } from "./godownDelivery";
import { hasSameLines } from "./hasSameLines";
import { isPopupOpen } from "./openPopups";
import { SaleLayout } from "./SaleLayout";
import { SalePopups } from "./SalePopups";
import { useCheckout } from "./useCheckout";
import { usePosIdleSearchFocus } from "./usePosIdleSearchFocus";
import { usePosScreenKeys } from "./usePosScreenKeys";
import { useProductPick } from "./useProductPick";
import { useSaleState } from "./useSaleState";
import { useScanner } from "./useScanner";
import { useScreenPopups } from "./useScreenPopups";
import { useSearchFocus } from "./useSearchFocus";
import "./saleScreen.css";

/** Where the shop sells. */
export function POSSales() {
  const { user, isShared, posPermissions } = useAuth();
  const isActive = useWorkTabActive();
  const navigate = useNavigate();
  const { products: stored, loading } = useProducts();
  const godown = useGodownSettings();
  const state = useSaleState();
  const { sale, cart, billEditing, isEditing, customer, permissions, exchange, setExchange, hasTax } = state;
  const products = useMemo(() => editProducts(stored, billEditing), [stored, billEditing]);
  useReadyLookups(products);
  const [leftView, setLeftView] = useSaleDraft("leftView");
  const [showSplit] = useSaleDraft("showSplit");
  const [selectedId, select] = useState("");
  const [box, focusBox] = useSearchFocus();
  const discountField = useRef<HTMLInputElement>(null);
  const popups = useScreenPopups();
  const cashier = user?.name || "Unknown";

  const hasGodown = godown.enabled && !isEditing;
  useLayoutEffect(() => {
    if (isEditing) return;
    const placed = godown.enabled ? withDeliveries(cart, products) : withoutDeliveries(cart);
    if (placed !== cart) sale.set("cart", placed);
  }, [isEditing, godown.enabled, sale, cart, products]);

  const focusSearch = () => {
    setLeftView("cart");
    focusBox();
  };
  const emptySale = () => {
    for (const [key, value] of Object.entries(EMPTY_SALE)) sale.set(key as keyof SaleDraft, value);
    removal.dismissUndo();
  };

  /** A change that was recovered, here or on another screen, can have left a credit or used it. */
  const findExchange = () => {
    if (isShared) setExchange(pendingExchangeCredit());
  };
  const findExchangeAgain = useEffectEvent(findExchange);
  useEffect(() => {
    if (isActive) findExchangeAgain();
  }, [isActive]);
  const shop = useShop("accounts", {
    recoversSales: true,
    recovered({ order }) {
      findExchange();
      if (!order) return;
      popups.showReceipt(withTime(order));
      // The next customer's goods may be in the cart by now.
      if (isEditing || hasSameLines(order.items, sale.get("cart"))) emptySale();
    },
  });

  const checkout = useCheckout({
    permissions,
    seller: { cashier, canCreditSale: posPermissions.canCreditSale === true, ...(isShared && { shop }) },
    saleNow: () => ({
      cart: sale.get("cart"),
      discountInput: sale.get("discountInput"),
      hasTax,
      showSplit: sale.get("showSplit"),
      splitAmounts: sale.get("splitAmounts"),
      paymentMethod: sale.get("activePaymentMethod"),
      wholesale: sale.get("wholesale"),
      exchange,
      account: saleCustomer(sale.get("account"), state.customerSales),
      kissanCard: sale.get("kissanCard"),
      receiving: sale.get("receiving"),
      products,
    }),
    setExchange,
    clearSale: emptySale,
    showReceipt: popups.showReceipt,
  });
  const { isSaving, whenFree, saveAlone, isComplete } = checkout;
  const edit = useBillEdit({
    products: loading ? undefined : stored,
    hasExchange: exchange !== null,
    clearSale: emptySale,
    showReceipt: popups.showReceipt,
    saveAlone,
    shop,
  });
  const handleCheckout = isEditing ? edit.openReview : checkout.handleCheckout;

  const clearSale = () => {
    if (!isSaving()) emptySale();
  };
  const held = useHeldBills({
    permissions,
    isEditing,
    customer,
    isSaving,
    clearSale,
    focusSearch,
    isPanelOpen: popups.isHeldOpen,
    setPanelOpen: popups.setHeldOpen,
  });
  const lines = cartOperations({
    sale,
    permissions,
    godown,
    atCreditRate: () => isAtCreditRate(saleCustomer(sale.get("account"), state.customerSales)),
    tradeOffers: state.tradeOffers,
    select,
    isSaving,
    whenFree,
  });
  const removal = useLineRemoval({
    permissions,
    selectedId,
    select,
    isSaving,
    focusSearch,
    putBack: lines.putBack,
  });
  const pick = useProductPick({ canEditCart: permissions.canEditCart, addToCart: lines.addToCart, focusSearch });
  const notFound = (code: string) => showToast.error(`Nothing found for ${code}.`);
  const notReady = loading ? () => showToast.error("Products are still loading. Scan again in a moment.") : undefined;

  useScanner({
    isActive: isActive && !popups.isReturnOpen,
    box,
    isCode: (text) => resolveScan(text, products, getScaleBarcode()) !== undefined,
    onScan(code, isInFilter) {
      const scan = resolveScan(code, products, getScaleBarcode());
      if (isInFilter && scan && focusCartLine(cartIdOf(scan.product))) return;
      // The next customer's goods put the last receipt away; any other popup stays, with the cursor in it.
      if (popups.isReceiptOpen || !isPopupOpen()) focusSearch();
      popups.closeReceipt();
      edit.closeReview();
      if (scan) lines.addToCart(scan.product, scan.qty);
      else if (notReady) notReady();
      else notFound(code);
    },
  });

  // The split payment has its keys to itself, but for the one that completes the sale. Without lines it isn't there.
  const isHeldBack = (action?: PosAction) => (showSplit && cart.length > 0 && action !== "checkout") || isPopupOpen();
  usePosScreenKeys({
    isActive,
    sale,
    permissions,
    isEditing,
    hasLines: cart.length > 0,
    leftView,
    isHeldBack,
    selectedId,
    select,
    isComplete,
    isReceiptOpen: popups.isReceiptOpen,
    closeReceipt: popups.closeReceipt,
    discountField,
    removeItem: removal.removeItem,
    clearSale,
    focusSearch,
    handleCheckout,
    handleHold: held.handleHold,
    openHeldOrders: () => popups.setHeldOpen(true),
    openReturn: () => popups.setReturnOpen(true),
  });
  usePosIdleSearchFocus({ isActive, isCartShown: leftView === "cart", isHeldBack, box });

  const screen: SaleScreen = {
    figures: state.figures,
    taxEnabled: state.taxEnabled,
    taxRate: state.taxRate,
    customer,
    exchange,
    setExchange,
    permissions,
    isEditing,
    isComplete,
    cashier,
    heldCount: held.heldOrders.length,
    discountField,
    clearSale,
    handleCheckout: permissions.canCompleteSale ? handleCheckout : undefined,
    handleHold: held.handleHold,
    openReturn: () => popups.setReturnOpen(true),
    openOrders: () => navigate("/pos/orders"),
    focusSearch,
    showReceipt: popups.showReceipt,
  };

  return (
    <PosCartContext
      value={{
        selectedId,
        select,
        trade: lines.trade,
        godown: hasGodown ? lines.setLineGodown : undefined,
      }}
    >
      <div className="sale-screen">
        {edit.bar}
        {edit.review}
        {(customer?.credit || shop.pending || isEditing) && shop.panel}
        <SaleLayout
          screen={screen}
          leftView={leftView}
          box={box}
          selectedId={selectedId}
          products={products}
          notReady={notReady}
          notFound={notFound}
          pick={pick}
          add={lines.addToCart}
          lastReceipt={popups.receipt}
          openSheet={() => popups.setSheetOpen(true)}
          cart={cart}
          removeItem={permissions.canDeleteCartItem ? removal.removeItem : undefined}
          updateQty={lines.updateQty}
          setQty={lines.setQty}
        >
          {removal.toast}
          <SalePopups {...{ popups, held, cart, products }} updateQty={lines.updateQty} />
          {held.question}
          {pick.question}
        </SaleLayout>
      </div>
    </PosCartContext>
  );
}
