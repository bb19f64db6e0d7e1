/*
 * Shows a sale's status as a coloured badge with a dot; a status that SALE_STATUSES doesn't list
 * gets a neutral badge without text.
 */
import type { SaleStatus } from "../../../shared/records/sale";
import { SALE_STATUSES } from "../../../shared/sale/saleStatus";
import { Badge } from "../../kit";

export function OrderStatus({ status }: { status: SaleStatus }) {
  const { label, tone } = SALE_STATUSES[status] ?? { label: "", tone: "neutral" };
  return (
    <Badge tone={tone}>
      <span className="size-1.5 rounded-full bg-current" aria-hidden />
      {label}
    </Badge>
  );
}
