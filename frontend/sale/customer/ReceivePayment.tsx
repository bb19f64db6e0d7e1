import { type KeyboardEvent, useEffect, useEffectEvent, useRef } from "react";
import { isUnderWay } from "../../../shared/bridge/shopCommands";
import { newPaymentId, receivePayment } from "../../../shared/events/customerPayment";
import { Refusal } from "../../../shared/refusal";
import type { CustomerAccountDraft } from "../../../shared/sale/saleToBill";
import { desktopMessage } from "../../core/desktopMessage";
import { currentBusinessDay } from "../../core/providers/businessDayClient";
import type { Shop } from "../../core/shopServer/useShop";
import { showToast } from "../../core/showToast";
import { sharedRows } from "../../core/store/storeClient";
import { rupees } from "../../core/text/rupees";
import { Button, NumberField, useAction, useFeatureGuard } from "../../kit";
import { endTurn } from "../draft/emptiedCart";
import { type TypedPayment, useSaleDraft, useSaleNow } from "../draft/saleDraft";
import { isCursorElsewhere } from "./isCursorElsewhere";
import { keepTyping } from "./keepTyping";
import { RECEIVE_BLOCK } from "./pressReceive";

const NOT_SAVED = "Could not save payment.";

interface Props {
  account: CustomerAccountDraft;
  /** What the customer owes from before. */
  due: number;
  cashier: string;
  shop: Pick<Shop, "perform" | "blocked" | "ended">;
  focusSearch(): void;
}

/** Takes money that the customer owes from before. */
export function ReceivePayment({ account, due, cashier, shop, focusSearch }: Props) {
  const sale = useSaleNow();
  const [receiving, setReceiving] = useSaleDraft("receiving");
  const { busy, run } = useAction(NOT_SAVED, showToast.error);
  const may = useFeatureGuard("Customers");
  const row = useRef<HTMLDivElement>(null);
  /** The payment that has left last. */
  const left = useRef<TypedPayment & { isDone?: true }>(undefined);
  /** Receive was pressed for the next one before the last had its answer. */
  const isNextPressed = useRef(false);
  const typed = receiving?.amount ?? "";
  const amount = Number(typed) || 0;
  const { customerId, name } = account;
  const isInField = (id: string) => sale.get("receiving")?.id === id;

  /** The payment was saved or given up. What was typed since it has left stays. */
  const end = (id: string) => {
    if (left.current?.id === id) left.current = { ...left.current, isDone: true };
    if (isInField(id)) setReceiving(null);
  };
  const endRecovered = useEffectEvent(end);
  const recovered = shop.ended?.requestId;
  useEffect(() => {
    if (recovered) endRecovered(newPaymentId(recovered));
  }, [recovered]);
  // That was done on another page: it stands on the account.
  useEffect(() => {
    const id = sale.get("receiving")?.id;
    if (id && sharedRows("pos_ledger_txns").some((row) => row.id === id)) endRecovered(id);
  }, [sale]);

  const store = async (payment: TypedPayment) => {
    const { id } = payment;
    left.current = { ...payment, hasLeft: true };
    setReceiving(left.current);
    try {
      await shop.perform(receivePayment, { id, customerId, amount, date: currentBusinessDay(), userName: cashier });
    } catch (error) {
      if (isUnderWay(error)) throw error;
      // A scan that passes through the field just now gives it back as it was typed.
      if (left.current?.id === id) left.current = payment;
      if (!isInField(id)) throw new Refusal(`${rupees(amount)} from ${name}: ${desktopMessage(error, NOT_SAVED)}`);
      setReceiving(payment);
      throw error;
    }
    const isWaitedFor = isInField(id) && !isCursorElsewhere(row.current);
    end(id);
    if (isWaitedFor) focusSearch();
    showToast.success(`${rupees(amount)} received from ${name}`);
  };
  const receive = () => {
    if (!receiving || !(amount > 0) || !may("account")) return;
    isNextPressed.current = busy && !receiving.hasLeft;
    if (busy) return;
    // Many come only to pay.
    if (!shop.blocked && sale.get("cart").length === 0) endTurn(sale);
    void run(() => store(receiving));
  };
  const receiveNext = useEffectEvent(() => {
    if (isNextPressed.current) receive();
  });
  useEffect(() => {
    if (!busy) receiveNext();
  }, [busy]);

  /**
   * What is typed once a payment has left is another one. But the digits of a scan only pass through the field, and give
   * back at once, and not key by key, what stood there: that payment, or nothing if it is booked by then.
   */
  const change = (text: string) => {
    isNextPressed.current = false;
    setReceiving((now) => {
      const before = left.current;
      if (before?.amount === text) {
        if (text.slice(0, -1) !== (now?.amount ?? "")) return before.isDone ? null : before;
        left.current = undefined;
      }
      return { id: now && !now.hasLeft ? now.id : newPaymentId(), amount: text };
    });
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only keeps keys from the screen
    <div
      ref={row}
      {...RECEIVE_BLOCK}
      className="grid gap-1"
      onKeyDown={(event: KeyboardEvent) => {
        keepTyping(event);
        if (event.target instanceof HTMLInputElement && event.key === "Enter" && !event.repeat) receive();
      }}
    >
      <div className="flex items-end gap-2">
        <div className="flex-1">
          <NumberField label="Receive" placeholder="Amount" className="control-sm" value={typed} onChange={change} />
        </div>
        <Button size="sm" busy={busy && receiving?.hasLeft === true} disabled={!(amount > 0)} onClick={receive}>
          Receive
        </Button>
      </div>
      {/* A note that was handed over to get change back. */}
      {!busy && amount > due && (
        <p className="text-sm text-warn">{`${rupees(amount - due)} more than owed: kept as an advance, not given back as change.`}</p>
      )}
    </div>
  );
}
