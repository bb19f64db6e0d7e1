import type { ReactNode } from "react";
import { ExportButtons, type ExportFormat } from "../printing";

interface Props {
  title: string;
  /** What it comes to, in one line. */
  note?: string;
  /** Saves the table; missing where there is none. */
  onExport?(format: ExportFormat): Promise<void>;
  /** Usually a `DataTable`. */
  children: ReactNode;
}

/** A table of the reports under its title. */
export function Panel({ title, note, onExport, children }: Props) {
  return (
    <section aria-label={title} className="list-room flex-1">
      <header className="flex min-h-9 items-center gap-2.5 text-page-ink">
        <div className="min-w-0 flex-1">
          <h2 className="font-strong">{title}</h2>
          {note && <p className="text-sm text-page-muted">{note}</p>}
        </div>
        {onExport && <ExportButtons size="sm" onExport={onExport} />}
      </header>
      {children}
    </section>
  );
}
