/*
 * Lets a saved bill be changed on the sale screen. The address names the bill, an effect loads it
 * into the sale draft, and its lines are then edited in the ordinary cart. The review works out
 * the changed bill from that draft, runs the checks, waits for the cashier and, once confirmed,
 * sends the very request that was shown. The draft's `billEditing` ties these steps together:
 * while it is set no other bill is opened, and clearing the sale ends the edit.
 */
import { type ReactNode, useEffect, useEffectEvent, useState } from "react";
import { useLocation, useNavigate } from "react-router";
import { isUnderWay } from "../../../shared/bridge/shopCommands";
import { withTime } from "../../../shared/day/recordTime";
import { editBill } from "../../../shared/events/billEdit";
import { BILL_EDIT_RIGHTS, billEditRights, type Grants, type PosRight } from "../../../shared/people/roles";
import type { CartLine, SaleOrder } from "../../../shared/records/sale";
import { Refusal } from "../../../shared/refusal";
import { useProducts } from "../../catalogue";
import { useAuth } from "../../core/auth";
import type { TimedSale } from "../../core/providers/orders";
import type { Shop } from "../../core/shopServer/useShop";
import { showFailure } from "../../core/showFailure";
import { showToast } from "../../core/showToast";
import { rupees } from "../../core/text/rupees";
import { useFeatureGuard, useWorkTabActive } from "../../kit";
import { checkAddedBags, checkReceived } from "../checkout/checkSale";
import { checkUnread } from "../checkout/checkUnread";
import { placeOf, type StopPlace } from "../checkout/question";
import { checkAddedMedicines } from "../checkout/validateCheckoutCatalogue";
import { type BillEditing, type SaleDraft, useSaleDraft, useSaleNow } from "../draft/saleDraft";
import { refusedNames } from "../scan/refusedGoods";
import { askMeanwhile, doFirst, saveAlone } from "../screen/saveAlone";
import { type Answer, answerStop } from "../screen/stop";
import { stopOf } from "../screen/stopReason";
import { BillEditBar } from "./BillEditBar";
import { BillEditReview } from "./BillEditReview";
import { heldEditContext } from "./editContext";
import { openBill } from "./openBill";
import { type BillEditPreview, previewBillEdit } from "./previewBillEdit";

interface Inputs {
  clearSale(): void;
  showReceipt(order: TimedSale): void;
  /** Puts the cursor where the edit has stopped. */
  leadTo(place: StopPlace | undefined): void;
  shop: Shop;
}

export interface BillEditControls {
  /** Stands above the sale while a bill is edited, and says what it comes to with these lines. */
  bar(shown: readonly CartLine[]): ReactNode;
  /** Shows what the edit comes to, and saves it once that is confirmed. */
  openReview(): void;
}

const USUAL_REASON = "Customer changed purchase";

/** Added goods are sold as the bill was: on credit, if that is how it was paid, and to a dealer at wholesale rates. */
function checkAdded(before: SaleOrder, { order, audit }: BillEditPreview, posPermissions: Grants<PosRight>): void {
  // The rights needed follow from comparing the lines before with the changed order. Only the
  // first one missing is named, and whatever isn't `canWholesale` is worded as credit.
  const missing = billEditRights(before.items, order).find((right) => !posPermissions[right]);
  if (!missing) return;
  const reason =
    missing === "canWholesale"
      ? "use wholesale rates, at which this bill was sold"
      : `sell on credit, and this puts ${rupees(audit.accountDelta)} more on the customer's account`;
  throw new Refusal(`Your role cannot ${reason}. Sell what was added on a new bill.`);
}

/**
 * Compares line by line, in order: a quantity that went from 2 to 3 makes a difference, and so do
 * the same lines in another order. Fields such as the stock don't count.
 */
const hasSameGoods = (cart: readonly CartLine[], other: readonly CartLine[]): boolean => {
  const goodsOf = (lines: readonly CartLine[]) =>
    JSON.stringify(lines.map(({ cartId, quantity, price }) => [cartId, quantity, price]));
  return goodsOf(cart) === goodsOf(other);
};

/** Changes a saved bill on the sale screen. The orders screen asks for it with the address `/pos?edit=INV-1`. */
export function useBillEdit(screen: Inputs): BillEditControls {
  const { clearSale, showReceipt, leadTo, shop } = screen;
  const { products, loading } = useProducts();
  const { user, posPermissions, isShared } = useAuth();
  const mayDo = useFeatureGuard("Orders");
  const isActive = useWorkTabActive();
  const navigate = useNavigate();
  const wanted = new URLSearchParams(useLocation().search).get("edit");
  // Gives the draft's values at the moment of asking, which matters after an await; `cart` and
  // `editing` below are those of this render.
  const sale = useSaleNow();
  const [cart] = useSaleDraft("cart");
  const [editing] = useSaleDraft("billEditing");
  const [reason, setReason] = useState(USUAL_REASON);
  const [busy, setBusy] = useState(false);
  const hasLines = cart.length > 0;

  const isAllowed = BILL_EDIT_RIGHTS.every((right) => posPermissions[right]);
  // Asked on opening, before the review and again on saving.
  const mayEdit = () => isAllowed && mayDo("edit");

  const open = useEffectEvent(async (invoice: string, isWanted: () => boolean) => {
    if (hasLines) {
      // The address is kept here, so the effect tries again once the cart is empty.
      return showToast.info("Hold or clear the current sale before opening this bill for editing.", "bill-edit-cart");
    }
    // Replaces the history entry, so that going back doesn't ask for the same edit again.
    const forget = () => navigate("/pos", { replace: true });
    if (!mayEdit()) return forget();
    try {
      checkReceived({ account: sale.get("account"), receiving: sale.get("receiving") });
      const opened = await openBill(invoice);
      // Lines may have been added while the bill was read. They are not overwritten; the bill
      // waits until the cart is empty.
      if (!isWanted() || sale.get("cart").length > 0) return;
      // The empty values of a new sale are among these, so nothing older stays in those fields.
      for (const [key, value] of Object.entries(opened)) sale.set(key as keyof SaleDraft, value);
    } catch (error) {
      if (!isWanted()) return;
      showFailure(error, "The bill could not be opened.");
    }
    // Reached after a failure too, or a bill that can't be opened would be asked for again and
    // again.
    forget();
  });
  const isFree = isActive && !editing && !loading;
  // biome-ignore lint/correctness/useExhaustiveDependencies: a bill that has to wait is opened when the cart is free
  useEffect(() => {
    if (!isFree || !wanted) return;
    // Each run has its own flag. Leaving the tab or asking for another bill turns it off, and an
    // answer that comes late then changes nothing.
    let isWanted = true;
    void open(wanted, () => isWanted);
    return () => {
      isWanted = false;
    };
  }, [isFree, wanted, hasLines]);

  /** An edit without an answer was saved after all: it goes on with whatever was changed since. */
  const goOn = async (sent: readonly CartLine[]) => {
    // Cancelled, and opened once more, it is another one.
    if (!editing || sale.get("billEditing") !== editing) return;
    // Nothing was changed since, so the edit is complete. Had Lawn and Silk been sent and Boski
    // added meanwhile, the sale would stay open for Boski.
    if (hasSameGoods(sale.get("cart"), sent)) return clearSale();
    try {
      // Only `billEditing` is renewed: the cart keeps its later changes, while the next request is
      // built on the bill as it is stored now and expects its new snapshot.
      sale.set("billEditing", (await openBill(editing.order.id)).billEditing);
    } catch (error) {
      showFailure(error, "The bill could not be opened.");
    }
  };

  const save = async ({ order, request }: BillEditPreview) => {
    if (!mayEdit()) return false;
    setBusy(true);
    try {
      // Thrown inside the try, so that `busy` is reset on this way out as well.
      if (shop.blocked) throw new Refusal("Refresh or recover shared records before saving this edit.");
      // The callback compares with the items copied into the request, not with the cart, which may
      // have changed by the time the edit is recovered.
      const saved = await shop.perform(editBill, { bill: order, request }, () => void goOn(request.items));
      clearSale();
      showReceipt(withTime(saved));
      showToast.success(`Bill ${saved.id} updated.`);
      return true;
    } finally {
      setBusy(false);
    }
  };

  const preview = async (edited: BillEditing) => {
    checkUnread(sale);
    // The lines are read once, so every check below that takes them sees the same ones even if the
    // cart changes during the wait.
    const asked = { items: sale.get("cart"), reason, user: user?.name || "Cashier" };
    // Refuses by itself what the bill's rules don't allow. `checkAdded` needs its result, so it
    // can't come earlier.
    const changed = previewBillEdit(edited, asked, heldEditContext(edited.order));
    checkAdded(edited.order, changed, posPermissions);
    checkAddedMedicines(edited.order, asked.items, products);
    // Last, as the only check that is awaited; it gets the shop just where that is shared.
    await checkAddedBags(edited, { cart: asked.items }, isShared ? shop : undefined);
    return changed;
  };

  /** Shows what the edit comes to, and saves it once that is confirmed. Answers whether it is saved. */
  const reviewAndSave = async (edited: BillEditing): Promise<boolean> => {
    let place: StopPlace | undefined;
    let answer: Answer;
    try {
      const changed = await preview(edited);
      const confirm = { label: "Confirm & save bill" };
      // A refusal from `preview` skips this question and is shown as a stop in the catch below.
      answer = await askMeanwhile({
        ...{ reason: `Update ${edited.order.id}`, ways: [confirm], mayHold: false },
        card: (since) => (
          <BillEditReview
            review={changed}
            missing={refusedNames(sale)}
            since={since}
            onBack={() => answerStop("back")}
            onConfirm={() => answerStop(confirm)}
          />
        ),
      });
      // Only the confirm button answers with an object; going back answers with a string and saves
      // nothing.
      if (typeof answer.way === "object") return await save(changed);
    } catch (error) {
      const otherwise = "The bill could not be saved.";
      // It can be recovered above the sale.
      if (isUnderWay(error)) {
        // The outcome is still open, so neither a question nor a jump of the cursor follows.
        showFailure(error, otherwise);
        return false;
      }
      place = placeOf(error);
      answer = await askMeanwhile({ ...stopOf(error, otherwise), mayHold: false });
    }
    // Work that came up during the question goes first. Otherwise the cursor goes to where the
    // edit stopped, which is undefined after going back.
    doFirst(answer.work ?? (() => leadTo(place)));
    return false;
  };

  return {
    bar: (shown) => editing && <BillEditBar {...{ editing, shown, reason, setReason, busy }} onCancel={clearSale} />,
    openReview() {
      // The review keeps to the edit of this render, even if the draft's own changes while it
      // waits.
      if (editing && mayEdit()) void saveAlone(() => reviewAndSave(editing));
    },
  };
}
