/*
 * Shows the totals of the period since the last close: the four main figures, the payment ways
 * with their shares, the returns and what is still to be collected. Everything is worked out from
 * props on each render, with no state and no requests. Lists drop their empty lines before
 * drawing, so a quiet day shows a short sentence in place of rows of zeros. Money that went back
 * is held as a positive amount and turned negative just for display.
 */
import type { ReactNode } from "react";
import type { DayTotalSummary, ReturnSummary } from "../../../shared/day/dayCloseTotals";
import { EVERY_TENDER, TENDERS, type Tender } from "../../../shared/sale/tenders";
import { formatTime, howMany } from "../../core/text/format";
import { Badge, Card, classes } from "../../kit";
import { wholeRupeesText } from "./dayCloseText";
import type { StillOwed } from "./useStillOwed";

const ONE_PC = "This PC alone · each of the shop's PCs closes its own day";

interface Props {
  day: DayTotalSummary;
  /**
   * Comes from the drawer's totals and not from the day, since cash also moves without a sale.
   */
  expectedCash: number;
  /**
   * Collected separately because it is money the shop has not received: part from the bank, part
   * from customers.
   */
  stillOwed: StillOwed;
  /** What of the sale an earlier close has counted. */
  soldBefore?: number;
  /** The shop has other PCs, whose sales are not in it. */
  isOfOnePc?: boolean;
}

/** What was sold since the last close, how it was paid, and what came back. */
export function DayTotalPanel({ day, expectedCash, stillOwed, soldBefore = 0, isOfOnePc }: Props) {
  const { bills, total, returns, refunded, net } = day;
  // Positive amounts, one for each way a return was settled. Amounts shows those that aren't 0,
  // with a minus in front.
  const returned = [
    ["Paid back in cash", day.returnedCash],
    ["Taken off customer accounts", day.returnedKhata],
    ["Given as exchange credit", day.returnedExchange],
    ["Cancelled unpaid", day.cancelledUnpaid],
    ["Other refunds", day.returnedOther],
  ] as const;
  // The section disappears when both are 0, so Amounts needs no text for an empty list here.
  const toCollect = [
    ["Due from bank (Kissan Card)", stillOwed.byBank],
    ["On customer accounts", stillOwed.byCustomers],
  ] as const;
  // The zero for returns is written out because negating 0 gives minus zero in JavaScript, which
  // number formatting can print as "-0". The tint follows the same test, so an untouched figure
  // isn't red. The notes below the details appear just for amounts above 0 and explain why the
  // figures above may not add up at first sight.
  return (
    <Card title="Day total" subtitle={isOfOnePc ? ONE_PC : undefined}>
      <div className="day-figures">
        <Figure label="Total sale" value={wholeRupeesText(total)} note={howMany(bills, "bill")} />
        <Figure
          label="Returns"
          value={refunded === 0 ? "Rs. 0" : wholeRupeesText(-refunded)}
          ink={refunded !== 0 && "text-bad"}
          note={returns === 0 ? "No returns" : howMany(returns, "return")}
        />
        <Figure label="Net sale" value={wholeRupeesText(net)} note="Sale after returns" />
        <Figure
          label="Cash in drawer"
          value={wholeRupeesText(expectedCash)}
          ink={expectedCash < 0 ? "text-bad" : "text-good"}
          note="Count it below"
        />
      </div>
      <div className="day-details">
        <PaymentWays day={day} />
        <div className="flex flex-col gap-3">
          <section>
            <h3 className="stat-label">Returns</h3>
            <Amounts
              lines={returned}
              ink="text-bad"
              sign={-1}
              // What was given away comes back for nothing.
              none={returns === 0 ? "No returns since the last Day Close." : "Nothing was paid back."}
            />
          </section>
          {toCollect.some(([, amount]) => amount !== 0) && (
            <section>
              <h3 className="stat-label">To collect later</h3>
              <Amounts lines={toCollect} ink="text-warn" />
            </section>
          )}
        </div>
      </div>
      {soldBefore > 0 && (
        <p className="mt-2 text-sm text-muted">
          {`${wholeRupeesText(soldBefore)} of Total sale was sold before the last Day Close, which has counted it.`}
        </p>
      )}
      {day.markup > 0 && (
        <p className="mt-2 text-sm text-muted">
          {`The credit includes ${wholeRupeesText(day.markup)} of installment markup, which Total sale leaves out.`}
        </p>
      )}
      {day.returnedMarkup > 0 && (
        <p className="mt-2 text-sm text-muted">
          {`Besides, ${wholeRupeesText(day.returnedMarkup)} of installment markup is no longer owed.`}
        </p>
      )}
      {day.returnList.length > 0 && <ReturnsInClose day={day} />}
    </Card>
  );
}

/**
 * A false ink adds no class, which lets callers write a condition in place of a choice between two
 * colours.
 */
function Figure({ label, value, note, ink }: { label: string; value: string; note: string; ink?: string | false }) {
  return (
    <div className="min-w-0">
      <div className="stat-label">{label}</div>
      <div className={classes("text-2xl font-heavy tracking-tight wrap-anywhere", ink)}>{value}</div>
      <div className="stat-sub">{note}</div>
    </div>
  );
}

/**
 * Typed by Tender, so a new way of paying does not compile until it has a tone. Amber and red are
 * used by the two ways below that are no tender; reusing them here would make two parts of the bar
 * look alike.
 */
const TONES: Record<Tender, string> = {
  cash: "emerald",
  card: "blue",
  bank: "violet",
  easypaisa: "pink",
  kissan: "slate",
};

/** The ways of paying in their order, each with the tone of its colour. */
const waysOf = (day: DayTotalSummary) => [
  ...EVERY_TENDER.map((tender) => ({ label: TENDERS[tender].name, tone: TONES[tender], amount: day[tender] })),
  { label: "Credit (customer accounts)", tone: "amber", amount: day.credit },
  { label: "Exchange credit used", tone: "red", amount: day.exchangeUsed },
];

/**
 * Draws the same list twice, first as a bar and then as lines, so the order and the colours agree.
 * The bar is one image for a screen reader; the exact amounts are in the lines.
 */
function PaymentWays({ day }: { day: DayTotalSummary }) {
  // Ways that brought in nothing are left out, and so would be a negative amount, which has no
  // width in a bar.
  const ways = waysOf(day).filter(({ amount }) => amount > 0);
  // The sum of the ways shown, not the day's total, so the shares add up to 1: cash 3,000 and
  // credit 1,000 give 0.75 and 0.25, shown as 75% and 25%. With no ways it is 0, but then nothing
  // is divided by it.
  const paid = ways.reduce((sum, { amount }) => sum + amount, 0);
  // Percentages are rounded one by one and need not add up to 100: three equal ways show 33% each.
  // The bar uses the unrounded shares.
  return (
    <section>
      <h3 className="stat-label">How customers paid</h3>
      {ways.length === 0 && <p className="mt-1 text-muted">No sales since the last Day Close.</p>}
      {ways.length > 0 && (
        <div role="img" aria-label="Share of each payment way" className="pay-bar">
          {ways.map(({ label, tone, amount }) => (
            <span
              key={label}
              title={`${label}: ${wholeRupeesText(amount)}`}
              className={`tone tone-${tone}`}
              style={{ flexGrow: amount / paid }}
            />
          ))}
        </div>
      )}
      <dl>
        {ways.map(({ label, tone, amount }) => (
          <div key={label} className="amount-line">
            <dt className="flex min-w-0 items-center gap-2">
              <span className={`pay-dot tone tone-${tone}`} />
              <span className="truncate">{label}</span>
            </dt>
            <dd className="flex flex-none gap-3">
              <span className="text-muted">{`${Math.round((amount / paid) * 100)}%`}</span>
              <span className="min-w-20 text-right font-semibold">{wholeRupeesText(amount)}</span>
            </dd>
          </div>
        ))}
      </dl>
    </section>
  );
}

interface AmountsProps {
  /**
   * Labels are used as keys, so they must differ within one list.
   */
  lines: readonly (readonly [label: string, amount: number])[];
  ink: string;
  /**
   * Use -1 for money that went out: an amount of 500 is then shown as minus 500.
   */
  sign?: 1 | -1;
  /** Said when no amount is left. */
  none?: string;
}

function Amounts({ lines, ink, sign = 1, none }: AmountsProps) {
  // Unlike the payment ways, a negative amount stays visible here; just exact zeros are dropped.
  const shown = lines.filter(([, amount]) => amount !== 0);
  // Without a text for this case the paragraph is empty, so a caller that gives none should check
  // its lines first, as "To collect later" does.
  if (shown.length === 0) return <p className="mt-1 text-muted">{none}</p>;
  return (
    <dl>
      {shown.map(([label, amount]) => (
        <div key={label} className="amount-line">
          <dt className="min-w-0 truncate">{label}</dt>
          <dd className={`flex-none font-semibold ${ink}`}>{wholeRupeesText(sign * amount)}</dd>
        </div>
      ))}
    </dl>
  );
}

/**
 * Drawn by the panel when there is at least one return. The badge sums up those without a receipt,
 * and its amount is negated like the ones in the list.
 */
function ReturnsInClose({ day: { returnList, noReceiptCount, noReceiptTotal } }: { day: DayTotalSummary }) {
  // The list can take the keyboard focus so that it can be scrolled without a mouse, and its label
  // tells a screen reader what was focused.
  return (
    <section className="mt-3 border-t border-line pt-3">
      <div className="flex items-center gap-2">
        <h3 className="stat-label">Returns in this close</h3>
        {noReceiptCount > 0 && (
          <Badge tone="warn">{`${noReceiptCount} without receipt · ${wholeRupeesText(-noReceiptTotal)}`}</Badge>
        )}
      </div>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it */}
      <ul aria-label="Returns in this close" tabIndex={0} className="returns-list">
        {returnList.map((record) => (
          <ReturnedGoods key={record.id} record={record} />
        ))}
      </ul>
    </section>
  );
}

function ReturnedGoods({ record }: { record: ReturnSummary }) {
  const { time, by, items, bill, noReceipt, exchange, amount } = record;
  // The row names the first article and counts the rest: three articles show the first and "+2
  // more". The tooltip lists all of them. With a single article no count is added.
  const [first, ...others] = items;
  // A return carries either the warning or its bill number, never both; the exchange tag comes in
  // addition to whichever it is.
  const tags: ReactNode = (
    <>
      <Badge tone={noReceipt ? "warn" : "neutral"}>{noReceipt ? "No receipt" : `Bill ${bill}`}</Badge>
      {exchange && <Badge tone="accent">Exchange</Badge>}
    </>
  );
  // A dash keeps the column filled when nobody is named, so the articles stay lined up with the
  // other rows.
  return (
    <li className="amount-line">
      <span className="w-16 flex-none text-muted">{formatTime(time)}</span>
      <span className="w-32 truncate">{by || "—"}</span>
      <span className="min-w-0 flex-1 truncate" title={items.join(", ")}>
        {first}
        {others.length > 0 && ` +${others.length} more`}
      </span>
      {tags}
      <span className="min-w-24 flex-none text-right font-semibold text-bad">{wholeRupeesText(-amount)}</span>
    </li>
  );
}
