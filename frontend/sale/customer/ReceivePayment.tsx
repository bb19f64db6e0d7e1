import { type KeyboardEvent, useRef } from "react";
import { newPaymentId, receivePayment, requestOf } from "../../../shared/events/customerPayment";
import type { CustomerAccountDraft } from "../../../shared/sale/saleToBill";
import { currentBusinessDay } from "../../core/providers/businessDayClient";
import type { Shop } from "../../core/shopServer/useShop";
import { showToast } from "../../core/showToast";
import { rupees } from "../../core/text/rupees";
import { Button, NumberField, useAction, useFeatureGuard } from "../../kit";
import { endTurn } from "../draft/emptiedCart";
import { useSaleDraft, useSaleNow } from "../draft/saleDraft";
import { isCursorElsewhere } from "./isCursorElsewhere";
import { keepTyping } from "./keepTyping";

interface Props {
  account: CustomerAccountDraft;
  /** What the customer owes from before. */
  due: number;
  cashier: string;
  shop: Pick<Shop, "perform" | "blocked" | "pending">;
  focusSearch(): void;
}

/** Takes money that the customer owes from before. */
export function ReceivePayment({ account, due, cashier, shop, focusSearch }: Props) {
  const sale = useSaleNow();
  const [receiving, setReceiving] = useSaleDraft("receiving");
  const { busy, run } = useAction("Could not save payment.", showToast.error);
  const may = useFeatureGuard("Customers");
  const row = useRef<HTMLDivElement>(null);
  const typed = receiving?.amount ?? "";
  const amount = Number(typed) || 0;
  const { customerId, name } = account;

  const store = async (id: string) => {
    await shop.perform(receivePayment, { id, customerId, amount, date: currentBusinessDay(), userName: cashier });
    const hasGoneOn = isCursorElsewhere(row.current);
    setReceiving(null);
    if (!hasGoneOn) focusSearch();
    showToast.success(`${rupees(amount)} received from ${name}`);
  };
  const receive = () => {
    if (!receiving || !(amount > 0) || !may("account")) return;
    // Many come only to pay.
    if (!shop.blocked && sale.get("cart").length === 0) endTurn(sale);
    void run(() => store(receiving.id));
  };

  /**
   * What is typed once a payment has left, and waits for its answer, is another one. But the digits of a scan only pass
   * through the field, which then holds the same payment as before.
   */
  const change = (text: string) =>
    setReceiving((before) => {
      const left = [before, before?.left].find((each) => each && shop.pending?.requestId === requestOf(each.id));
      if (left?.amount === text) return left;
      return { id: before && before !== left ? before.id : newPaymentId(), amount: text, ...(left && { left }) };
    });

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only keeps keys from the screen
    <div
      ref={row}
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
        <Button size="sm" busy={busy} disabled={!(amount > 0)} onClick={receive}>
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
