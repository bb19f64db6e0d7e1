/*
 * Shows one stored day close in a dialog: whether the counted cash matched, how the expected cash
 * came about, and how the day's sales were paid. The outer component opens while it is given a
 * record and passes its remaining props on to the body, which derives the figures from that record
 * at render time. Credit is the exception: it comes from a hook that also needs the close before
 * this one and the counter. The small components at the end just lay out labels and amounts.
 */
import { CircleCheck, TriangleAlert } from "lucide-react";
import type { ReactNode } from "react";
import type { DayCloseRecord } from "../../../shared/records/dayClose";
import { EVERY_TENDER, TENDERS } from "../../../shared/sale/tenders";
import { formatDateTime, toDate } from "../../core/text/format";
import { formatMoney } from "../../core/text/rupees";
import { classes, Dialog, DialogContent, DialogHeading } from "../../kit";
import { balanceOf, drawerLines, shownDifference } from "./drawer";
import { useCreditGiven } from "./useCreditGiven";

/**
 * Made once for the module, so that renders share one formatter.
 */
const dayFormat = new Intl.DateTimeFormat("en-PK", {
  weekday: "short",
  day: "numeric",
  month: "short",
  year: "numeric",
});

interface Props {
  record: DayCloseRecord | null;
  /** The close before it. */
  before: DayCloseRecord | undefined;
  /** Nothing has been closed since. */
  isLatest: boolean;
  /** Whose day it was, in a shop with several counters. */
  counterId: string | null;
  onClose(): void;
}

/** One closed day as it was counted. */
export function PastDayCloseDialog({ record, onClose, ...context }: Props) {
  // The dialog reports both opening and closing; `isOpen || onClose()` stops at true, so just a
  // change to closed reaches the parent. The parent must answer by setting the record to null,
  // which also removes the body.
  return (
    <Dialog open={record !== null} onOpenChange={(isOpen) => isOpen || onClose()}>
      {record && (
        <DialogContent>
          <ClosedDay record={record} {...context} />
        </DialogContent>
      )}
    </Dialog>
  );
}

/**
 * The record can't be null here. That lets the body call its hook unconditionally, while the null
 * case stays in the dialog around it.
 */
type ClosedDayProps = Omit<Props, "record" | "onClose"> & { record: DayCloseRecord };

function ClosedDay({ record, before, isLatest, counterId }: ClosedDayProps) {
  // A record stored without totals is still shown: the empty object makes each figure undefined
  // instead of letting the reads below throw.
  const { date, user, closedAt, periodFrom, counted, totals = {} as Partial<DayCloseRecord["totals"]> } = record;
  const day = toDate(date);
  const difference = shownDifference(counted, record.difference ?? 0);
  const balance = balanceOf(difference);
  // This compares by reference, so balanceOf must return the same object each time for a drawer
  // that balances. A new object per call would give every close the warning icon.
  const isBalanced = balance === balanceOf(0);
  const Icon = isBalanced ? CircleCheck : TriangleAlert;
  const credit = useCreditGiven(record, before, counterId);
  const { cashIn, cashOut } = drawerLines(totals);
  // Pairs of label and amount. The totals are read by a key built from the tender, so a tender
  // added to EVERY_TENDER needs a matching field that ends in "Sales".
  const sales = [
    ...EVERY_TENDER.map((tender) => [TENDERS[tender].name, totals[`${tender}Sales`]] as const),
    ["Credit (customer accounts)", credit],
  ] as const;
  // The default turns an undefined amount into 0, so it is dropped like a real zero, while a
  // negative one stays. With cash 150, card 0 and credit undefined, the cash line alone remains.
  const paid = sales.filter(([, amount = 0]) => amount !== 0);
  // "No sales" waits until the credit is defined: before that, an empty list doesn't prove that
  // nothing was sold, as the whole day may have been on account.
  return (
    <>
      <DialogHeading
        title={`Day Close · ${day ? dayFormat.format(day) : ""}`}
        description={`Closed by ${user || "Unknown"}${closedAt ? ` at ${formatDateTime(closedAt)}` : ""}`}
      />
      {periodFrom && closedAt && (
        <p className="mb-3 text-sm text-muted">{`Covers ${formatDateTime(periodFrom)} → ${formatDateTime(closedAt)}`}</p>
      )}
      <div className="grid grid-cols-[repeat(3,auto)] gap-2.5">
        <div className={classes("rounded-lg px-3 py-2", balance.ground, balance.ink)}>
          <div className="flex items-center gap-1.5 font-semibold">
            <Icon size={15} aria-hidden />
            {balance.text}
          </div>
          <div className="text-lg font-heavy whitespace-nowrap">{formatMoney(difference)}</div>
        </div>
        <Counted label="Counted" amount={counted} />
        <Counted label="Expected" amount={totals.expected} />
      </div>
      {isLatest && !isBalanced && (
        <p className="mt-2 text-muted">
          {`Miscounted? Count again, and close once more with ${formatMoney(counted)} as opening cash.`}
        </p>
      )}
      <Block title="Cash drawer">
        <Line label="Opening cash" amount={totals.opening} />
        {cashIn.map(([label, amount]) => (
          <Line key={label} sign="+" label={label} amount={amount} />
        ))}
        {cashOut.map(([label, amount]) => (
          <Line key={label} sign="−" label={label} amount={amount} />
        ))}
        <Line label="Expected cash" amount={totals.expected} isTotal />
        <Line label="Counted cash" amount={counted} />
      </Block>
      <Block title="Sale, by how it was paid">
        {paid.map(([label, amount]) => (
          <Line key={label} label={label} amount={amount} />
        ))}
        {paid.length === 0 && credit !== undefined && <p className="py-1 text-muted">No sales on this day.</p>}
      </Block>
    </>
  );
}

function Counted({ label, amount }: { label: string; amount: number | undefined }) {
  return (
    <div className="rounded-lg bg-soft px-3 py-2">
      <div className="text-muted">{label}</div>
      <div className="text-lg font-heavy whitespace-nowrap">{formatMoney(amount)}</div>
    </div>
  );
}

function Block({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="mt-4">
      <h3 className="stat-label mb-1">{title}</h3>
      {children}
    </section>
  );
}

interface LineProps {
  sign?: string;
  label: string;
  amount: number | undefined;
  isTotal?: boolean;
}

/**
 * The sign's span has a fixed width and is rendered without a sign too, so that the labels of all
 * lines in a block start at the same place.
 */
function Line({ sign, label, amount, isTotal }: LineProps) {
  return (
    <div className={classes("amount-line", isTotal && "amount-total")}>
      <span>
        <span className="inline-block w-3.5 text-muted">{sign}</span>
        {label}
      </span>
      <span className="font-semibold">{formatMoney(amount)}</span>
    </div>
  );
}
