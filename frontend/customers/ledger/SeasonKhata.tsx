/*
 * Shows a customer's credit split by season, with what is late and what can be charged for it.
 * `seasonKhata` works the seasons out from the account's rows, the shop's rules and the day, and
 * the table, the overdue sum and the reminder all read that one result. An administrator can add a
 * late charge, which goes through `shop.perform` and isn't added to the seasons here: they follow
 * the account's rows.
 */
import { MessageCircle, Plus, Wheat } from "lucide-react";
import { useMemo } from "react";
import { type SeasonCreditLine, seasonKhata } from "../../../shared/agri/seasonCredit";
import { localDay } from "../../../shared/day/businessDay";
import { chargeLatePayment } from "../../../shared/events/lateCharge";
import { seasonReminderUrdu } from "../../agri";
import { useAuth } from "../../core/auth";
import { getAgriSettings, getShopProfile } from "../../core/settings";
import type { Shop } from "../../core/shopServer/useShop";
import { showToast } from "../../core/showToast";
import { useStored } from "../../core/store/useStored";
import { formatDate } from "../../core/text/format";
import { formatMoney } from "../../core/text/rupees";
import { useCalendarDay } from "../../core/useCalendarDay";
import { Badge, Button, Card, type Column, Table, useAction, useFeatureGuard } from "../../kit";
import type { Account } from "../account/useAccount";
import { sendTextOnWhatsApp } from "../whatsapp/send";
import { whatsappNumber } from "../whatsapp/whatsappNumber";
import type { LedgerCustomer } from "./useLedgerCustomer";

interface Props {
  customer: LedgerCustomer;
  account: Account;
  shop: Pick<Shop, "perform" | "blocked">;
}

/** A farmer's credit by crop season, each due after its harvest. For agri shops. */
export function SeasonKhata({ customer: { id, name, phone }, account, shop }: Props) {
  const { user } = useAuth();
  // Read as stored state, so a change of the rules in the settings also reaches the seasons shown
  // here.
  const rules = useStored(getAgriSettings);
  const today = useCalendarDay();
  const may = useFeatureGuard("Customers");
  const posting = useAction("The charge could not be added.", showToast.error);

  const { rows } = account;
  // The day is among the inputs, so lateness is worked out again when the date changes, even if no
  // row was added.
  const { seasons, advance } = useMemo(() => seasonKhata(rows, rules, today), [rows, rules, today]);
  // An account in advance counts as owing nothing: -500 becomes 0, which also hides the reminder
  // button. The advance is told in the line below the table.
  const balance = Math.max(0, account.balance);
  const number = whatsappNumber(phone);
  const percent = rules.lateChargePercent;
  // All three must hold for the charge buttons to appear. With a rate of 0 there is nothing to
  // charge, and a blocked shop can't take the entry.
  const mayCharge = user?.role === "admin" && percent > 0 && !shop.blocked;

  const addCharge = (season: SeasonCreditLine) => {
    if (!may("account")) return;
    const now = new Date();
    // Both the time and the day come from the same `now`, so they can't fall on two sides of
    // midnight.
    const asked = { at: now.toISOString(), today: localDay(now), userName: user?.name || "Staff" };
    void posting.run(async () => {
      // The message names the amount that `perform` gives back, not the one on the button, so it
      // tells what the event returned.
      const amount = await shop.perform(chargeLatePayment, { customerId: id, season, rules, ...asked });
      showToast.success(`Late-payment charge ${formatMoney(amount)} added to ${season.label}`);
    });
  };
  const remind = (to: string) =>
    sendTextOnWhatsApp(to, seasonReminderUrdu(getShopProfile().name, name, seasons, balance));

  const columns = columnsFor(seasons);
  // `columnsFor` builds a new array on each render, so the push below adds one charge column and
  // they don't pile up. A shared or memoized array would grow with each render.
  if (mayCharge) {
    // A season with nothing to charge gets an empty cell. `posting` is shared by the rows, so
    // while one charge is being saved the buttons of the other seasons are busy too.
    const cell = (season: SeasonCreditLine) =>
      season.lateDue > 0 && (
        <Button size="sm" icon={Plus} busy={posting.busy} onClick={() => addCharge(season)}>
          {`Add charge ${formatMoney(season.lateDue)}`}
        </Button>
      );
    columns.push({ key: "charge", title: "Late charge", hideTitle: true, width: "13rem", right: true, cell });
  }
  return (
    <Card
      flush
      title="Season credit"
      icon={Wheat}
      actions={
        <>
          <span>{`Balance ${formatMoney(balance)}`}</span>
          <Overdue seasons={seasons} />
          {number && balance > 0 && (
            <Button size="sm" icon={MessageCircle} onClick={() => remind(number)}>
              Urdu Reminder
            </Button>
          )}
        </>
      }
    >
      {seasons.length > 0 ? (
        <Table label="Season credit" columns={columns} rows={seasons} rowKey={({ key }) => key} />
      ) : (
        <p className="px-3.5 py-3 text-muted">No credit on this account yet.</p>
      )}
      <p className="border-t border-line px-3.5 py-2 text-sm text-muted">
        Payments and returns settle the oldest season first.
        {advance > 0 && ` Advance on account: ${formatMoney(advance)}.`}
        {percent > 0 && ` Late charge ${percent}% per month after the due date, added only by an administrator.`}
      </p>
    </Card>
  );
}

/**
 * Adds up the open balances of late seasons only: 3,000 that is 10 days late and 2,000 that isn't
 * late give 3,000. Nothing is shown for a sum of 0.
 */
function Overdue({ seasons }: { seasons: readonly SeasonCreditLine[] }) {
  const overdue = seasons.reduce((sum, { overdueDays, balance }) => sum + (overdueDays > 0 ? balance : 0), 0);
  return overdue > 0 && <span className="font-semibold text-bad">{`Overdue ${formatMoney(overdue)}`}</span>;
}

/**
 * The late charge has a column only if some season has one, so that a shop without such charges
 * doesn't see a row of dashes. It stands between what was taken and what was paid.
 */
function columnsFor(seasons: readonly SeasonCreditLine[]): Column<SeasonCreditLine>[] {
  const late: Column<SeasonCreditLine> = {
    key: "late",
    title: "Late charge",
    right: true,
    cell: (season) => (season.late > 0 ? formatMoney(season.late) : "—"),
  };
  return [
    { key: "season", title: "Season", cell: ({ label }) => <span className="font-semibold">{label}</span> },
    { key: "due", title: "Due", cell: ({ due }) => formatDate(due) },
    { key: "taken", title: "Taken", right: true, cell: ({ taken }) => formatMoney(taken) },
    ...(seasons.some((season) => season.late > 0) ? [late] : []),
    { key: "paid", title: "Paid", right: true, cell: ({ paid }) => formatMoney(paid) },
    {
      key: "balance",
      title: "Balance",
      right: true,
      cell: ({ balance }) => <span className="font-semibold">{formatMoney(balance)}</span>,
    },
    { key: "status", title: "Status", width: "9.5rem", cell: (season) => <Status season={season} /> },
  ];
}

/**
 * A settled season reads "Paid" however long ago it was due, so the balance is checked before the
 * days. With a balance left, 12 overdue days give "12 days late", and 0 gives the due date.
 */
function Status({ season: { balance, overdueDays, due } }: { season: SeasonCreditLine }) {
  if (balance <= 0) return <Badge tone="good">Paid</Badge>;
  return overdueDays > 0 ? (
    <Badge tone="bad">{`${overdueDays} days late`}</Badge>
  ) : (
    <Badge>{`Due ${formatDate(due)}`}</Badge>
  );
}
