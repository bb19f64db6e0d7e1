import { useState } from "react";
import { isOfCounter } from "../../../shared/day/openPeriod";
import { cancelPayment, correctPayment } from "../../../shared/events/customerPayment";
import type { CashEntry } from "../../../shared/records/cash";
import { useAuth } from "../../core/auth";
import { useShop } from "../../core/shopServer/useShop";
import { showToast } from "../../core/showToast";
import { useAction, useFeatureGuard } from "../../kit";
import { noteOf, type Payment } from "./collection";

/** What stands in the fields of a payment that is being corrected. */
export interface Correction {
  id: string;
  /** What the shop server had of it when the correction began. */
  expectedRevision: number;
  amount: string;
  method: CashEntry["method"];
  refNo: string;
}

/** Corrects and cancels received payments, one at a time. */
export function usePaymentChanges() {
  const may = useFeatureGuard("Customers");
  const { user, isShared, posPermissions } = useAuth();
  const [correction, setCorrection] = useState<Correction | null>(null);
  /** The payment whose cancelling waits for a yes. */
  const [askedId, ask] = useState<string | null>(null);
  /** The payment whose fields were closed last: the keyboard goes on there. */
  const [leftId, setLeftId] = useState<string | null>(null);
  const leave = () => {
    setLeftId(correction?.id ?? null);
    setCorrection((now) => (now === correction ? null : now));
  };
  const shop = useShop("accounts");
  const saving = useAction("Could not update the payment.", showToast.error);
  const cancelling = useAction("Could not cancel the payment.", showToast.error);

  return {
    shop,
    /** At a counter, cashiers correct what lies in its own drawer. */
    canChange: (payment: Payment) =>
      !isShared ||
      user?.role === "admin" ||
      (posPermissions.canReceivePayment === true && isOfCounter(payment, shop.counterId)),
    correction,
    askedId,
    busy: saving.busy || cancelling.busy,
    edit({ row, method }: Payment) {
      ask(null);
      const { id, credit, serverReceiptRevision: expectedRevision = 0 } = row;
      setCorrection({ id, expectedRevision, amount: String(credit), method, refNo: noteOf(row) });
    },
    change: (changes: Partial<Correction>) => setCorrection((typed) => typed && { ...typed, ...changes }),
    leftId,
    leave,
    save() {
      if (!correction || !may("account") || shop.blocked) return;
      void saving.run(async () => {
        await shop.perform(correctPayment, { ...correction, amount: Number(correction.amount) }, leave);
        showToast.success("Payment updated");
        leave();
      });
    },
    askToCancel({ row }: Payment) {
      setCorrection(null);
      ask(row.id);
    },
    keep: () => ask(null),
    /** The row's button was pressed; once the row is gone, the keyboard goes on beside it. */
    cancel({ row }: Payment, button: Element) {
      if (!may("account") || shop.blocked) return;
      const goOn = keyboardBeside(button);
      const { id, serverReceiptRevision: expectedRevision = 0 } = row;
      void cancelling.run(async () => {
        try {
          await shop.perform(cancelPayment, { id, expectedRevision });
          showToast.success("Payment cancelled");
          goOn();
        } finally {
          ask(null);
        }
      });
    },
  };
}

/** What takes the keyboard to the row beside that of a button, or from the last row to the first field of the list. */
function keyboardBeside(button: Element): () => void {
  const row = button.closest("tr");
  const beside = row?.nextElementSibling ?? row?.previousElementSibling;
  const next = beside?.querySelector("button") ?? button.closest(".list-room")?.querySelector("input");
  return () => next?.focus();
}
