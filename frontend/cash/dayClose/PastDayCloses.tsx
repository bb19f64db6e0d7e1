/*
 * Lists the closed days in a table, and lets the user look at one or send its report again. Two
 * states steer what appears beside the table: the close that is being viewed, and the report that
 * waits for a yes. The buttons of a row just set these states; sending happens in confirmSend,
 * once the question is answered and maySend agrees. The closes must come newest first, because the
 * one before a close and the latest one are found by their places.
 */
import { CalendarCheck, Eye, Mail, MessageCircle } from "lucide-react";
import { useRef, useState } from "react";
import type { DayCloseRecord } from "../../../shared/records/dayClose";
import { reportedDate } from "../../../shared/reports/reportedDate";
import { formatMoney } from "../../core/text/rupees";
import { Button, type Column, ConfirmationCard, DataTable, DottedTexts, EmptyState, IconButton } from "../../kit";
import { closedTime } from "./dayCloseText";
import { balanceOf, shownDifference } from "./drawer";
import { PastDayCloseDialog } from "./PastDayCloseDialog";
import type { DayReports } from "./useDayReports";

/** A report that is to be sent again: by e-mail, or to one of the recipients on WhatsApp. */
interface SendRequest {
  /**
   * Without `whatsapp` the request means e-mail. The index is the recipient's place in the channel
   * list and is what the sending call gets; the name is there for the question's text.
   */
  close: DayCloseRecord;
  whatsapp?: { name: string; index: number };
}

interface Props {
  closes: readonly DayCloseRecord[];
  /** Whose they are, in a shop with several counters. */
  counterId: string | null;
  reports: DayReports;
  /**
   * Asked when the user confirms, not when the buttons are drawn, so the answer fits the moment of
   * sending. A false drops the request.
   */
  maySend(): boolean;
}

/** The closed days, the newest first, each with its figures and its report. */
export function PastDayCloses({ closes, counterId, reports, maySend }: Props) {
  // Holds the very object from `closes`, not its id: its place in the list and whether it is the
  // latest are both found by identity.
  const [viewed, view] = useState<DayCloseRecord | null>(null);
  const [request, ask] = useState<SendRequest | null>(null);

  // The question goes away first, whether or not the sending is then allowed. The test is on the
  // `whatsapp` object and not on its index, since the first recipient has index 0, which is falsy.
  // The promise isn't awaited here.
  const confirmSend = ({ close, whatsapp }: SendRequest) => {
    ask(null);
    if (!maySend()) return;
    void (whatsapp ? reports.whatsappReport(close, whatsapp.index) : reports.emailReport(close));
  };

  const columns: Column<DayCloseRecord>[] = [
    {
      key: "date",
      title: "Date",
      width: "13rem",
      // A close that took in several dates shows its range, such as "2025-03-10 to 2025-03-12";
      // one without a firstDate shows its single date.
      cell: ({ firstDate, date }) => (firstDate ? `${firstDate} to ${date}` : date),
    },
    {
      key: "user",
      title: "Closed by",
      cell: ({ user, closedAt }) => <DottedTexts texts={[user, closedTime(closedAt)]} />,
    },
    { key: "counted", title: "Counted", width: "9rem", right: true, cell: ({ counted }) => formatMoney(counted) },
    {
      key: "difference",
      title: "Difference",
      width: "9rem",
      right: true,
      // Goes through shownDifference as the dialog does, so that both show the same amount for a
      // close. The colour follows the shown amount, not the stored one.
      cell: ({ counted, difference = 0 }) => {
        const shown = shownDifference(counted, difference);
        return <span className={balanceOf(shown).ink}>{formatMoney(shown)}</span>;
      },
    },
    {
      key: "actions",
      title: "Actions",
      width: "9rem",
      right: true,
      // The state setters can be passed on as they are, because they receive records and requests.
      // React would call a function instead of storing it.
      cell: (close) => <CloseActions close={close} reports={reports} onView={view} onSend={ask} />,
    },
  ];
  // In a list with the newest first, the close before the viewed one stands one place further on:
  // viewing closes[0] passes closes[1]. For the oldest this is undefined, which the dialog
  // accepts.
  return (
    <>
      <h2 className="font-strong text-page-ink print:hidden">Past Day Closes</h2>
      {/* The figures of the open day stand above: the list keeps a few rows, and scrolls by itself. */}
      <div className="list-room past-closes print:hidden">
        <DataTable
          label="Past Day Closes"
          columns={columns}
          rows={closes}
          rowKey={({ id }) => id}
          onOpen={(close) => view(close)}
          empty={
            <EmptyState
              icon={CalendarCheck}
              title="No closed days yet."
              note="Count the cash in the drawer every evening, enter it above and press Close day."
            />
          }
        />
      </div>
      <PastDayCloseDialog
        record={viewed}
        before={viewed ? closes[closes.indexOf(viewed) + 1] : undefined}
        isLatest={viewed === closes[0]}
        counterId={counterId}
        onClose={() => view(null)}
      />
      {request && <SendQuestion request={request} onSend={() => confirmSend(request)} onCancel={() => ask(null)} />}
    </>
  );
}

interface ActionsProps {
  close: DayCloseRecord;
  reports: DayReports;
  onView(close: DayCloseRecord): void;
  onSend(request: SendRequest): void;
}

/**
 * Until the channels are known, just the view button appears. E-mail also needs the desktop host
 * to offer sendDailyReport. The busy flags are shared by all rows: one report under way disables
 * the buttons of its kind in the whole table.
 */
function CloseActions({ close, reports: { channels, isEmailing, openingFor }, onView, onSend }: ActionsProps) {
  const date = reportedDate(close);
  return (
    <>
      <IconButton
        icon={Eye}
        label={`View day close ${close.date}`}
        title="View this day close"
        onClick={() => onView(close)}
      />
      {channels?.isEmailOn && window.posDesktop?.sendDailyReport && (
        <IconButton
          icon={Mail}
          label={`Email the report for ${date}`}
          title="Email this report"
          disabled={isEmailing}
          onClick={() => onSend({ close })}
        />
      )}
      {channels?.whatsapp.map(({ name }, index) => (
        <IconButton
          // biome-ignore lint/suspicious/noArrayIndexKey: the host knows the recipients by their places
          key={index}
          icon={MessageCircle}
          label={`WhatsApp the report for ${date} to ${name}`}
          title={`WhatsApp this report to ${name}`}
          disabled={openingFor !== null}
          onClick={() => onSend({ close, whatsapp: { name, index } })}
        />
      ))}
    </>
  );
}

function SendQuestion({ request, onSend, onCancel }: { request: SendRequest; onSend(): void; onCancel(): void }) {
  // The card gets the Cancel button as its focus target rather than the one that sends, so a stray
  // Enter there sends nothing.
  const cancel = useRef<HTMLButtonElement>(null);
  const { close, whatsapp } = request;
  const date = reportedDate(close);
  const texts = whatsapp
    ? {
        title: `Send this report to ${whatsapp.name}?`,
        description: `WhatsApp will open with the Day Close report for ${date} for ${whatsapp.name}. Press Enter in WhatsApp to send it.`,
        action: "Open WhatsApp",
      }
    : {
        title: "Email this report?",
        description: `The Day Close report for ${date} will be emailed to the addresses set in Settings → Day Close Reports.`,
        action: "Send email",
      };
  return (
    <ConfirmationCard
      title={texts.title}
      description={texts.description}
      icon={whatsapp ? MessageCircle : Mail}
      tone="info"
      focusRef={cancel}
      onCancel={onCancel}
      actions={
        <>
          <Button ref={cancel} onClick={onCancel}>
            Cancel
          </Button>
          <Button variant="main" onClick={onSend}>
            {texts.action}
          </Button>
        </>
      }
    />
  );
}
