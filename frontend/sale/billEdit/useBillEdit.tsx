import { type ReactNode, useEffect, useEffectEvent, useState } from "react";
import { useLocation, useNavigate } from "react-router";
import { withTime } from "../../../shared/day/recordTime";
import { editBill } from "../../../shared/events/billEdit";
import { BILL_EDIT_RIGHTS, billEditRights, type Grants, type PosRight } from "../../../shared/people/roles";
import type { CartLine, SaleOrder } from "../../../shared/records/sale";
import { Refusal } from "../../../shared/refusal";
import { useProducts } from "../../catalogue";
import { useAuth } from "../../core/auth";
import type { TimedSale } from "../../core/providers/orders";
import type { Shop } from "../../core/shopServer/useShop";
import { showFailure, showRefusal } from "../../core/showFailure";
import { showToast } from "../../core/showToast";
import { rupees } from "../../core/text/rupees";
import { useFeatureGuard, useWorkTabActive } from "../../kit";
import { checkAddedBags, checkReceived } from "../checkout/checkSale";
import { checkAddedMedicines, PrescriptionMissing } from "../checkout/validateCheckoutCatalogue";
import { type SaleDraft, useSaleDraft, useSaleNow } from "../draft/saleDraft";
import { focusPatient } from "../prescription/focusPatient";
import { refusedNames } from "../scan/refusedGoods";
import { BillEditBar } from "./BillEditBar";
import { BillEditReview } from "./BillEditReview";
import { heldEditContext } from "./editContext";
import { openBill } from "./openBill";
import { type BillEditPreview, previewBillEdit } from "./previewBillEdit";

interface Inputs {
  clearSale(): void;
  showReceipt(order: TimedSale): void;
  /** Does the work while nothing of the sale can change. */
  saveAlone(work: () => Promise<boolean>): Promise<void>;
  shop: Shop;
}

export interface BillEditControls {
  /** Stands above the sale while a bill is edited, and says what it comes to with these lines. */
  bar(shown: readonly CartLine[]): ReactNode;
  /** What the edit comes to, to be confirmed. */
  review: ReactNode;
  openReview(): void;
  closeReview(): void;
}

const USUAL_REASON = "Customer changed purchase";

/** Added goods are sold as the bill was: on credit, if that is how it was paid, and to a dealer at wholesale rates. */
function checkAdded(before: SaleOrder, { order, audit }: BillEditPreview, posPermissions: Grants<PosRight>): void {
  const missing = billEditRights(before.items, order).find((right) => !posPermissions[right]);
  if (!missing) return;
  const reason =
    missing === "canWholesale"
      ? "use wholesale rates, at which this bill was sold"
      : `sell on credit, and this puts ${rupees(audit.accountDelta)} more on the customer's account`;
  throw new Refusal(`Your role cannot ${reason}. Sell what was added on a new bill.`);
}

const hasSameGoods = (cart: readonly CartLine[], other: readonly CartLine[]): boolean => {
  const goodsOf = (lines: readonly CartLine[]) =>
    JSON.stringify(lines.map(({ cartId, quantity, price }) => [cartId, quantity, price]));
  return goodsOf(cart) === goodsOf(other);
};

/** Changes a saved bill on the sale screen. The orders screen asks for it with the address `/pos?edit=INV-1`. */
export function useBillEdit(screen: Inputs): BillEditControls {
  const { clearSale, showReceipt, saveAlone, shop } = screen;
  const { products, loading } = useProducts();
  const { user, posPermissions, isShared } = useAuth();
  const mayDo = useFeatureGuard("Orders");
  const isActive = useWorkTabActive();
  const navigate = useNavigate();
  const wanted = new URLSearchParams(useLocation().search).get("edit");
  const sale = useSaleNow();
  const [cart] = useSaleDraft("cart");
  const [editing] = useSaleDraft("billEditing");
  const [reason, setReason] = useState(USUAL_REASON);
  const [review, setReview] = useState<BillEditPreview | null>(null);
  const [busy, setBusy] = useState(false);
  const hasLines = cart.length > 0;

  const isAllowed = BILL_EDIT_RIGHTS.every((right) => posPermissions[right]);
  const mayEdit = () => isAllowed && mayDo("edit");

  const open = useEffectEvent(async (invoice: string, isWanted: () => boolean) => {
    if (hasLines) {
      return showToast.info("Hold or clear the current sale before opening this bill for editing.", "bill-edit-cart");
    }
    const forget = () => navigate("/pos", { replace: true });
    if (!mayEdit()) return forget();
    try {
      checkReceived({ account: sale.get("account"), receiving: sale.get("receiving") });
      const opened = await openBill(invoice);
      if (!isWanted() || sale.get("cart").length > 0) return;
      for (const [key, value] of Object.entries(opened)) sale.set(key as keyof SaleDraft, value);
    } catch (error) {
      if (!isWanted()) return;
      showFailure(error, "The bill could not be opened.");
    }
    forget();
  });
  const isFree = isActive && !editing && !loading;
  // biome-ignore lint/correctness/useExhaustiveDependencies: a bill that has to wait is opened when the cart is free
  useEffect(() => {
    if (!isFree || !wanted) return;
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
    setReview(null);
    if (hasSameGoods(sale.get("cart"), sent)) return clearSale();
    try {
      sale.set("billEditing", (await openBill(editing.order.id)).billEditing);
    } catch (error) {
      showFailure(error, "The bill could not be opened.");
    }
  };

  const confirm = ({ order, request }: BillEditPreview) =>
    saveAlone(async () => {
      if (!mayEdit()) return false;
      setBusy(true);
      try {
        if (shop.blocked) throw new Refusal("Refresh or recover shared records before saving this edit.");
        const saved = await shop.perform(editBill, { bill: order, request }, () => void goOn(request.items));
        setReview(null);
        clearSale();
        showReceipt(withTime(saved));
        showToast.success(`Bill ${saved.id} updated.`);
        return true;
      } catch (error) {
        showRefusal(error, "The bill could not be saved.");
        return false;
      } finally {
        setBusy(false);
      }
    });

  return {
    bar: (shown) => editing && <BillEditBar {...{ editing, shown, reason, setReason, busy }} onCancel={clearSale} />,
    review: review && (
      <BillEditReview
        review={review}
        missing={refusedNames(sale)}
        busy={busy}
        onBack={() => setReview(null)}
        onConfirm={() => void confirm(review)}
      />
    ),
    openReview() {
      if (!editing || busy || !mayEdit()) return;
      const asked = { items: sale.get("cart"), reason, user: user?.name || "Cashier" };
      // For a moment nothing else is saved: a second press of the same key would confirm what nobody has read.
      void saveAlone(async () => {
        try {
          const preview = previewBillEdit(editing, asked, heldEditContext(editing.order));
          checkAdded(editing.order, preview, posPermissions);
          checkAddedMedicines(editing.order, asked.items, products);
          await checkAddedBags(editing, { cart: asked.items }, isShared ? shop : undefined);
          setReview(preview);
        } catch (error) {
          showRefusal(error, "The changes could not be worked out.");
          if (error instanceof PrescriptionMissing) focusPatient();
        }
        return false;
      });
    },
    closeReview: () => setReview(null),
  };
}
