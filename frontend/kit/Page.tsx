import { ArrowLeft } from "lucide-react";
import type { ReactNode } from "react";
import { IconButton } from "./IconButton";

interface Props {
  title: string;
  /** Leads to the list that the screen's record stands in. */
  back?: { label: string; onClick(): void; autoFocus?: boolean };
  /** Beside the title, such as a count. */
  badge?: ReactNode;
  subtitle?: ReactNode;
  /** The buttons at the right, the main one last. */
  actions?: ReactNode;
  children: ReactNode;
}

/** A back-office screen: its heading, then its blocks. A `DataTable` among them takes the room that is left. */
export function Page({ title, back, badge, subtitle, actions, children }: Props) {
  return (
    <div className="page">
      <header className="flex flex-wrap items-center gap-2.5">
        {back && <IconButton icon={ArrowLeft} {...back} />}
        <div className="min-w-48 flex-1">
          <div className="flex items-center gap-2">
            <h1 className="page-title">{title}</h1>
            {badge}
          </div>
          {subtitle && (
            <p title={typeof subtitle === "string" ? subtitle : undefined} className="page-subtitle truncate">
              {subtitle}
            </p>
          )}
        </div>
        {actions && <div className="ml-auto flex flex-wrap items-center justify-end gap-2.5">{actions}</div>}
      </header>
      {children}
    </div>
  );
}
