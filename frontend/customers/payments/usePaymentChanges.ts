import { useState } from "react";
import type { CashEntry } from "../../../shared/records/cash";
import { useAuth } from "../../core/auth";
import { cancelCustomerPayment, editCustomerPayment } from "../../core/providers/customerPayments";
import { useShopCustomers } from "../../core/shopServer/counterQueue";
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
  const isShared = useAuth().user?.multiCounter === true;
  const may = useFeatureGuard("Customers");
  const [correction, setCorrection] = useState<Correction | null>(null);
  /** The payment whose cancelling waits for a yes. */
  const [askedId, ask] = useState<string | null>(null);
  /** The payment whose fields were closed last: the keyboard goes on there. */
  const [leftId, setLeftId] = useState<string | null>(null);
  const leave = () => {
    setLeftId(correction?.id ?? null);
    setCorrection(null);
  };
  const shop = useShopCustomers(isShared, () => {
    setCorrection(null);
    ask(null);
  });
  const saving = useAction("Could not update the payment.", showToast.error);
  const cancelling = useAction("Could not cancel the payment.", showToast.error);

  return {
    shop,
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
      const { id, expectedRevision, method, refNo } = correction;
      const amount = Number(correction.amount);
      void saving.run(async () => {
        if (isShared) {
          const changed = { amount, method, refNo: refNo.trim() };
          await shop.submit({ kind: "editReceipt", receiptId: id, expectedRevision, ...changed });
        } else {
          await editCustomerPayment(id, { amount, method, refNo });
        }
        showToast.success("Payment updated");
        leave();
      });
    },
    askToCancel({ row }: Payment) {
      setCorrection(null);
      ask(row.id);
    },
    keep: () => ask(null),
    cancel({ row }: Payment) {
      if (!may("account") || shop.blocked) return;
      const { id, serverReceiptRevision: expectedRevision = 0 } = row;
      void cancelling.run(async () => {
        try {
          if (isShared) await shop.submit({ kind: "cancelReceipt", receiptId: id, expectedRevision });
          else await cancelCustomerPayment(id);
          showToast.success("Payment cancelled");
        } finally {
          ask(null);
        }
      });
    },
  };
}
