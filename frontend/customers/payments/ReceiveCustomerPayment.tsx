/*
 * Shows the dialog that takes a customer's payment and hands it to the `receivePayment` event. The
 * typed values live in the form, and the balance from the ledger is set against the typed amount
 * to preview what will remain. Saving runs through guards first, then the right of the user, then
 * the event. The dialog closes itself only once the payment is stored, either directly after
 * saving or through the callback given to the shop for a late answer.
 */
import { HandCoins, Wallet } from "lucide-react";
import { type KeyboardEvent, useRef, useState } from "react";
import { newPaymentId, receivePayment } from "../../../shared/events/customerPayment";
import { money } from "../../../shared/money/money";
import type { CashEntry } from "../../../shared/records/cash";
import { Refusal } from "../../../shared/refusal";
import { useAuth } from "../../core/auth";
import { currentBusinessDay } from "../../core/providers/businessDayClient";
import { useLedger } from "../../core/providers/ledger";
import { useShop } from "../../core/shopServer/useShop";
import { showToast } from "../../core/showToast";
import { rupees } from "../../core/text/rupees";
import {
  classes,
  DateField,
  FormDialog,
  FormSection,
  NumberField,
  SelectField,
  TextField,
  useAction,
  useFeatureGuard,
  useForm,
} from "../../kit";
import { usePaymentNotice } from "../account/usePaymentNotice";
import { paymentDayProblem, presentDays } from "./paymentDay";
import { PAYMENT_METHODS } from "./paymentMethods";

interface Props {
  /** The id as text. */
  customerId: string;
  customerName: string;
  onClose(): void;
  /** Called before the dialog closes over a stored payment. */
  onSaved?(): void;
}

interface Fields {
  amount: string;
  date: string;
  method: CashEntry["method"];
  refNo: string;
}

/** Takes money that a customer pays into the account. It is open while it is rendered. */
export function ReceiveCustomerPayment({ customerId, customerName, onClose, onSaved }: Props) {
  const { isShared, user, posPermissions } = useAuth();
  // Above zero the customer owes the shop, below zero there is an advance. The Outstanding figure
  // shows an advance as 0, while the preview at the bottom counts with the real balance.
  const due = useLedger().balanceFor("customer", customerId);
  const may = useFeatureGuard("Customers");
  // Passed to `shop.perform` as well as called after it, so a payment that is confirmed late
  // closes the dialog in the same way.
  const finish = () => {
    onSaved?.();
    onClose();
  };
  const shop = useShop("accounts");
  // Starts on the current business day with cash. The permitted days are asked for at each check
  // rather than once, so a dialog left open is not held to old ones.
  const form = useForm<Fields>({ amount: "", date: currentBusinessDay(), method: "cash", refNo: "" }, ({ date }) => ({
    date: paymentDayProblem(date, presentDays()),
  }));
  const action = useAction("Could not save payment.");
  // Made once for as long as the dialog is mounted. Pressing Save again after a failure sends the
  // same id, so the payment keeps one identity over all attempts; an id made inside `save` would
  // differ each time.
  const [id] = useState(newPaymentId);
  const reference = useRef<HTMLInputElement>(null);
  // An empty or unreadable amount counts as 0 here, so the preview shows the present balance until
  // a number is typed.
  const amount = Number(form.values.amount) || 0;
  const { date, method } = form.values;
  const noticeOf = usePaymentNotice();
  // Only cash is checked for a notice; for the other methods this is false and nothing is drawn.
  const notice = method === "cash" && noticeOf("in", { date, amount });

  // Without shared use everybody passes. Otherwise the user must be an admin or have the
  // permission set to exactly true, so a missing permission refuses. It throws inside the action,
  // which ends the save before anything is sent.
  const checkRight = () => {
    if (!isShared || user?.role === "admin" || posPermissions.canReceivePayment === true) return;
    throw new Refusal(
      "Receiving khata payments is turned off for cashiers. Ask the administrator to allow it in Roles & Permissions.",
    );
  };
  const save = () => {
    if (shop.blocked || !may("account")) return;
    void action.run(async () => {
      checkRight();
      // `||` and not `??` for the name, so an empty name becomes "Staff" too.
      const payment = {
        id,
        customerId,
        amount,
        date,
        method,
        refNo: form.values.refNo,
        userName: user?.name || "Staff",
      };
      // The message and the closing wait for this to succeed. If it throws, both are skipped and
      // the dialog stays open with what was typed.
      await shop.perform(receivePayment, payment, finish);
      showToast.success(`${rupees(amount)} received from ${customerName}`);
      finish();
    });
  };

  /** Date and method are mostly right as they are. */
  const skipToReference = (event: KeyboardEvent) => {
    // Only a plain Tab jumps; Shift+Tab still goes back as usual.
    if (event.key !== "Tab" || event.shiftKey) return;
    event.preventDefault();
    reference.current?.focus();
  };
  return (
    <FormDialog
      title="Receive Payment"
      note={customerName}
      icon={HandCoins}
      size="sm"
      form={form}
      action={action}
      submitLabel="Save Payment"
      isIncomplete={shop.blocked}
      onSave={save}
      onClose={onClose}
    >
      {shop.panel}
      <div className="flex items-center gap-3 rounded-lg border border-line bg-soft px-3 py-2">
        <p title={customerName} className="min-w-0 flex-1 truncate font-strong">
          {customerName}
        </p>
        <div className="text-right">
          <p className="text-sm text-muted">Outstanding</p>
          <p className={classes("text-lg font-strong", due > 0 ? "text-bad" : "text-good")}>
            {rupees(Math.max(0, due))}
          </p>
        </div>
      </div>
      <FormSection icon={Wallet} title="Payment">
        <NumberField
          label="Amount received (Rs.)"
          placeholder="0"
          onKeyDown={skipToReference}
          {...form.field("amount")}
        />
        <div className="grid grid-cols-2 gap-3">
          <DateField label="Payment date" {...form.field("date")} />
          <SelectField label="Payment method" {...form.field("method")}>
            {PAYMENT_METHODS.map(({ method, name }) => (
              <option key={method} value={method}>
                {name}
              </option>
            ))}
          </SelectField>
        </div>
        <TextField ref={reference} label="Reference (optional)" {...form.field("refNo")} />
      </FormSection>
      <Remaining amount={money(due - amount)} />
      {notice && <p className="text-sm text-warn">{notice}</p>}
      <p className="text-sm text-muted">Payment against the customer's account; no new sale is created.</p>
    </FormDialog>
  );
}

/** What the account will stand at. */
function Remaining({ amount }: { amount: number }) {
  // Below zero the customer has paid more than was due: 500 due and 700 paid gives -200, shown as
  // "Advance credit" of 200 with an explanation. Exactly zero still reads "Remaining due", in the
  // good colour.
  const isAdvance = amount < 0;
  const shown = rupees(Math.abs(amount));
  return (
    <div>
      <p className="font-semibold">
        {isAdvance ? "Advance credit: " : "Remaining due: "}
        <span className={amount > 0 ? "text-warn" : "text-good"}>{shown}</span>
      </p>
      {isAdvance && (
        <p className="text-sm text-muted">
          {`This is ${shown} more than the customer owes. The extra stays on the account as advance credit.`}
        </p>
      )}
    </div>
  );
}
