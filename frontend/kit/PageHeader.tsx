import { ArrowLeft } from "lucide-react";
import type { ReactNode } from "react";
import { classes } from "./classes";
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
}

export function PageHeader({ title, back, badge, subtitle, actions }: Props) {
  return (
    <header className="flex flex-wrap items-center gap-2.5">
      {back && <IconButton icon={ArrowLeft} {...back} />}
      <div className="min-w-48 flex-1">
        <div className="flex items-center gap-2">
          <h1 className="page-title">{title}</h1>
          {badge}
        </div>
        {subtitle && (
          <p
            title={typeof subtitle === "string" ? subtitle : undefined}
            className={classes("page-subtitle", "truncate")}
          >
            {subtitle}
          </p>
        )}
      </div>
      {actions && <div className="ml-auto flex flex-wrap items-center justify-end gap-2.5">{actions}</div>}
    </header>
  );
}
