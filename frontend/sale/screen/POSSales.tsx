/*
 * Puts the sale screen together: the draft of the bill, the cart, checkout, held orders, scanner
 * and keys are joined here and handed to the layout. They share `sale`, which callbacks read at
 * the moment they run, because a key or scan can come while the bill before is still being saved.
 * Such work is put off with `whenFree`, `whenScanned` or `whenNext` and then acts on the next
 * bill. Once a bill is sold, the `clearSale` given to the checkout sorts what belonged to it from
 * what was entered since.
 */
import { useLayoutEffect, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { useNavigate } from "react-router";
import { splitSum } from "../../../shared/sale/billFigures";
import { ratesOf } from "../../../shared/sale/prices";
import { useAuth } from "../../core/auth";
import type { PosAction } from "../../core/settings";
import { showFailure } from "../../core/showFailure";
import { useWorkTabActive } from "../../kit";
import { useBillEdit } from "../billEdit/useBillEdit";
import { cartOperations } from "../cart/cartOperations";
import { cartIdOf } from "../cart/lines";
import { cartQuantityFields, focusCartLine, focusInView } from "../cartView/cartPlaces";
import { mayCustomerGo } from "../checkout/checkSale";
import { checkUnread } from "../checkout/checkUnread";
import { placeOf, type StopPlace } from "../checkout/question";
import { PosCartContext } from "../draft/PosCartContext";
import type { SaleScreen } from "../draft/SaleScreenContext";
import { isAtCreditRate, saleCustomer } from "../draft/saleCustomer";
import { EMPTY_SALE, type SaleDraft, takeSearch, useSaleDraft } from "../draft/saleDraft";
import { termsSince } from "../draft/termsSince";
import { clearSale } from "../held/clearSale";
import { fromHold } from "../held/fromHold";
import { heldOrderOf } from "../held/heldOrders";
import { useHeldOrders } from "../held/useHeldOrders";
import { useLineRemoval } from "../held/useLineRemoval";
import { useSettledBills } from "../held/useSettledBills";
import { useUndo } from "../held/useUndo";
import { useTaxSwitch } from "../payment/useTaxSwitch";
import { nextChosen } from "../scan/refusedGoods";
import { waitingQuantity } from "../scan/resolveScan";
import { useGoodsByCode } from "../scan/useGoodsByCode";
import { leadTo } from "./leadTo";
import { isPopupOpen, isTellingOnTop } from "./openPopups";
import { SaleLayout } from "./SaleLayout";
import { SalePopups } from "./SalePopups";
import { StopCard } from "./StopCard";
import { isSaleSaving } from "./saveAlone";
import { focusStopText, stopNow } from "./stop";
import { commitTypedQuantity } from "./typedQuantity";
import { useCheckout } from "./useCheckout";
import { usePosIdleSearchFocus } from "./usePosIdleSearchFocus";
import { usePosScreenKeys } from "./usePosScreenKeys";
import { useProductPick } from "./useProductPick";
import { useRecoveredSale } from "./useRecoveredSale";
import { useSaleFigures } from "./useSaleFigures";
import { useSaleGoods } from "./useSaleGoods";
import { useSaleState } from "./useSaleState";
import { useScanner } from "./useScanner";
import { useScreenPopups } from "./useScreenPopups";
import { useSearchFocus } from "./useSearchFocus";
import "./saleScreen.css";

/** What works on the bill does so, too, where that has stopped. All other keys can be the next customer's. */
const AT_STOP: ReadonlySet<PosAction> = new Set(["checkout", "discount", "toggleTax", "split", "hold", "clearCart"]);

/** Where the shop sells. */
export function POSSales() {
  const { user, isShared, posPermissions } = useAuth();
  const isActive = useWorkTabActive();
  const navigate = useNavigate();
  const state = useSaleState();
  const { sale, cart, isEditing, customer, permissions, exchange, exchanging } = state;
  const { products, loading, error, godown, sayMissing } = useSaleGoods(state);
  const [leftView, setLeftView] = useSaleDraft("leftView");
  const [showSplit] = useSaleDraft("showSplit");
  const [typedQuantity] = useSaleDraft("typedQuantity");
  const [selectedId, select] = useState("");
  const [box, focusBox] = useSearchFocus();
  const discountField = useRef<HTMLInputElement>(null);
  const popups = useScreenPopups();
  const { showReceipt } = popups;
  const undo = useUndo();
  const cashier = user?.name || "Unknown";

  const focusSearch = () => {
    setLeftView("cart");
    focusBox();
  };
  // Sets back every field that `EMPTY_SALE` lists; one that is absent there would stay for the
  // next customer. The offer to undo goes too, as it belongs to the bill that is gone.
  const emptySale = () => {
    for (const [key, value] of Object.entries(EMPTY_SALE)) sale.set(key as keyof SaleDraft, value);
    undo.dismiss();
  };
  const endSale = () => {
    takeSearch(sale);
    emptySale();
  };

  // Checkout, bill editing and Hold all come here when something stops them, to bring the cashier
  // to the field or line in question.
  const goBackTo = (place: StopPlace | undefined) =>
    leadTo(place, {
      ...{ discountField, focusSearch },
      showLine(cartId) {
        setLeftView("cart");
        select(cartId);
      },
    });

  const shop = useRecoveredSale({ exchanging, showReceipt });
  const setTaxed = useTaxSwitch(sale, shop);
  // A function and not a value, so that a sale which has waited gets the customer of the moment it
  // is completed.
  const customerNow = () => saleCustomer(sale.get("account"), state.customerSales);
  const checkout = useCheckout({
    permissions,
    seller: { cashier, canCreditSale: posPermissions.canCreditSale === true, ...(isShared && { shop }) },
    // A sale that has waited is completed by a screen that can have been left since, and still knows the one before.
    saleNow: () => ({
      cart: sale.get("cart"),
      discountInput: sale.get("discountInput"),
      hasTax: state.taxEnabled && sale.get("cartTaxEnabled"),
      showSplit: sale.get("showSplit"),
      splitAmounts: sale.get("splitAmounts"),
      paymentMethod: sale.get("activePaymentMethod"),
      wholesale: sale.get("wholesale"),
      exchange: sale.get("usedExchange") && exchange,
      account: customerNow(),
      kissanCard: sale.get("kissanCard"),
      receiving: sale.get("receiving"),
      searchedFor: sale.get("searchedFor"),
      formerCustomer: sale.get("formerCustomer"),
      addingCustomer: sale.get("addingCustomer"),
      ...(sale.get("heldId") && { fromHold: fromHold(sale) }),
      // The bill as a held order, signed with who leaves it, which the held orders show as “left
      // by”.
      asHeld() {
        const used = sale.get("usedExchange") && exchange;
        const bill = heldOrderOf(sale, { customer: customerNow(), exchanging: { used } }, new Date());
        return { bill: { ...bill, leftBy: { id: String(user?.id), name: cashier } }, from: fromHold(sale) };
      },
      products,
    }),
    exchanging,
    dismissUndo: undo.dismiss,
    leadTo: goBackTo,
    // `sold` is the sale as it was completed. A field that still equals it belonged to that bill
    // and is emptied; one that differs was entered since and is kept. Whatever is to survive has
    // to be read before `emptySale` and set again after it.
    clearSale(sold, isNextHere) {
      // Who was looked for or added while the bill was saved is the next customer, as is who has begun an exchange.
      const searchedFor = sale.get("searchedFor") === sold.searchedFor ? null : sale.get("searchedFor");
      const addingCustomer = sale.get("addingCustomer") === sold.addingCustomer ? "" : sale.get("addingCustomer");
      const usedExchange = sale.get("usedExchange");
      // Noted first, because emptying the cart can take the focused element out of the page, and
      // the browser then reports the body instead.
      const focused = document.activeElement;
      // Has to come before `emptySale`, while the line and the number typed for it are still
      // there.
      commitTypedQuantity();
      // So is money that was typed since, and isn't received yet.
      const [payer, receiving] = [sale.get("account"), sale.get("receiving")];
      // Works by comparing the draft with `sold`, so it too must run before the draft is emptied.
      const since = termsSince(sale, sold);
      const terms = isNextHere ? since : EMPTY_SALE;
      emptySale();
      for (const key of ["discountInput", "showSplit", "splitAmounts"] as const) sale.set(key, terms[key]);
      // Money that left with the sold bill has the same id as there. Setting it again would leave
      // it waiting to be received a second time.
      const isOnItsWay = receiving?.hasLeft && receiving.id === sold.receiving?.id;
      if (payer && receiving?.amount && !isOnItsWay) {
        // The payer stays as the customer, but without credit, part payment or instalments, so the
        // next bill doesn't start on the old one's terms.
        sale.set("account", { ...payer, credit: false, paid: "", installment: undefined });
        sale.set("receiving", receiving);
      }
      // The same return id means that the sold bill used this exchange up. If neither has one,
      // both sides are undefined and nothing is set.
      if (usedExchange?.returnId !== sold.exchange?.returnId) sale.set("usedExchange", usedExchange);
      sale.set("searchedFor", searchedFor);
      sale.set("addingCustomer", addingCustomer);
      // A discount or split amounts typed since were dropped just above, as the next customer
      // isn't here. `isFixed` is called for its effect; its answer isn't used.
      if (!isNextHere && (since.discountInput || splitSum(since.splitAmounts) > 0)) isFixed();
      // The empty callback makes React draw the changes now. Without it, the checks below would
      // still see the old cart in the page.
      flushSync(() => undefined);
      // The cursor is left alone if its element has survived or a popup is open.
      if ((focused !== document.body && focused?.isConnected) || isPopupOpen()) return;
      // Its field or its card has gone from under the cursor: Enter would sell what has waited.
      box.current?.focus();
      if (!focused?.matches("[data-cart-quantity]")) return;
      // Whoever was typing a quantity gets the cursor back in one once the waiting goods are on
      // the new bill. This happens only if the search box still has the focus and is empty, so
      // nothing that was begun since is interrupted.
      whenFree(() => {
        const isFree = document.activeElement === box.current && box.current?.value === "";
        // The line is looked up through `latest`, as the goods that waited have changed the
        // selection since this callback was made.
        const field = cartQuantityFields().find((each) => each.dataset.cartQuantity === latest.current.selectedId);
        if (isFree && field) focusInView(field);
      });
    },
    showReceipt,
  });
  // The callbacks above already use these names. That works because they run later, not while
  // `useCheckout` is being called.
  const { isSaving, isFixed, whenFree, whenScanned } = checkout;
  // Ends with `endSale`, which clears the search as well; nothing is sorted out for a next
  // customer as the checkout does.
  const edit = useBillEdit({ clearSale: endSale, showReceipt, leadTo: goBackTo, shop });

  const held = useHeldOrders({
    permissions,
    isEditing,
    customer,
    exchanging,
    isSaving: isSaleSaving,
    whenNext: checkout.whenNext,
    clearSale() {
      // While a sale is being saved, emptying the draft is left to the checkout, which knows what
      // the next customer has entered.
      if (!isSaleSaving()) emptySale();
    },
    focusSearch,
    isPanelOpen: popups.isHeldOpen,
    setPanelOpen: popups.setHeldOpen,
    sayMissing,
    dismissUndo: undo.dismiss,
  });
  useSettledBills({ shop, sale, isSaving });
  const lines = cartOperations({
    sale,
    products,
    permissions,
    godown,
    atCreditRate() {
      const edited = sale.get("billEditing")?.order;
      // A bill that is being edited keeps the rates it was made with, whoever the customer is now.
      return edited ? ratesOf(edited).udhaar : isAtCreditRate(saleCustomer(sale.get("account"), state.customerSales));
    },
    tradeOffers: state.tradeOffers,
    select,
    isSaving: isFixed,
    whenFree,
  });
  // With the quantity that is being typed: no total is shown that isn't charged.
  const shown = typedQuantity && !isSaving() ? lines.asTyped(typedQuantity) : cart;
  // `cart` has to follow the spread, or the state's own cart without the typed number would win.
  const figures = useSaleFigures({ ...state, cart: shown });
  const removeItem = useLineRemoval({
    permissions,
    selectedId,
    select,
    isSaving: isFixed,
    focusSearch,
    takeOff: lines.takeOff,
    putBack: lines.putBack,
    undo,
  });
  /** What waits works on the line that is the current one by then. */
  const latest = useRef({ selectedId, removeItem, setQty: lines.setQty });
  // A layout effect runs before the browser paints, so work that has waited doesn't meet the
  // values of an older drawing.
  useLayoutEffect(() => {
    latest.current = { selectedId, removeItem, setQty: lines.setQty };
  });
  /** The lines of a bill that is being saved are still there: a number that is typed in one is for what was scanned since. */
  const setQty: typeof lines.setQty = (cartId, quantity, inAll) => {
    // While a bill is being saved, the line that the number was typed in belongs to that bill. The
    // number goes to whichever line is selected once the scans are done, so the given `cartId` is
    // ignored; `inAll` goes straight through.
    if (!isSaving() || inAll) return lines.setQty(cartId, quantity, inAll);
    whenScanned(() => latest.current.setQty(latest.current.selectedId, quantity));
    // The real outcome isn't known yet, so the field gets back what was typed.
    return quantity;
  };
  const pick = useProductPick({
    sale,
    canEditCart: permissions.canEditCart,
    addToCart(item, qty, isEntered) {
      // Noted ahead of the goods. During a save the note waits, so that it lands on the bill the
      // goods are meant for.
      whenFree(() => nextChosen(sale, item.name));
      lines.addToCart(item, qty, isEntered);
    },
    priceOf: lines.priceOf,
    focusSearch,
    whenFree,
  });
  const codes = useGoodsByCode({
    sale,
    products,
    loading,
    error,
    addToCart: lines.addToCart,
    addPacket: lines.addPacket,
    askWhich: pick.askWhich,
    ...checkout,
    completeSale: isEditing ? edit.openReview : checkout.handleCheckout,
  });

  const wasScanned = useScanner({
    isActive: isActive && popups.openReturn !== "working",
    box,
    isCode: (text) => codes.find(text) !== undefined,
    onScan(code, isInFilter) {
      // Has to be read before the box is emptied below: a quantity such as 3* that stands there
      // goes in front of the code.
      const quantity = waitingQuantity(sale.get("cartSearch"));
      // A scan in the filter only looks for the goods: `some` stops at the first batch that has a
      // line on the bill and puts the cursor there. With a quantity waiting, or no such line, the
      // goods are sold as usual.
      if (isInFilter && !quantity && codes.batchesOf(code).map(cartIdOf).some(focusCartLine)) return;
      // The next customer's goods put the last receipt away; any other popup stays, with the cursor in it.
      if (popups.isTold || !isPopupOpen()) focusSearch();
      popups.putAway();
      sale.set("cartSearch", "");
      const scan = codes.find(code);
      // One certain product also answers an open question about which goods were meant. It comes
      // before `takeCode`, which can raise a new question.
      if (scan && !scan.choices) pick.answer(scan.product);
      // `takeCode` answers false once the catalogue is read and the code names nothing. During
      // loading it keeps the code and answers true.
      if (!codes.takeCode(quantity + code, true)) codes.notFound(quantity + code, true);
    },
    onTypedOver(text) {
      // At once: the next key may be on its way.
      flushSync(() => {
        popups.putAway();
        setLeftView("cart");
        // Adds to what the draft holds at that moment, so that quick keys don't overwrite one
        // another.
        sale.set("cartSearch", (typed) => typed + text);
      });
      // A stopped sale keeps the cursor on its text, and the typed letters wait in the box.
      if (stopNow()) focusStopText();
      else box.current?.focus();
    },
  });

  const screen: SaleScreen = {
    figures,
    taxEnabled: state.taxEnabled,
    taxRate: state.taxRate,
    setTaxed(isTaxed) {
      if (!isFixed()) setTaxed(isTaxed);
    },
    customer,
    exchange,
    exchanging,
    permissions,
    hasGoods: state.hasGoods,
    isEditing,
    isComplete: checkout.isComplete && !state.hasGoods,
    cashier,
    heldCount: held.heldOrders.length,
    discountField,
    clearSale() {
      // Remembered at the press and compared when the clearing runs, which can be much later if a
      // bill is being saved.
      const searchedFor = sale.get("searchedFor");
      const clear = async () => {
        // Asked when it runs and not at the press, since the draft can have changed in between.
        if (!mayCustomerGo(sale)) return false;
        const isSearching = sale.get("searchedFor");
        clearSale({ sale, emptySale, undo });
        // Whoever is looked for since Clear was pressed is the next customer.
        if (isSearching !== searchedFor) sale.set("searchedFor", isSearching);
        return true;
      };
      if (isSaving()) checkout.whenNext(clear);
      else void clear();
    },
    handleCheckout: permissions.canCompleteSale ? codes.handleCheckout : undefined,
    handleHold() {
      try {
        // Throws for an entry that can't be read. The bill then stays on the screen and the
        // cashier is led to the field, instead of the bill going on hold without it.
        checkUnread(sale);
      } catch (error) {
        showFailure(error, "The bill can't be put on hold.");
        return goBackTo(placeOf(error));
      }
      // Whoever takes it up is told.
      if (state.hasGoods && !isSaving()) codes.noteTyped(sale.get("cartSearch"));
      held.handleHold();
    },
    // The value “working” also switches the scanner off, as tested at `useScanner`.
    openReturn: () => popups.setOpenReturn("working"),
    openOrders: () => navigate("/pos/orders"),
    focusSearch,
    whenFree,
    showReceipt,
  };

  // The split payment has its keys to itself, but for the one that completes the sale. Without lines it isn't there, and
  // once the sale is being saved the keys are the next customer's.
  const isHeldBack = (action?: PosAction) => {
    // With no action given, everything is held back at a stop.
    if (stopNow()) return !(action && AT_STOP.has(action));
    // An open split without lines holds nothing back, nor does one whose bill is already being
    // saved.
    if (showSplit && cart.length > 0 && action !== "checkout" && !isSaving()) return true;
    // The held order that was chosen is still on its way.
    if (action === "checkout" && popups.isHeldOpen && isSaving()) return false;
    // Whatever a key does for the next customer puts the last receipt away.
    return isPopupOpen() && !(action && isTellingOnTop());
  };
  usePosScreenKeys({
    screen,
    isActive,
    sale,
    leftView,
    isHeldBack,
    select,
    removeCurrent() {
      // Read at the press, because by the time the removal runs the saving is over. `removeItem`
      // is told whether it had to wait.
      const hasToWait = isSaving();
      // With no line selected and nothing being saved there is nothing to remove, and false tells
      // the caller so.
      if (selectedId === "" && !hasToWait) return false;
      whenScanned(() => latest.current.removeItem(latest.current.selectedId, hasToWait));
      return true;
    },
    whenScanned,
    popups,
  });
  usePosIdleSearchFocus({ isActive, isCartShown: leftView === "cart", isHeldBack, box });

  // The godown tools are left out of the context while an old bill is edited, even if the shop has
  // them enabled.
  return (
    <PosCartContext
      value={{
        selectedId,
        select,
        trade: lines.trade,
        godown:
          godown.enabled && !isEditing
            ? { deliver: lines.setLineGodown, stockElsewhere: lines.stockElsewhere }
            : undefined,
      }}
    >
      <div className="sale-screen">
        {edit.bar(shown)}
        {(customer?.credit || shop.pending || isEditing) && shop.panel}
        <SaleLayout
          screen={screen}
          leftView={leftView}
          box={box}
          selectedId={selectedId}
          products={products}
          codes={{
            wasScanned,
            // A scanner's code can arrive in the box like typed text. `wasScanned` tells the two
            // apart, as a scan and a choice by hand are noted differently.
            takeCode: (text) => codes.takeCode(text, wasScanned(text)),
            notFound: (text) => codes.notFound(text, wasScanned(text)),
          }}
          pick={pick}
          lastReceipt={popups.receipt}
          openSheet={() => popups.setSheetOpen(true)}
          cart={cart}
          removeItem={permissions.canDeleteCartItem ? removeItem : undefined}
          updateQty={lines.updateQty}
          setQty={setQty}
          undo={undo.toast}
        >
          <SalePopups {...{ popups, held, cart, products }} updateQty={lines.updateQty} />
          {isActive && <StopCard mayHold={permissions.canHoldOrder} />}
          {held.question}
          {pick.question}
        </SaleLayout>
      </div>
    </PosCartContext>
  );
}
