/*
 * Mounts the dialogs that lie over the sale, each under its own condition, so one being open
 * doesn't close another. What is open lives in `popups`, and closing a dialog just writes back
 * there. Work that would change the sale isn't started directly: a held order comes back through
 * `bringIn`, and an exchange begins inside `whenFree`.
 */
import type { CartLine } from "../../../shared/records/sale";
import type { CatalogueItem } from "../../catalogue";
import { useOrders } from "../../core/providers/orders";
import { ReturnModal } from "../../returns";
import { useSaleScreen } from "../draft/SaleScreenContext";
import type { HeldOrders } from "../held/useHeldOrders";
import { InvoiceDialog } from "../receipt/InvoiceDialog";
import { CartSheet } from "./CartSheet";
import { HeldOrdersDialog } from "./HeldOrdersDialog";
import { bringIn } from "./saveAlone";
import type { useScreenPopups } from "./useScreenPopups";

interface Props {
  /**
   * `openReturn` is more than a flag: null closes the return dialog, while "saved" is truthy and
   * so keeps it mounted after saving. The receipt needs both `isReceiptOpen` and a `receipt` to
   * show.
   */
  popups: ReturnType<typeof useScreenPopups>;
  held: HeldOrders;
  cart: readonly CartLine[];
  products: readonly CatalogueItem[];
  /**
   * One step up or down, not a new quantity: the sheet passes its steps straight to this.
   */
  updateQty(cartId: string, change: 1 | -1): void;
}

/** What the cashier has opened over the sale. */
export function SalePopups({ popups, held, cart, products, updateQty }: Props) {
  const { cashier, exchanging, whenFree } = useSaleScreen();
  const { completedOrders, returns } = useOrders();
  return (
    <>
      {popups.isSheetOpen && <CartSheet cart={cart} onStep={updateQty} onClose={() => popups.setSheetOpen(false)} />}
      {popups.isHeldOpen && (
        <HeldOrdersDialog
          orders={held.heldOrders}
          onRestore={(order) => bringIn(() => held.restoreHeld(order))}
          onCancel={held.cancelHeld}
          onClose={() => popups.setHeldOpen(false)}
        />
      )}
      {popups.isReceiptOpen && popups.receipt && <InvoiceDialog order={popups.receipt} onClose={popups.closeReceipt} />}
      {popups.openReturn && (
        <ReturnModal
          completedOrders={completedOrders}
          returns={returns}
          products={products}
          userName={cashier}
          onClose={() => popups.setOpenReturn(null)}
          onSaved={() => popups.setOpenReturn("saved")}
          onExchange={(credit) => whenFree(() => exchanging.begin(credit))}
        />
      )}
    </>
  );
}
