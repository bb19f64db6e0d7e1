/*
 * Shows what an audit would change before it is applied: a banner for the scope, the figures, and
 * a table of the items whose stock will move. auditReview works out figures and table from the
 * same counted rows, so they agree. Nothing is written here; the buttons only call onApply and
 * onClose, and the change itself is up to the caller. In a blind audit the totals and the recorded
 * quantities are left out.
 */
import { CircleCheck, ClipboardCheck, TrendingDown, TrendingUp } from "lucide-react";
import { useMemo } from "react";
import { type AuditScope, baseAt, countAt, placesOf } from "../../../../shared/events/stockAuditEntries";
import type { StockAuditSession } from "../../../../shared/records/stock";
import { Button, type Column, FormPopup, PopupButtons, StatCard, Table, TwoLines } from "../../../kit";
import { variantText } from "../../rules/variantText";
import { placeName, scopeInfo } from "../auditScopes";
import type { CountedRow } from "../counting/countProgress";
import { Difference } from "../counting/Difference";
import { type AuditReview, auditReview } from "./auditReview";

/**
 * With 25 changing items the table shows 20, and its note says "...and 5 more". The heading still
 * gives the full number.
 */
const MOST_ROWS = 20;

interface Props {
  audit: StockAuditSession;
  rows: readonly CountedRow[];
  isBlind: boolean;
  /** The name of the godown. */
  godown: string;
  onApply(): void;
  onClose(): void;
}

/** What the counts will change, for a last look. */
export function AuditReviewModal({ audit, rows, isBlind, godown, onApply, onClose }: Props) {
  // Going through all rows is repeated only when the scope or the rows change, so callers should
  // keep the same array between renders.
  const review = useMemo(() => auditReview(audit.scope, rows), [audit.scope, rows]);
  // The banner says what stays untouched; an audit without a scope has no such place, so it
  // explains its counts instead.
  const { Icon, title, keeping, counting, tone } = scopeInfo(audit.scope, godown);
  return (
    <FormPopup
      size="lg"
      icon={ClipboardCheck}
      title="Final Review"
      label="Final review"
      note={`${audit.ref} — ${audit.name}`}
      onClose={onClose}
      footer={
        <PopupButtons>
          <Button onClick={onClose}>Back to Counting</Button>
          <Button variant="main" icon={CircleCheck} onClick={onApply}>
            Apply Stock Adjustment
          </Button>
        </PopupButtons>
      }
    >
      <p className={`card scope-banner tone tone-${tone} tone-card`}>
        <Icon size={18} className="tone-value flex-none" aria-hidden />
        <span>
          <b className="font-strong">{`${title}.`}</b> {audit.scope ? keeping : counting}
        </span>
      </p>
      <Figures review={review} isBlind={isBlind} />
      {review.changing.length === 0 ? (
        <p>Every counted item matches. No stock quantity will change.</p>
      ) : (
        <section>
          <h3 className="mb-1.5 font-strong">{`Stock that will change (${review.changing.length})`}</h3>
          <Table
            label="Stock that will change"
            columns={reviewColumns(audit.scope, godown, isBlind)}
            rows={review.changing.slice(0, MOST_ROWS)}
            rowKey={({ item }) => item.id}
            note={
              review.changing.length > MOST_ROWS &&
              `...and ${review.changing.length - MOST_ROWS} more (see the printed report)`
            }
          />
        </section>
      )}
      <p className="font-strong text-bad">Applying updates inventory quantities and cannot be undone.</p>
    </FormPopup>
  );
}

/**
 * The four cards tell how many items match or differ and appear in each audit. The line below them
 * gives recorded quantities, so a blind audit goes without it.
 */
function Figures({ review, isBlind }: { review: AuditReview; isBlind: boolean }) {
  return (
    <>
      <div className="grid grid-cols-4 gap-2.5">
        <StatCard Icon={ClipboardCheck} tone="sky" label="Counted" value={review.counted} />
        <StatCard Icon={CircleCheck} tone="emerald" label="Matched" value={review.matched} />
        <StatCard Icon={TrendingDown} tone="red" label="Shortages" value={review.shortages} />
        <StatCard Icon={TrendingUp} tone="blue" label="Overages" value={review.overages} />
      </div>
      {!isBlind && (
        <p>
          Stock of counted items: <b className="font-strong">{`${review.systemTotal} → ${review.countedTotal}`}</b>
          {" · Net difference "}
          <Difference difference={review.netDifference} />
        </p>
      )}
    </>
  );
}

/** Room for "1,127.417 → 1,125.917": what is cut off can't be checked before it is applied. */
const CHANGE_WIDTH = "11rem";

/**
 * Builds the columns for the scope: one for each counted place, or a single total for an audit
 * without a scope.
 */
function reviewColumns(scope: AuditScope, godown: string, isBlind: boolean): Column<CountedRow>[] {
  // Recorded 5 and counted 7 read "5 → 7", or just 7 in a blind audit. A missing record shows as a
  // dash, so that it isn't taken for 0.
  const change = (recorded: number | null, counted: number | null) =>
    isBlind ? counted : `${recorded ?? "—"} → ${counted}`;
  const total: Column<CountedRow> = {
    key: "total",
    title: "Total",
    width: CHANGE_WIDTH,
    right: true,
    // `shown` carries the quantities to display, the same ones from which auditReview adds up its
    // totals.
    cell: ({ shown }) => change(shown.systemStock, shown.physicalCount),
  };
  const places = placesOf(scope).map(
    (place): Column<CountedRow> => ({
      key: place,
      title: placeName(place, godown),
      width: CHANGE_WIDTH,
      right: true,
      // Stock below zero is counted from 0, which would hide where it really stands. The shop's
      // column therefore shows the item's own figure: −2 with a count of 3 reads "−2 → 3".
      cell: ({ item, shown }) =>
        change(place === "shop" && item.stock < 0 ? item.stock : baseAt(shown, place), countAt(shown, place)),
    }),
  );
  return [
    { key: "product", title: "Product", cell: ({ item }) => <TwoLines main={item.name} sub={variantText(item)} /> },
    ...(scope ? places : [total]),
    {
      key: "difference",
      title: "Diff",
      width: "5rem",
      right: true,
      cell: ({ difference }) => <Difference difference={difference} />,
    },
  ];
}
