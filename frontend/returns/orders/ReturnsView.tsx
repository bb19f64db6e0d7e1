/*
 * Lists the returns of one bill as cards, or says that there are none. Each card goes from the
 * returned lines and the refund to the reason, the notes on unstocked goods, the stock changes and
 * a receipt button. It only displays the record it is given and keeps no state.
 */
import { History } from "lucide-react";
import { soldName } from "../../../shared/sale/soldVariant";
import type { TimedReturn } from "../../core/providers/orders";
import { formatDateTime } from "../../core/text/format";
import { Badge, EmptyState } from "../../kit";
import { returnNumber } from "../../printing";
import { TotalRow } from "../history/TotalRow";
import { UnstockedNotes } from "../UnstockedNotes";
import { ReturnReason } from "./details/ReturnReason";
import { ReturnReceiptButton } from "./details/ReturnReceiptButton";
import { lineQuantity, refundLabel, rowAmount } from "./orderTexts";

/** Everything that came back of a bill, the newest first. */
export function ReturnsView({ returns }: { returns: readonly TimedReturn[] }) {
  if (returns.length === 0) return <EmptyState icon={History} title="No returns for this order" />;
  // The cards keep the order of the array, so the caller has to pass the newest first.
  return returns.map((record) => <ReturnCard key={record.id} record={record} />);
}

function ReturnCard({ record }: { record: TimedReturn }) {
  // A record without an inventoryLog counts as having an empty one, which leaves out the list of
  // stock changes.
  const { id, type, time, businessDate, returnedBy, items, refundTotal, inventoryLog = [] } = record;
  // A line's value is price times returned quantity, so 0.1 at 100 gives 10. The refund below is
  // the stored refundTotal, not a sum of these lines. The stock list's key joins sku and `before`,
  // so two changes of one article with different starting stock stay apart.
  return (
    <article aria-label={returnNumber(id)} className="grid gap-2 rounded-lg border p-3">
      <header className="flex items-center gap-2">
        <strong className="font-mono">{returnNumber(id)}</strong>
        <Badge tone={type === "full" ? "bad" : "warn"}>{type === "full" ? "Full" : "Partial"}</Badge>
        <div className="ml-auto text-right text-sm text-muted">
          <div>{formatDateTime(time, businessDate)}</div>
          <div>{`By: ${returnedBy ?? ""}`}</div>
        </div>
      </header>
      <div className="grid gap-1">
        {items.map((line) => (
          <TotalRow
            key={line.cartId}
            label={`${soldName(line)} × ${lineQuantity(line, line.returnQty)}`}
            value={rowAmount(line.price * line.returnQty)}
          />
        ))}
        <TotalRow
          label={refundLabel(record)}
          value={rowAmount(refundTotal)}
          look="border-t border-line pt-1.5 font-strong"
        />
      </div>
      <ReturnReason record={record} />
      <UnstockedNotes goods={record.unstocked} />
      {inventoryLog.length > 0 && (
        <ul className="text-sm text-muted">
          {inventoryLog.map(({ sku, name, before, after }) => (
            <li key={`${sku}|${before}`}>{`${name}: stock ${before} → ${after}`}</li>
          ))}
        </ul>
      )}
      <div>
        <ReturnReceiptButton record={record} />
      </div>
    </article>
  );
}
