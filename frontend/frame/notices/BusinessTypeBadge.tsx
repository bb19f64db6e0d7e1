/*
 * Shows the shop's business type as a badge; the title keeps a label readable that is too long and
 * gets cut off.
 */
import { Store } from "lucide-react";
import { useBusinessType } from "../../core/settings";

/** What kind of shop this is. */
export function BusinessTypeBadge() {
  const { id, label } = useBusinessType();
  return (
    <span title={`Business type: ${label}`} data-business-type-badge={id} className="badge badge-accent max-w-52">
      <Store size={12} className="flex-none" aria-hidden />
      <span className="truncate">{label}</span>
    </span>
  );
}
