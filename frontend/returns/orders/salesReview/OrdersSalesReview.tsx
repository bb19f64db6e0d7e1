/*
 * Lists what needs attention after sales were synced between counters: records kept apart in a
 * backup, uploads that were refused, and sales with anomalies. All data and the busy and error
 * states come from one hook. Each button calls the same load function, bare to refresh or with a
 * request to retry or acknowledge, and every button is disabled while it is busy.
 */
import { formatDateTime } from "../../../core/text/format";
import { Button, Card, ErrorLine } from "../../../kit";
import { KeptApartCard } from "./KeptApartCard";
import { anomalyText, conflictText, conflictTitle, counterText, paisaText } from "./salesReviewTexts";
import { useSalesReview } from "./useSalesReview";

/** In a shop with several counters: the sales that the shop server refused, or that somebody should look at. */
export function OrdersSalesReview() {
  const { isShared, isAdmin, conflicts, sales, more, keptApart, busy, error, load } = useSalesReview();
  // Stands after the hook because React needs the hooks to run on each render, also where nothing
  // is shown.
  if (!isShared) return null;
  const refused = `Refused uploads on this counter: ${conflicts.length}.`;
  // The list may be just a part of what waits, so the text asks to clear these and refresh for
  // more.
  const waiting = more ? " (more waiting; acknowledge these and refresh)" : "";
  return (
    <div className="px-3 pt-2.5">
      <Card
        title="Sales sync review"
        actions={
          <Button size="sm" disabled={busy} onClick={() => load()}>
            {busy ? "Loading..." : "Refresh"}
          </Button>
        }
      >
        <div className="grid gap-2">
          <ErrorLine>{error}</ErrorLine>
          <p className="text-muted">
            {refused}
            {isAdmin && ` Shared sales awaiting review: ${sales.length}${waiting}.`}
          </p>
          {keptApart.map((kept) => {
            const { counterId, backup } = kept;
            // The name of the backup takes the place of an invoice id here; it also serves as the
            // card's key.
            const review = () => load({ op: "salesReviewed", counterId, invoiceId: backup });
            // Without the callback the card leaves out its button, so others can read it but not
            // acknowledge it.
            return <KeptApartCard key={backup} kept={kept} busy={busy} onReviewed={isAdmin ? review : undefined} />;
          })}
          {conflicts.map((conflict) => {
            // A conflict with paidBackFor is not a plain sale, but the credit of an exchange, so
            // its button does not speak of the "same sale". The request is the same for both.
            const { id, paidBackFor } = conflict;
            return (
              <article key={id} className="rounded-lg border border-warn p-3">
                <h3 className="font-strong">{conflictTitle(conflict)}</h3>
                <p className="mt-1 mb-2 text-muted">{conflictText(conflict)}</p>
                <Button size="sm" disabled={busy} onClick={() => load({ op: "salesRetry", invoiceId: id })}>
                  {paidBackFor === undefined ? "Retry same sale" : "Retry"}
                </Button>
              </article>
            );
          })}
          {sales.map(({ invoiceId, counterId, cashier, totalPaisa, soldAt, anomalies }) => (
            <article key={`${counterId}|${invoiceId}`} className="rounded-lg border p-3">
              <h3 className="font-strong">
                {[invoiceId, counterText(counterId), cashier, paisaText(totalPaisa)].join(" · ")}
              </h3>
              <p className="text-sm text-muted">{formatDateTime(soldAt)}</p>
              <ul className="my-1 list-disc pl-5">
                {anomalies.map((anomaly) => (
                  <li key={JSON.stringify(anomaly)}>{anomalyText(anomaly)}</li>
                ))}
              </ul>
              <p className="mb-2 text-muted">
                Recorded in shop totals. Review prices, stock and cashier access in their existing screens as needed.
              </p>
              <Button size="sm" disabled={busy} onClick={() => load({ op: "salesReviewed", counterId, invoiceId })}>
                Acknowledge review
              </Button>
            </article>
          ))}
        </div>
      </Card>
    </div>
  );
}
