import { Trash2 } from "lucide-react";
import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useMemo, useRef, useState } from "react";
import { borrowHeldOrder, cancelHeldOrder, holdOrder, mayTakeUp, onHold } from "../../../shared/events/heldOrders";
import { sameId } from "../../../shared/ids";
import type { HeldOrder } from "../../../shared/records/heldOrder";
import type { CartLine } from "../../../shared/records/sale";
import { Refusal } from "../../../shared/refusal";
import { useAuth } from "../../core/auth";
import { getCustomerSalesSettings, getTaxEnabled } from "../../core/settings";
import { showFailure } from "../../core/showFailure";
import { READ_MS, showToast } from "../../core/showToast";
import { performEvent } from "../../core/store/performEvent";
import { useStoredState } from "../../core/store/storedState";
import { useStored } from "../../core/store/useStored";
import { howMany } from "../../core/text/format";
import { rupees } from "../../core/text/rupees";
import { Button, ConfirmationCard } from "../../kit";
import { restoreCartLine } from "../cart/lines";
import { checkAdded, checkReceived } from "../checkout/checkSale";
import { goodsHere, renewSale, sinceCopied } from "../draft/renewSale";
import type { SaleScreen } from "../draft/SaleScreenContext";
import { isTillFree, takeSearch, useSaleDraft, useSaleNow } from "../draft/saleDraft";
import { sayNotTaken } from "./droppedTerms";
import { fromHold, THIS_WINDOW } from "./fromHold";
import { addedSince, type HeldSale, heldOrderOf, isPaymentOld, restoredSale } from "./heldOrders";

export interface HeldOrdersInputs extends Pick<SaleScreen, "permissions" | "isEditing" | "customer" | "exchanging"> {
  /** A sale is being saved: nothing may change now. */
  isSaving(): boolean;
  /** Does something with what has come behind it, once that is there. */
  whenNext(work: () => Promise<boolean>): void;
  clearSale(): void;
  focusSearch(): void;
  isPanelOpen: boolean;
  setPanelOpen(isOpen: boolean): void;
  /** Says what of the lines can't be sold any more. */
  sayMissing(): void;
  dismissUndo(): void;
}

export interface HeldOrders {
  heldOrders: readonly HeldOrder[];
  /** Holds the sale; with an empty cart it opens or closes the list. */
  handleHold(): void;
  /** Answers whether it is in the cart. */
  restoreHeld(held: HeldOrder): Promise<boolean>;
  cancelHeld(held: HeldOrder): void;
  /** Asks before a held order is cancelled. */
  question: ReactNode;
}

const NONE: readonly HeldOrder[] = [];
const NOT_HELD = "This order was taken up again or sold elsewhere, or may have been sold. Clear the sale.";
/** No state of the shop is called so: what is of it is always looked at. */
const OLDER_GOODS = "an older state";

/** The held orders, and how one gets there and back. The sale itself is read and changed with `useSaleDraft`. */
export function useHeldOrders(screen: HeldOrdersInputs): HeldOrders {
  const { permissions, isEditing, customer, exchanging, isSaving, whenNext, clearSale, focusSearch } = screen;
  const { isPanelOpen, setPanelOpen, sayMissing, dismissUndo } = screen;
  const { canCreditSale = false } = useAuth().posPermissions;
  const [stored] = useStoredState("pos_held_orders", NONE);
  const [heldId] = useSaleDraft("heldId");
  // What lies in the cart is only borrowed.
  const heldOrders = useMemo(() => onHold(stored).filter(({ id }) => id !== heldId), [stored, heldId]);
  const [asked, ask] = useState<HeldOrder | null>(null);
  const sale = useSaleNow();
  const isBusy = useRef(false);

  /** One bill at a time goes to the list or comes from it. Answers whether it has. */
  const move = async (work: () => Promise<void>): Promise<boolean> => {
    if (isBusy.current || isSaving()) return false;
    isBusy.current = true;
    try {
      await work();
      return true;
    } catch (error) {
      showFailure(error, "The held orders could not be changed. Please try again.");
      return false;
    } finally {
      isBusy.current = false;
    }
  };

  /** Whoever is looked for since Hold was pressed is the next customer. */
  const hold = async (searchedFor = sale.get("searchedFor")) => {
    checkAdded({ addingCustomer: sale.get("addingCustomer") });
    checkReceived({ account: customer, receiving: sale.get("receiving") });
    const bill = heldOrderOf(sale, { customer, exchanging }, new Date());
    if (!searchedFor) delete bill.searchedFor;
    const terms = { account: sale.get("account"), splitAmounts: sale.get("splitAmounts") };
    const putSearchBack = takeSearch(sale);
    const isHeld = await performEvent(holdOrder, { bill, from: fromHold(sale) }).catch((error) => {
      putSearchBack();
      throw error;
    });
    if (!isHeld) throw new Refusal(NOT_HELD);
    // Completed while it was on its way to the list: the sale takes it off again.
    if (isSaving()) return;
    const next = addedSince(bill.items, sale.get("cart"));
    const isSearching = sale.get("searchedFor");
    clearSale();
    if (isSearching !== searchedFor) sale.set("searchedFor", isSearching);
    if (next.length > 0) sale.set("cart", next);
    setPanelOpen(false);
    sayNotTaken(terms);
  };

  /** What waits is held with the customer of its moment. */
  const latest = useRef(hold);
  useLayoutEffect(() => {
    latest.current = hold;
  });

  const restore = async (held: HeldOrder, isWanted = () => true) => {
    checkAdded({ addingCustomer: sale.get("addingCustomer") });
    checkReceived({ account: customer, receiving: sale.get("receiving") });
    const { id, label } = held;
    const order = await performEvent(borrowHeldOrder, { id, label, lastIn: THIS_WINDOW });
    if (!isWanted()) return;
    const restored = restoredSale(order, {
      // Where the shop charges no tax, nobody loses an exemption.
      role: { ...permissions, canToggleTax: permissions.canToggleTax || !getTaxEnabled(), canCreditSale },
      settings: getCustomerSalesSettings(),
      isPaymentOld: isPaymentOld(order),
    });
    // An undo of before would bring its goods a second time.
    dismissUndo();
    const scanned = sale.get("cart");
    if (scanned.length > 0) {
      // It joins the held lines, whose stock is that of another day.
      const lines = restored.cart.map((line): CartLine => ({ ...line, stock: undefined }));
      restored.cart = scanned.reduce((all, line) => restoreCartLine(all, line, all.length), lines);
    }
    // Of what the customer has fetched since, something may have been refused, too.
    restored.refused = [...restored.refused, ...sale.get("refused")];
    for (const [key, value] of Object.entries(restored)) sale.set(key as keyof HeldSale, value);
    exchanging.use(order.exchangeReturnId);
    sale.set("goodsOf", order.outlived ? OLDER_GOODS : (order.goodsOf ?? null));
    renewSale(sale);
    sayMissing();
    const news = sinceCopied(sale);
    if (news) showToast.warning(news, READ_MS);
    setPanelOpen(false);
    focusSearch();
  };

  useLeftSale(heldOrders, (left) => {
    const isFree = () => isTillFree(sale);
    if (isFree()) void move(() => restore(left, isFree));
  });

  const cancel = async ({ id, label }: HeldOrder) => {
    await performEvent(cancelHeldOrder, { id, label });
    showToast.success(`${label} cancelled.`);
  };

  return {
    heldOrders,
    handleHold() {
      if (isEditing) return showToast.info("Save or cancel the bill edit before holding another sale.");
      if (!permissions.canHoldOrder) return;
      const searchedFor = sale.get("searchedFor");
      // Pressed twice, the second finds nothing.
      const next = async () => sale.get("cart").length === 0 || move(() => latest.current(searchedFor));
      if (isSaving()) whenNext(next);
      else if (sale.get("cart").length === 0) setPanelOpen(!isPanelOpen);
      else void move(hold);
    },
    async restoreHeld(held) {
      if (!permissions.canHoldOrder || !permissions.canEditCart) return false;
      // Chosen twice, and there already.
      if (sale.get("heldId") === held.id) return true;
      if (sale.get("cart").length > 0) {
        showToast.error("Hold or clear the current cart before restoring another order.");
        return false;
      }
      return move(() => restore(held));
    },
    cancelHeld(held) {
      if (permissions.canHoldOrder) ask(held);
    },
    question: asked && (
      <CancelQuestion
        held={asked}
        onKeep={() => ask(null)}
        onCancel={() => {
          ask(null);
          if (permissions.canHoldOrder) void move(() => cancel(asked)).then(focusFirstHeldOrder);
        }}
      />
    ),
  };
}

/** Whoever was signed out over an open sale takes it up again, once she is back and so are the goods on it. */
function useLeftSale(heldOrders: readonly HeldOrder[], takeUp: (left: HeldOrder) => void): void {
  const { user } = useAuth();
  const goodsOf = useStored(goodsHere);
  const left = heldOrders.find(({ leftBy }) => leftBy && sameId(leftBy.id, user?.id));
  const isBack = left !== undefined && mayTakeUp(left, goodsOf);
  const comeBack = useEffectEvent(() => {
    if (left && isBack) takeUp(left);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each sale that was left
  useEffect(comeBack, [left?.id, isBack]);
}

function CancelQuestion({ held, onKeep, onCancel }: { held: HeldOrder; onKeep(): void; onCancel(): void }) {
  const keep = useRef<HTMLButtonElement>(null);
  const { items, label } = held;
  const amount = items.reduce((sum, { price, quantity }) => sum + price * quantity, 0);
  return (
    <ConfirmationCard
      title="Cancel this held order?"
      description="The order is removed from Held Orders. No sale is made and no stock changes."
      icon={Trash2}
      tone="danger"
      onCancel={onKeep}
      focusRef={keep}
      dismissOnOverlay
      actions={
        <>
          <Button ref={keep} onClick={onKeep}>
            Keep order
          </Button>
          <Button variant="danger" onClick={onCancel}>
            Cancel order
          </Button>
        </>
      }
    >
      <div className="rounded-lg bg-soft px-3 py-2">
        <p className="font-strong">{label}</p>
        <p className="text-muted">{`${howMany(items.length, "line")} · ${rupees(amount)}`}</p>
      </div>
    </ConfirmationCard>
  );
}

/** The dialog of held orders marks its cards. */
function focusFirstHeldOrder(): void {
  setTimeout(() => document.querySelector<HTMLElement>("[data-held-order]")?.focus());
}
