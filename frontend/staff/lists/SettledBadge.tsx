import { statusLabel } from "../../../shared/sale/statusLabel";
import { Badge } from "../../kit";

/** The colour of how far a salary is paid or an advance repaid. */
export function settledTone(status: string): "good" | "warn" | "bad" {
  if (status === "partial") return "warn";
  return status === "paid" || status === "repaid" ? "good" : "bad";
}

/** Whatever isn't settled, not even in part, is pending. */
export function SettledBadge({ status }: { status: string }) {
  const tone = settledTone(status);
  return <Badge tone={tone}>{tone === "bad" ? "Pending" : statusLabel(status)}</Badge>;
}
