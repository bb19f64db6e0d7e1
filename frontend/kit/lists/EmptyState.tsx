import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";

interface Props {
  icon: LucideIcon;
  title: string;
  note?: string;
  /** The button that gets the shop out of the emptiness. */
  action?: ReactNode;
}

/** What a list or page says while it has nothing to show. */
export function EmptyState({ icon: Icon, title, note, action }: Props) {
  return (
    <div className="flex flex-col items-center gap-1 px-6 py-12 text-center">
      <span className="round-icon mb-2">
        <Icon aria-hidden />
      </span>
      <p className="font-strong">{title}</p>
      {note && <p className="max-w-96 text-muted">{note}</p>}
      {action && <div className="mt-3">{action}</div>}
    </div>
  );
}
