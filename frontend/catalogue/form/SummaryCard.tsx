/*
 * Shows the main figures of the typed product in one card, with the switch for its status beside
 * them. Nothing is kept here: the figures are worked out again at each render, and the switch only
 * calls onToggleStatus, which leaves the change to the parent.
 */
import type { BusinessType } from "../../../shared/catalogue/businessTypes";
import { formatQty } from "../../../shared/money/quantities";
import { Card, StatusSwitch } from "../../kit";
import { numberOf } from "./formChecks";
import type { SaveStatus, TypedProduct } from "./formTypes";

interface Props {
  type: BusinessType;
  typed: TypedProduct;
  isNew: boolean;
  status: SaveStatus;
  onToggleStatus(): void;
}

/** What is about to be saved, in one line. */
export function SummaryCard({ type, typed, isNew, status, onToggleStatus }: Props) {
  const { header, rows } = typed;
  // The stock of a row is typed text. Where numberOf gives NaN, the row counts as 0, as otherwise
  // the whole sum would be NaN: 5, an unreadable entry and 3 add up to 8.
  const stock = rows.reduce((sum, row) => sum + (numberOf(row.stock) || 0), 0);
  // The names serve as React keys below, so no two of them may be the same.
  const figures = [
    ["Business Type", type.label],
    ["Category", header.category || "—"],
    ["Brand", header.brand || "—"],
    ["Total Variants", String(rows.length)],
    [isNew ? "Opening Stock" : "Current Stock", formatQty(stock, "")],
  ];
  const help =
    status === "Active" ? "Product is visible and available for sale" : "Product is hidden and not available for sale";
  return (
    <Card title="Summary & Status">
      <div className="flex flex-wrap items-center gap-x-8 gap-y-2">
        <dl className="contents">
          {figures.map(([name, value]) => (
            <div key={name} className="min-w-0">
              <dt className="text-sm text-muted">{name}</dt>
              <dd className="truncate font-strong">{value}</dd>
            </div>
          ))}
        </dl>
        <span className="ml-auto flex items-center gap-2.5" title={help}>
          <span className="text-muted">Status</span>
          <span className="w-36">
            <StatusSwitch status={status} onToggle={onToggleStatus} />
          </span>
        </span>
      </div>
    </Card>
  );
}
