import { type KeyboardEvent, useState } from "react";
import { localDay } from "../../../shared/day/businessDay";
import { newPaymentId, receiveCustomerPayment } from "../../core/providers/customerPayments";
import { showToast } from "../../core/showToast";
import { rupees } from "../../core/text/rupees";
import { Button, NumberField, useAction, useFeatureGuard } from "../../kit";
import type { CustomerAccountDraft } from "../screen/saleDraft";
import type { ShopCustomers } from "./customerChoice";

interface Props {
  account: CustomerAccountDraft;
  cashier: string;
  shop: ShopCustomers;
}

/** Takes money that the customer owes from before. */
export function ReceivePayment({ account, cashier, shop }: Props) {
  const [typed, setTyped] = useState("");
  const [id, setId] = useState(newPaymentId);
  const { busy, run } = useAction("Could not save payment.", showToast.error);
  const may = useFeatureGuard("Customers");
  const amount = Number(typed) || 0;
  const { customerId, name } = account;

  const store = async () => {
    if (shop.isShared) {
      const payment = { amount, method: "cash", refNo: "", description: `Payment received from ${name}` };
      await shop.submit({ kind: "receive", localId: Number(customerId), date: localDay(new Date()), ...payment });
    } else {
      await receiveCustomerPayment({ id, customerId, amount, userName: cashier });
    }
    setTyped("");
    setId(newPaymentId());
    showToast.success(`${rupees(amount)} received from ${name}`);
  };
  const receive = () => {
    if (shop.blocked || !may("account") || !(amount > 0)) return;
    void run(store);
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only keeps keys from the screen
    <div
      className="flex items-end gap-2"
      onKeyDown={(event: KeyboardEvent) => {
        if (!(event.target instanceof HTMLInputElement)) return;
        event.stopPropagation();
        if (event.key === "Enter" && !event.repeat) receive();
      }}
    >
      <div className="flex-1">
        <NumberField label="Receive" placeholder="Amount" className="control-sm" value={typed} onChange={setTyped} />
      </div>
      <Button size="sm" busy={busy} disabled={!(amount > 0)} onClick={receive}>
        Receive
      </Button>
    </div>
  );
}
