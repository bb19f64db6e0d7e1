/*
 * Lists a customer's instalments with what is left and what is late, and offers a WhatsApp
 * reminder. The rows come in already matched with payments. `summarizeInstallments` and the badge
 * of each row both measure them against the same `today`, so lateness is judged by one day across
 * the card.
 */
import { CalendarClock, MessageCircle } from "lucide-react";
import { type InstallmentRow, summarizeInstallments } from "../../../shared/sale/installments";
import { getShopProfile } from "../../core/settings";
import { formatDate } from "../../core/text/format";
import { formatMoney } from "../../core/text/rupees";
import { useCalendarDay } from "../../core/useCalendarDay";
import { Badge, Button, Card, type Column, Table } from "../../kit";
import { installmentReminderMessage } from "../whatsapp/reminder";
import { sendTextOnWhatsApp } from "../whatsapp/send";
import { whatsappNumber } from "../whatsapp/whatsappNumber";
import type { LedgerCustomer } from "./useLedgerCustomer";

interface Props {
  customer: LedgerCustomer;
  /**
   * What is owed on the whole account. It goes only into the reminder, beside the overdue sum,
   * while the card itself shows sums of the instalments.
   */
  balance: number;
  /** From `useInstallments`. */
  rows: readonly InstallmentRow[];
}

/** What a customer pays by the month, and what is late of it. Nothing for a customer without instalments. */
export function InstallmentPlans({ customer: { name, phone }, balance, rows }: Props) {
  const today = useCalendarDay();
  // Stands after the hook above, which has to run on each render, with or without rows.
  if (rows.length === 0) return null;

  const { remaining, overdue, nextDue } = summarizeInstallments(rows, today);
  // Without a usable number there is no reminder button, so `remind` gets its number from the
  // button's own check.
  const number = whatsappNumber(phone);
  const remind = (to: string) =>
    sendTextOnWhatsApp(to, installmentReminderMessage(getShopProfile().name, name, overdue, balance, nextDue));

  const columns: Column<InstallmentRow>[] = [
    { key: "invoice", title: "Invoice", cell: ({ orderId }) => <span title={orderId}>{orderId}</span> },
    { key: "no", title: "No.", width: "4rem", cell: ({ no }) => no },
    { key: "due", title: "Due Date", cell: ({ due }) => formatDate(due) },
    { key: "amount", title: "Amount", right: true, cell: ({ amount }) => formatMoney(amount) },
    { key: "unpaid", title: "Unpaid", right: true, cell: ({ unpaid }) => (unpaid > 0 ? formatMoney(unpaid) : "—") },
    { key: "status", title: "Status", width: "8rem", cell: (row) => <Status row={row} today={today} /> },
  ];
  // A row's key joins the invoice and the instalment number, since one invoice has several rows
  // and each plan can have the same numbers.
  return (
    <Card
      flush
      title="Installments"
      icon={CalendarClock}
      actions={
        <>
          <span>{`Remaining ${formatMoney(remaining)}`}</span>
          {overdue > 0 && <span className="font-semibold text-bad">{`Overdue ${formatMoney(overdue)}`}</span>}
          {number && remaining > 0 && (
            <Button size="sm" icon={MessageCircle} onClick={() => remind(number)}>
              Send Reminder
            </Button>
          )}
        </>
      }
    >
      <Table label="Installments" columns={columns} rows={rows} rowKey={({ orderId, no }) => `${orderId} ${no}`} />
    </Card>
  );
}

/**
 * The order of the checks matters. Paid comes first, or an old instalment that was settled would
 * read as overdue. Overdue comes before part paid: with 400 unpaid of 1,000, a due date of
 * yesterday gives "Overdue" and one of tomorrow "Part paid".
 */
function Status({ row: { unpaid, amount, due }, today }: { row: InstallmentRow; today: string }) {
  if (unpaid === 0) return <Badge tone="good">Paid</Badge>;
  // The days are compared as text, which needs both in the same year-month-day form. One that is
  // due today isn't late yet.
  if (due < today) return <Badge tone="bad">Overdue</Badge>;
  return unpaid < amount ? <Badge tone="warn">Part paid</Badge> : <Badge>Due</Badge>;
}
