/*
 * Draws the scope of an audit as a coloured pill; icon, title and tone all come from scopeInfo, so
 * they match its other uses.
 */
import type { AuditScope } from "../../../shared/events/stockAuditEntries";
import { scopeInfo } from "./auditScopes";
import { ToneBadge } from "./ToneBadge";

export function ScopeBadge({ scope, godown }: { scope: AuditScope; godown: string }) {
  const { Icon, title, tone } = scopeInfo(scope, godown);
  return (
    <ToneBadge tone={tone}>
      <Icon size={12} aria-hidden />
      <span className="truncate">{title}</span>
    </ToneBadge>
  );
}
