import type { ReactNode } from "react";
import { ds } from "./ds";

interface Props {
  title: string;
  subtitle?: string;
  /** The buttons at the right, the main one last. */
  actions?: ReactNode;
}

export function PageHeader({ title, subtitle, actions }: Props) {
  return (
    <header className="flex items-center gap-2.5">
      <div className="min-w-0 flex-1">
        <h1 className={ds.pageTitle}>{title}</h1>
        {subtitle && <p className={ds.pageSubtitle}>{subtitle}</p>}
      </div>
      {actions}
    </header>
  );
}
