/*
 * Shows in one line what the audit covers and how far the count has come. Wording, icon and colour
 * follow from the scope through scopeInfo, and the figures come ready from the progress.
 */
import type { AuditScope } from "../../../../shared/events/stockAuditEntries";
import { grouped } from "../../../../shared/money/grouped";
import { scopeInfo } from "../auditScopes";
import type { AuditProgress } from "./countProgress";

interface Props {
  scope: AuditScope;
  godown: string;
  progress: AuditProgress;
}

/** What is to be counted, and how far that is. */
export function ScopeBanner({ scope, godown, progress: { all, counted, percent } }: Props) {
  // With 30 of 120 items counted, the text and the bar both get 30 and 120. An audit without items
  // would give the bar a maximum of 0, which a progress element doesn't accept, so it is kept at 1
  // or more.
  const { Icon, tone, title, counting, keeping } = scopeInfo(scope, godown);
  return (
    <section aria-label="What is counted" className={`card scope-banner tone tone-${tone} tone-card`}>
      <Icon size={18} className="tone-value flex-none" aria-hidden />
      <p className="min-w-0 flex-1">
        <span className="font-strong">{title}</span>
        <span className="text-muted">{` · ${counting} `}</span>
        <b className="font-strong">{keeping}</b>
      </p>
      <span className="text-muted">{`${grouped(counted)} of ${grouped(all)} counted`}</span>
      <b className="font-strong">{`${percent}%`}</b>
      <progress aria-label="Items counted" className="count-progress" value={counted} max={Math.max(1, all)} />
    </section>
  );
}
