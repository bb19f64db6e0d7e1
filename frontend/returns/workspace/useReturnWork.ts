import { useState } from "react";
import type { ExchangeCredit } from "../../../shared/events/exchange";
import { returnSoldGoods } from "../../../shared/events/saleReturn";
import { money } from "../../../shared/money/money";
import type { CartLine } from "../../../shared/records/sale";
import { cashBackEntry } from "../../../shared/returns/cashBack";
import { leavingMarkup } from "../../../shared/returns/markupBack";
import { khataShare } from "../../../shared/returns/payout";
import type { RefundBreakdown } from "../../../shared/returns/refundBreakdown";
import { newReturnId } from "../../../shared/returns/restock";
import { useAuth } from "../../core/auth";
import type { TimedReturn, TimedSale } from "../../core/providers/orders";
import { useShop } from "../../core/shopServer/useShop";
import { showToast } from "../../core/showToast";
import { Unconfirmed } from "../../core/store/performEvent";
import { formatMoney } from "../../core/text/rupees";
import { useAction } from "../../kit";
import { pendingExchangeCredit } from "../pendingExchangeCredit";
import { tellUnstocked } from "../unstockedTexts";
import { useBillToReturn } from "./bill/useBillToReturn";
import { REASONS, reasonText } from "./ReturnReasonSelect";
import { closesBill, refundOf } from "./returnLines";
import { useChosenLines } from "./useChosenLines";

export interface ReturnInputs {
  /** The bill to open; without one it is looked for first. */
  initialOrder?: TimedSale;
  /** The bills that are found without asking the store. */
  completedOrders: readonly TimedSale[];
  returns: readonly TimedReturn[];
  userName: string;
  /** Asked before anything is taken back; a refusal has said why. */
  allowReturn?(): boolean;
  onClose(): void;
  /** For a screen that sells: what is scanned from now on is the next customer's. */
  onSaved?(): void;
  /** Gets the credit of a saved exchange. */
  onExchange?(credit: ExchangeCredit): void;
}

const NO_REFUND: RefundBreakdown = { subtotal: 0, discount: 0, tax: 0, refundTotal: 0 };

/** A return against a bill, from the found bill to the saved return. */
export function useReturnWork(inputs: ReturnInputs) {
  const [step, setStep] = useState<"search" | "noReceipt" | "select" | "confirm">(
    inputs.initialOrder ? "select" : "search",
  );
  const [category, setCategory] = useState<string>(REASONS[0]);
  const [note, setNote] = useState("");
  const [soughtLine, setSoughtLine] = useState<string>();
  const [cashBack, setCashBack] = useState<string>();
  const [saved, setSaved] = useState<{ saved: ExchangeCredit; order: TimedSale }>();
  const [id] = useState(newReturnId);
  /** The bill as it was when its return was sent. If the answer is lost, all of it may have come back since. */
  const [sent, setSent] = useState<TimedSale>();
  const { busy, run } = useAction("Return failed.", showToast.error);
  const { isShared } = useAuth();
  const bill = useBillToReturn(inputs);
  const { order } = bill;
  const goods = useChosenLines(order?.items ?? [], bill.returnedOf);
  const { lines, chosen } = goods;
  const handOver = (credit: ExchangeCredit) => {
    inputs.onClose();
    inputs.onExchange?.(credit);
    void tellUnstocked(credit.returnId);
  };
  const showSaved = (credit: ExchangeCredit, order: TimedSale) => {
    setSaved({ saved: credit, order });
    inputs.onSaved?.();
  };
  const shop = useShop("accounts", {
    /** What was sent from here is saved: nobody may confirm it once more. */
    recovered({ saleReturn }) {
      if (!sent || saleReturn?.orderId !== sent.id) return;
      const credit = pendingExchangeCredit();
      if (credit?.returnId === saleReturn.returnId) handOver(credit);
      else showSaved(saleReturn, sent);
    },
  });

  const refund = order ? refundOf(order, lines, bill.givenBack) : NO_REFUND;
  const toAccount = (order && khataShare(order, inputs.returns, refund.refundTotal)?.amount) ?? 0;
  const paidOut = money(refund.refundTotal - toAccount);
  const { refundTotal } = refund;
  const leaving =
    order && leavingMarkup(order, { refundTotal, isClosing: closesBill(lines) }, bill.givenBack, inputs.returns);
  const reason = reasonText(category, note);
  const canReturn = category.trim() !== "" && Object.keys(chosen).length > 0;

  const mayGoOn = () => canReturn && !busy && (inputs.allowReturn?.() ?? true);
  const takeBack = (more: { cashBack?: number; exchanging?: boolean }) => {
    const request = { id, orderId: order?.id ?? "", quantities: goods.entered, reason, user: inputs.userName, ...more };
    setSent(order);
    return shop.perform(returnSoldGoods, request).catch((error) => {
      // Only while nobody can tell whether it was saved, the same has to be sent again.
      if (!(error instanceof Unconfirmed)) goods.keepChosen();
      throw error;
    });
  };

  return {
    step,
    setStep,
    isShared,
    shop,
    order,
    isUnread: bill.isUnread,
    /** The line by which the bill was found, if any. */
    soughtLine,
    ...goods,
    refund,
    /** What of the refund the customer gets, and what lowers the debt on the account instead. */
    paidOut,
    toAccount,
    /** Of instalments that there is nothing left to pay for: it is owed no longer either. */
    markup: leaving?.markup ?? 0,
    category,
    setCategory,
    note,
    setNote,
    reason,
    cashBack,
    setCashBack,
    saved,
    canReturn,

    /** Opens a bill at the line by which it was found. Of what has come back, one is chosen already. */
    selectBill(found: TimedSale, line?: Pick<CartLine, "cartId">, isBack = false) {
      bill.selectBill(found);
      goods.chooseExtent("partial");
      setSoughtLine(line?.cartId);
      if (line && isBack) goods.choose(line.cartId, 1);
      setStep("select");
    },

    review() {
      if (!mayGoOn()) return;
      setCashBack(undefined);
      setStep("confirm");
    },

    async confirm() {
      const entry = cashBackEntry(cashBack, paidOut);
      if (!order || !entry.valid || !mayGoOn()) return;
      if (shop.blocked) return showToast.error("Refresh or recover shared shop records before returning.");
      await run(async () => {
        const result = await takeBack({ cashBack: entry.amount }).catch((error) => {
          setStep("select");
          throw error;
        });
        const settled =
          paidOut > 0 || toAccount === 0
            ? `Refund ${formatMoney(paidOut)}.`
            : `${formatMoney(toAccount)} went to the customer's account.`;
        showToast.success(
          isShared
            ? `Return saved on the shop server. ${settled}`
            : "Return saved. Stock and customer balance updated.",
        );
        showSaved(result, order);
      });
    },

    async exchange() {
      if (!mayGoOn()) return;
      if (shop.blocked) return showToast.error("Refresh or recover shared shop records before an exchange.");
      await run(async () => handOver(await takeBack({ exchanging: true })));
    },
  };
}

export type ReturnWork = ReturnType<typeof useReturnWork>;
