/*
 * Puts the day close page together and links its parts. useDayClose holds the figures and the
 * closing itself, and its work object is handed down to the drawer, the other counters and the
 * question. When a close succeeds, its callback moves the cursor to the opening cash and passes
 * the closed day on to the reports. Closes that need a second thought go through CloseQuestion,
 * which calls closeDay again with the confirmation.
 */
import { CalendarClock, Printer } from "lucide-react";
import { useRef } from "react";
import { nextBusinessDate } from "../../../shared/day/businessDay";
import { daysWithoutBill } from "../../../shared/day/closing";
import { useAuth } from "../../core/auth";
import { formatDate } from "../../core/text/format";
import { formatMoney } from "../../core/text/rupees";
import { Button, Card, DangerQuestion, DateField, Page, useFeatureGuard } from "../../kit";
import { CashDrawer } from "./CashDrawer";
import { DayTotalPanel } from "./DayTotalPanel";
import { dayAndTime } from "./dayCloseText";
import { PastDayCloses } from "./PastDayCloses";
import { ReportChannelStrip } from "./ReportChannelStrip";
import { type DayCloseWork, useDayClose } from "./useDayClose";
import { useDayReports } from "./useDayReports";
import { useStillOwed } from "./useStillOwed";
import "./dayClose.css";

/**
 * The date field is read-only, so there is no change to handle.
 */
const ignore = () => undefined;

/** Counts the drawer against what it should hold, and ends the business day. */
export function DayClose() {
  // Asked at the moment of the press, for printing and for sending reports from past closes, so
  // the buttons stay visible to everybody.
  const may = useFeatureGuard("Day Close");
  const { isShared } = useAuth();
  // Made before the work below, whose callback sends through it.
  const reports = useDayReports(isShared);
  // Owned by the page, because the callback here has to focus a field that CashDrawer renders.
  const openingCash = useRef<HTMLInputElement>(null);
  const work = useDayClose((closed) => {
    // The next period begins with it.
    openingCash.current?.focus();
    reports.sendAfterClose(closed);
  });
  const { closing, period } = work;
  // Computed from the same work as the drawer, so both panels speak of one period.
  const stillOwed = useStillOwed(work);

  // The warning waits for loading to end, as records still on their way are not missing. The
  // heading inside is for paper alone; it names a span of dates when the period opened before the
  // closing date, and a single date otherwise.
  return (
    <Page
      title="Day Close"
      subtitle="Reconcile the cash drawer and keep a daily record"
      actions={
        <>
          <div className="flex items-center gap-2 text-page-muted" title="The date this close is saved under">
            <span aria-hidden>Close as</span>
            <div className="w-34">
              <DateField hideLabel label="Close as" readOnly value={closing} onChange={ignore} />
            </div>
          </div>
          <Button icon={Printer} onClick={() => may("print") && window.print()}>
            Print summary
          </Button>
        </>
      }
    >
      <div className="hidden print:block">
        <h1 className="page-title">Day Close</h1>
        <p>
          {period.openDate < closing ? `${period.openDate} to ${closing}` : closing}
          {` · since ${dayAndTime(period.from)}`}
        </p>
      </div>
      {!work.isLoading && !work.isComplete && <MissingRecords onRetry={work.readAgain} />}
      <div className="open-day">
        <DayTotalPanel
          day={work.summary}
          expectedCash={work.totals.expected}
          stillOwed={stillOwed}
          soldBefore={work.soldBefore}
          isOfOnePc={isShared}
        />
        <CashDrawer work={work} openingCash={openingCash}>
          {reports.channels && <ReportChannelStrip channels={reports.channels} />}
        </CashDrawer>
      </div>
      {work.shop.panel}
      <OtherCounters work={work} />
      <PastDayCloses
        closes={work.closes}
        counterId={work.shop.counterId}
        reports={reports}
        maySend={() => may("create")}
      />
      <CloseQuestion work={work} />
    </Page>
  );
}

/** A day that isn't whole can't be closed: the close would stand for good. */
function MissingRecords({ onRetry }: { onRetry(): void }) {
  // An alert, so it is announced as soon as it appears. Retrying reads the records again and
  // leaves the typed count alone, since it calls nothing but onRetry.
  return (
    <div role="alert" className="flex items-center gap-3 rounded-lg bg-bad-soft px-3 py-2 text-bad print:hidden">
      <p className="flex-1">
        Some of the day's sales, returns, cash entries or expenses could not be loaded. The day can't be closed without
        them.
      </p>
      <Button size="sm" onClick={onRetry}>
        Refresh totals
      </Button>
    </div>
  );
}

function OtherCounters({ work: { otherCounters } }: { work: DayCloseWork }) {
  // With no other counter's closes the whole row is left out, not drawn empty.
  if (otherCounters.length === 0) return null;
  // One card for each date, so the date has to be unique among the groups; the closes inside are
  // keyed by their own id.
  return (
    <div className="flex gap-2.5 *:min-w-0 *:flex-1">
      {otherCounters.map(({ date, closes }) => (
        <Card key={date} title={`Other counters closed on ${date}`}>
          {closes.map(({ id, counterId, user, counted, difference }) => (
            <p key={id}>
              {`${counterId} · ${user} · counted ${formatMoney(counted)} · difference ${formatMoney(difference)}`}
            </p>
          ))}
        </Card>
      ))}
    </div>
  );
}

function CloseQuestion({ work }: { work: DayCloseWork }) {
  const { closing, closeDay, question, ask, period, records } = work;
  // No question is pending, so there is no dialog. The kind of question is also the key of its
  // text below.
  if (!question) return null;
  const next = nextBusinessDate(closing);
  // There may be no gap without bills, hence the defaults. They are needed even for the other two
  // questions, because all three texts are built before one is picked.
  const { since = "", until = "" } = daysWithoutBill(period, closing, records.sales) ?? {};
  // The keys must match the kinds of question the work can ask; a new kind needs its text here.
  const texts = {
    ahead: {
      title: "Close a date that has not started?",
      description: `${closing} is ahead of today's calendar date. After this close, new bills will be dated ${next}.`,
    },
    "long gap": {
      title: `Is ${formatDate(until)} the right date?`,
      description: `Nothing was sold between ${formatDate(since)} and ${formatDate(until)}. After this close, new bills will be dated ${formatDate(next)} or later, and no close takes that back. If this PC shows a wrong date, set it first.`,
    },
    "today too": {
      title: "Close today as well?",
      description: `This also closes today. New bills will be dated ${formatDate(next)}.`,
    },
  };
  return (
    <DangerQuestion
      {...texts[question]}
      icon={CalendarClock}
      action="Close anyway"
      onConfirm={() => {
        // Takes the dialog away before closing starts, so the answer can't be given twice. The
        // true marks the close as confirmed, unlike the plain closeDay() of the drawer's button,
        // which may lead back to this question.
        ask(null);
        closeDay(true);
      }}
      onCancel={() => ask(null)}
    />
  );
}
