/*
 * Chooses the screen of a return from the one work object that useReturnWork builds out of the
 * caller's inputs. A saved return wins over any step; otherwise the step decides between finding
 * the bill, going without one, confirming and selecting lines. The screens get their data and
 * callbacks from here, and moving on goes through work.setStep or work.selectBill, so the steps
 * need not know each other.
 */
import { RotateCcw } from "lucide-react";
import { type ReactNode, useEffect } from "react";
import type { CatalogueItem } from "../../catalogue";
import { useAuth } from "../../core/auth";
import { FormPopup, useFocusReturn } from "../../kit";
import { lookUpBill } from "./bill/lookUpBill";
import { ReturnOrderPicker } from "./bill/ReturnOrderPicker";
import { ConfirmStep } from "./ConfirmStep";
import { ReturnSaved } from "./ReturnSaved";
import { NoReceiptReturn } from "./receiptless/NoReceiptReturn";
import { SelectStep } from "./SelectStep";
import { type ReturnInputs, useReturnWork } from "./useReturnWork";
import "./returns.css";

interface Props extends ReturnInputs {
  products: readonly CatalogueItem[];
}

/** Takes goods back: against a sold bill, or without one. */
export function ReturnModal({ products, ...inputs }: Props): ReactNode {
  const { userName, allowReturn, onClose, onSaved, onExchange } = inputs;
  const { canProcessReturn, canReturnWithoutReceipt } = useAuth().posPermissions;
  const work = useReturnWork(inputs);
  const { step, isShared, order, saved } = work;
  // The steps follow each other: none of them knows where the focus was before the first.
  const returnFocus = useFocusReturn();
  // The effect itself does nothing: only its cleanup hands the focus back, once the modal goes
  // away.
  useEffect(() => () => returnFocus(), [returnFocus]);

  if (saved) return <ReturnSaved {...saved} isOverSale={onSaved !== undefined} onClose={onClose} />;
  if (step === "noReceipt") {
    return (
      <NoReceiptReturn
        products={products}
        userName={userName}
        allowReturn={allowReturn}
        onBack={() => work.setStep("search")}
        onDone={onClose}
        onBillFound={({ bill, line }) => work.selectBill(bill, line, true)}
        onExchange={onExchange}
      />
    );
  }
  if (step === "search") {
    // Both permissions are needed, and a work that is not shared. Otherwise onNoReceipt stays
    // undefined and the picker leaves out its button.
    const mayGoWithout = !isShared && canProcessReturn && canReturnWithoutReceipt;
    return (
      <FormPopup icon={RotateCcw} size="lg" title="Return an item" closeLabel="Close return" onClose={onClose}>
        <ReturnOrderPicker
          lookup={isShared ? lookUpBill : undefined}
          onSelect={work.selectBill}
          onNoReceipt={mayGoWithout ? () => work.setStep("noReceipt") : undefined}
        />
      </FormPopup>
    );
  }
  if (step === "confirm" && order) return <ConfirmStep work={work} order={order} />;
  // Also reached at "confirm" without an order; SelectStep copes with that by showing a note
  // instead of the lines.
  return <SelectStep work={work} onClose={onClose} />;
}
