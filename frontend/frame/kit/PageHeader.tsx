import type { ReactNode } from "react";
import { ds } from "./looks";

interface Props {
  title: string;
  /** Beside the title, such as a count. */
  badge?: ReactNode;
  subtitle?: string;
  /** The buttons at the right, the main one last. */
  actions?: ReactNode;
}

export function PageHeader({ title, badge, subtitle, actions }: Props) {
  return (
    <header className="flex items-center gap-2.5">
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-2">
          <h1 className={ds.pageTitle}>{title}</h1>
          {badge}
        </div>
        {subtitle && <p className={ds.pageSubtitle}>{subtitle}</p>}
      </div>
      {actions}
    </header>
  );
}
