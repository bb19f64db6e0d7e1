/*
 * Shows a day's payments as a table in which one row at a time can turn into fields. The state of
 * that correction lives in `changes`, which the caller passes in: the cells read it to choose
 * between text and field, typing goes back through `changes.change`, and Enter, Escape or the
 * buttons end it. Each cell decides for itself by comparing its row's id with the correction's id,
 * so the columns need no separate editing mode.
 */
import { Wallet } from "lucide-react";
import type { KeyboardEvent } from "react";
import { paymentLabel } from "../../../shared/sale/paymentLabel";
import { rupees } from "../../core/text/rupees";
import {
  Button,
  type Column,
  DataTable,
  EmptyState,
  LongText,
  NumberField,
  SelectField,
  TextField,
  useScansKeptOut,
} from "../../kit";
import { AccountBalance } from "../AccountBalance";
import { type Accounts, balanceOf } from "../accounts";
import { type CustomerTexts, entryTime, noteOf, type Payment } from "./collection";
import { PAYMENT_METHODS } from "./paymentMethods";
import type { Correction, usePaymentChanges } from "./usePaymentChanges";

interface Props extends CustomerTexts {
  payments: readonly Payment[];
  accounts: Accounts;
  changes: ReturnType<typeof usePaymentChanges>;
}

/** The payments of a day. One at a time becomes a row of fields. */
export function CollectionTable({ payments, accounts, names, codes, changes }: Props) {
  const { correction } = changes;
  const keepScansOut = useScansKeptOut();
  // Answers the typed values for the row under correction and null for the others. There is a
  // single `correction`, so opening another row moves the fields there.
  const fieldsOf = ({ row }: Payment) => (correction?.id === row.id ? correction : null);
  // Enter saves and Escape leaves; both are stopped here so that they don't also act on whatever
  // surrounds the table. A held Enter repeats its keydown event, and the repeats are swallowed
  // without saving again.
  const press = (event: KeyboardEvent) => {
    if (event.key !== "Enter" && event.key !== "Escape") return;
    event.preventDefault();
    event.stopPropagation();
    if (event.key === "Escape") changes.leave();
    else if (!event.repeat) changes.save();
  };
  // Props shared by the three editable cells. `Name` ties the value's type to the field, so the
  // method cell can't be handed an amount. The label is hidden on screen because the column title
  // already says it.
  const field = <Name extends keyof Correction>(typed: Correction, name: Name, label: string) => ({
    label,
    hideLabel: true,
    className: "control-sm",
    value: typed[name],
    // Sends just the one field that changed. The scan guard below is bound to the capture phase,
    // so it sees a key before `press` does and can act before an Enter is taken as a save.
    onChange: (value: Correction[Name]) => changes.change({ [name]: value }),
    onKeyDownCapture: keepScansOut,
    onKeyDown: press,
  });

  // The payments come newest first, so counting down gives the oldest number 1: of three payments
  // the rows read 3, 2, 1. A later payment goes on top without renumbering the ones below it.
  const numbers = new Map(payments.map(({ row }, index) => [row.id, payments.length - index]));
  const columns: Column<Payment>[] = [
    { key: "number", title: "#", width: "2.75rem", cell: ({ row }) => numbers.get(row.id) },
    { key: "time", title: "Time", width: "5.25rem", cell: ({ row }) => entryTime(row) },
    { key: "code", title: "ID", width: "4.5rem", cell: ({ row }) => codes.get(row.partyId) ?? row.partyId },
    {
      key: "customer",
      title: "Customer",
      // Falls back to the customer's id when no name is known, so the cell is not left empty.
      cell: ({ row }) => (
        <div className="font-semibold">
          <LongText>{names.get(row.partyId) ?? row.partyId}</LongText>
        </div>
      ),
    },
    {
      key: "reference",
      title: "Reference",
      width: "8.25rem",
      cell: (payment) => {
        const typed = fieldsOf(payment);
        return typed ? <TextField {...field(typed, "refNo", "Edit reference")} /> : noteOf(payment.row);
      },
    },
    {
      key: "method",
      title: "Method",
      width: "7.5rem",
      cell: (payment) => {
        const typed = fieldsOf(payment);
        if (!typed) return paymentLabel(payment.method);
        return (
          <SelectField {...field(typed, "method", "Edit method")}>
            {PAYMENT_METHODS.map(({ method, name }) => (
              <option key={method} value={method}>
                {name}
              </option>
            ))}
          </SelectField>
        );
      },
    },
    {
      key: "amount",
      title: "Amount",
      width: "7.5rem",
      right: true,
      // The amount takes the focus when a row opens, though the reference and method fields stand
      // before it.
      cell: (payment) => {
        const typed = fieldsOf(payment);
        if (typed) return <NumberField autoFocus {...field(typed, "amount", "Edit amount")} />;
        return <span className="font-semibold">{rupees(payment.row.credit)}</span>;
      },
    },
    {
      key: "balance",
      title: "Balance now",
      width: "8rem",
      right: true,
      // The balance of the whole account as it is now, not as it was after this payment. Two
      // payments of one customer therefore show the same figure.
      cell: ({ row }) => <AccountBalance balance={balanceOf(accounts, row.partyId)} />,
    },
    {
      key: "actions",
      title: "Actions",
      width: "9.75rem",
      right: true,
      // A payment that can't be changed from here shows the counter it was taken at instead of
      // buttons; the text is empty when no counter is recorded.
      cell: (payment) =>
        changes.canChange(payment) ? (
          <Actions
            payment={payment}
            customer={names.get(payment.row.partyId) ?? payment.row.partyId}
            changes={changes}
          />
        ) : (
          <span className="text-muted">{payment.counterId}</span>
        ),
    },
  ];
  return (
    <DataTable
      label="Received payments"
      columns={columns}
      rows={payments}
      rowKey={({ row }) => row.id}
      empty={
        <EmptyState
          icon={Wallet}
          title="No payments received on this day."
          note="To take money into an account, press Receive Payment beside the customer."
        />
      }
    />
  );
}

interface ActionsProps extends Pick<Props, "changes"> {
  payment: Payment;
  customer: string;
}

/**
 * One of three pairs of buttons: Save and Close during a correction, a question before cancelling,
 * otherwise Edit and Cancel. The correction is tested first and wins if both ids match. The keys
 * on No and Edit make React mount a new button instead of reusing the one in that place, and
 * autoFocus works only on mounting.
 */
function Actions({ payment, customer, changes }: ActionsProps) {
  const { correction, askedId, leftId, busy } = changes;
  const { id, credit } = payment.row;
  // Tells the buttons of different rows apart for a screen reader, for example "Edit Rs. 50 from
  // Bilal".
  const title = `${rupees(credit)} from ${customer}`;
  return (
    <div className="flex justify-end gap-1">
      {correction?.id === id ? (
        <>
          <Button size="sm" variant="main" busy={busy} onClick={changes.save}>
            Save
          </Button>
          <Button size="sm" onClick={changes.leave}>
            Close
          </Button>
        </>
      ) : askedId === id ? (
        <>
          <Button
            size="sm"
            variant="danger"
            busy={busy}
            onClick={(event) => changes.cancel(payment, event.currentTarget)}
          >
            Yes, cancel
          </Button>
          <Button key="no" size="sm" autoFocus onClick={changes.keep}>
            No
          </Button>
        </>
      ) : (
        <>
          <Button
            key="edit"
            size="sm"
            aria-label={`Edit ${title}`}
            autoFocus={leftId === id}
            onClick={() => changes.edit(payment)}
          >
            Edit
          </Button>
          <Button size="sm" aria-label={`Cancel ${title}`} onClick={() => changes.askToCancel(payment)}>
            Cancel
          </Button>
        </>
      )}
    </div>
  );
}
