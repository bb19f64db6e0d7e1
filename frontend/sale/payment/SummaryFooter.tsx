/*
 * Offers the ways to go on with the sale, from the small actions to the main button and the return
 * of an order. What is shown depends on the permissions and on whether a bill is being edited, and
 * the work itself is done by handlers from the sale screen's context. Only the split and card
 * choices are written to the draft from here.
 */
import { Check, CreditCard } from "lucide-react";
import type { RefObject } from "react";
import { usePosShortcuts } from "../../core/settings/usePosShortcuts";
import { Button } from "../../kit";
import { useSaleScreen } from "../draft/SaleScreenContext";
import { useSaleDraft } from "../draft/saleDraft";
import { KissanCardButton } from "./KissanCardButton";
import { PosCheckoutShortcut } from "./PosCheckoutShortcut";

/** What can be done with the sale: completing it, and everything that takes its place. */
export function SummaryFooter({ mainButton }: { mainButton: RefObject<HTMLButtonElement | null> }) {
  // handleCheckout can be missing, and then the main button is disabled just as it is for a bill
  // without goods or one that is already complete.
  const { permissions, hasGoods, isEditing, isComplete, exchange, handleCheckout, openReturn } = useSaleScreen();
  const keys = usePosShortcuts();
  // Editing comes before an exchange: a bill under edit reads "Review Bill Changes" even if an
  // exchange is set.
  const action = isEditing ? "Review Bill Changes" : exchange ? "Complete Exchange" : "Complete Sale";
  return (
    <footer className="grid grid-cols-1 gap-2 px-3.5 pt-2 pb-3.5">
      <SaleActions />
      <Button
        ref={mainButton}
        variant="main"
        size="lg"
        className="whitespace-normal"
        icon={isComplete ? Check : CreditCard}
        disabled={!handleCheckout || !hasGoods || isComplete}
        onClick={handleCheckout}
      >
        {isComplete ? (
          "Sale Complete!"
        ) : (
          <>
            {action}
            <PosCheckoutShortcut />
          </>
        )}
      </Button>
      {permissions.canProcessReturn && !isEditing && (
        <Button shortcut={keys.return} onClick={openReturn}>
          Return Order
        </Button>
      )}
    </footer>
  );
}

/**
 * While a bill is edited only History can remain. With no button at all the row hides itself
 * through its empty:hidden class, which works only as long as nothing else is rendered inside.
 */
function SaleActions() {
  const { permissions, isEditing, heldCount, handleHold, openOrders, print } = useSaleScreen();
  const [showSplit, setShowSplit] = useSaleDraft("showSplit");
  return (
    <div className="summary-actions empty:hidden">
      {!isEditing && <KissanCardButton />}
      {!isEditing && permissions.canSplitPayment && (
        <Button aria-pressed={showSplit} onClick={() => setShowSplit(!showSplit)}>
          Split
        </Button>
      )}
      {!isEditing && permissions.canHoldOrder && (
        <Button onClick={handleHold}>
          Hold
          {heldCount > 0 && <span className="held-count">{heldCount}</span>}
        </Button>
      )}
      {permissions.canViewOrderHistory && <Button onClick={openOrders}>History</Button>}
      {!isEditing && permissions.canPrintReceipt && (
        <Button data-shortcut-action="pos.preview" disabled={!print} onClick={print}>
          Print
        </Button>
      )}
    </div>
  );
}
