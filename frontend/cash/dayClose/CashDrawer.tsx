/*
 * Draws the cash drawer card: opening cash, what came in and went out, the expected amount, and
 * the fields for counting. Figures and actions come from the day close work passed in; nothing is
 * kept in state here. Typed values go back through its setters, and the difference is shown once
 * something is counted. The closing button hands over to closeDay(), which may still ask a
 * question elsewhere on the page.
 */
import type { ReactNode, Ref } from "react";
import { useAuth } from "../../core/auth";
import { formatMoney } from "../../core/text/rupees";
import { Badge, Button, Card, classes, NumberField, useScansKeptOut } from "../../kit";
import { datedAheadText, dayAndTime, lostCashText, openingText } from "./dayCloseText";
import { balanceOf, drawerLines, shownDifference, sumOf } from "./drawer";
import type { DayCloseWork } from "./useDayClose";

/**
 * Shown as the tooltip of the expected amount, to explain why it can differ from the Cash Book.
 */
const EXPECTED =
  "Opening cash + cash sales + cash received − expenses, supplier payments, other cash out and refunds. The Cash Book lists only the entries you record, so its balance can differ.";

interface Props {
  work: DayCloseWork;
  /** Its field. */
  openingCash: Ref<HTMLInputElement>;
  /**
   * Placed beside the closing button and, like it, left out of the printed page.
   */
  children: ReactNode;
}

/** What should lie in the drawer, and the fields for what is counted. */
export function CashDrawer({ work, openingCash, children }: Props) {
  const { totals, opening, counted, difference, period, closing, closes, datedAhead } = work;
  const { isShared } = useAuth();
  // Label and amount pairs. The row totals are summed from these same lines, so a total agrees
  // with the parts below it; the expected cash is taken from totals and not worked out again here.
  const { cashIn, cashOut } = drawerLines(totals);
  // The cursor is left here by the last close, and the next morning's first customer comes to this page.
  const keepScansOut = useScansKeptOut();
  // How far cash has moved the drawer since it was opened: opening 5,000 and expected 7,500 give
  // 2,500. It feeds the hint under the opening field. Before any close it is 0, and so is a drawer
  // where nothing moved; in both cases no hint appears.
  const moved = closes.length > 0 ? totals.expected - totals.opening : 0;
  // Several closes may carry today's date. None shows no badge, one says "Closed today", and three
  // say "Closed 3 times today".
  const closedToday = closes.filter(({ date }) => date === period.today).length;
  // The button is not marked disabled while a close is being saved, so it shows as busy instead.
  // Its click handler reads the browser's click count: a single click gives 1, a key press gives
  // 0, and both go through, while the second click of a double click gives 2 and is dropped.
  return (
    <Card title="Cash drawer" subtitle="Cash only · other payment ways are in Day total">
      <div className="flex flex-wrap gap-1.5">
        <Badge>{`Open since ${dayAndTime(period.from)}`}</Badge>
        {period.openDate < closing && <Badge tone="accent">{`Includes ${period.openDate} to ${closing}`}</Badge>}
        {datedAhead && <Badge tone="warn">{datedAheadText(datedAhead)}</Badge>}
        {closedToday > 0 && (
          <Badge tone="good">{closedToday === 1 ? "Closed today" : `Closed ${closedToday} times today`}</Badge>
        )}
      </div>
      <div className="my-2">
        <Cell label="Opening cash" amount={totals.opening} />
        <Cell sign="+" label="Cash in" amount={sumOf(cashIn)} lines={cashIn} none="No cash came in" />
        <Cell sign="−" label="Cash out" amount={sumOf(cashOut)} lines={cashOut} none="No cash went out" />
        <Cell
          sign="="
          label="Expected cash"
          amount={totals.expected}
          none={
            isShared && totals.expected < 0
              ? "Another PC's drawer must have paid it: that one lacks it now"
              : "Should be in the drawer now"
          }
          title={EXPECTED}
          look={classes("text-2xl font-heavy tracking-tight", totals.expected < 0 && "text-bad")}
        />
      </div>
      {/* No form: a scanner that types into a field ends with Enter, and a closed day stays closed. */}
      <div className="grid grid-cols-2 gap-2.5">
        <NumberField
          ref={openingCash}
          label="Opening cash"
          hint={moved !== 0 && openingText(period.from, moved)}
          value={opening}
          onChange={work.setOpening}
          onBlur={work.keepOpening}
          onKeyDownCapture={keepScansOut}
        />
        <NumberField label="Counted cash" value={counted} onChange={work.setCounted} onKeyDownCapture={keepScansOut} />
        <Difference difference={difference === null ? null : shownDifference(Number(counted), difference)} />
      </div>
      {work.lost.length > 0 && (
        <p role="status" className="mt-2.5 rounded-lg bg-warn-soft px-3 py-2 text-warn">
          {lostCashText(work.lost)}
        </p>
      )}
      {totals.unresolvedSplit > 0 && (
        <p role="status" className="mt-2.5 rounded-lg bg-warn-soft px-3 py-2 text-warn">
          {`${totals.unresolvedSplit} historical split sales need review.`}
        </p>
      )}
      <div className="mt-2.5 flex items-center justify-between gap-2.5 print:hidden">
        {children}
        <Button
          variant="main"
          size="lg"
          className="ml-auto"
          busy={work.isClosing}
          disabled={!work.canClose && !work.isClosing}
          // The second half of a double click, after the day is closed, would ask for the next count in red.
          onClick={({ detail: count }) => count < 2 && work.closeDay()}
        >
          {work.isClosing ? "Saving…" : "Close day"}
        </Button>
      </div>
    </Card>
  );
}

interface CellProps {
  sign?: string;
  label: string;
  amount: number;
  /**
   * The label also serves as the React key, so labels within one cell must differ.
   */
  lines?: readonly (readonly [label: string, amount: number])[];
  /** Stands in place of lines. */
  none?: string;
  title?: string;
  /**
   * Replaces the default weight rather than adding to it, so a caller who sets it must give the
   * weight as well.
   */
  look?: string;
}

/**
 * One row of the sum. The parts are listed under the amount; the note in none appears just when
 * there are no parts, which is how the expected cash gets its explanation.
 */
function Cell({ sign, label, amount, lines = [], none, title, look = "font-strong" }: CellProps) {
  return (
    <div className="drawer-cell" title={title}>
      <span className="drawer-sign" aria-hidden>
        {sign}
      </span>
      <span className="font-strong">{label}</span>
      <span className={classes("text-right", look)}>{formatMoney(amount)}</span>
      {lines.map(([name, part]) => (
        <div key={name} className="drawer-part">
          <span>{name}</span>
          <span>{formatMoney(part)}</span>
        </div>
      ))}
      {lines.length === 0 && none && <div className="drawer-part">{none}</div>}
    </div>
  );
}

function Difference({ difference }: { difference: number | null }) {
  // Null means that nothing is counted yet, whereas 0 is a real result. Testing for null keeps a
  // drawer that matches exactly from being shown as uncounted.
  const state = difference === null ? null : balanceOf(difference);
  // A status region, so a screen reader hears the result change while the count is typed.
  return (
    <div
      role="status"
      className={classes("drawer-difference col-span-2", state ? `${state.ground} ${state.ink}` : "text-muted")}
    >
      <span className="font-semibold">{state?.text ?? "Difference"}</span>
      <span className={state ? "text-lg font-heavy" : undefined}>
        {difference === null ? "Enter counted cash" : formatMoney(difference)}
      </span>
    </div>
  );
}
