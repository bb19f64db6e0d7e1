import type { SaleStatus } from "../../../shared/records/sale";
import { Badge } from "../../kit";
import { statusBadge, statusLabel } from "./orderTexts";

export function OrderStatus({ status }: { status: SaleStatus }) {
  return (
    <Badge tone={statusBadge(status)}>
      <span className="size-1.5 rounded-full bg-current" aria-hidden />
      {statusLabel(status)}
    </Badge>
  );
}
