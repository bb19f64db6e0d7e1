import type { ReactNode } from "react";

/** What a list on an employee's page is about, its sums, and the button that adds to it. */
export function TabHeading({ title, sums, children }: { title: string; sums?: string; children?: ReactNode }) {
  return (
    <header className="flex items-center gap-3">
      <h2 className="font-strong text-page-ink">{title}</h2>
      <p className="flex-1 text-page-muted">{sums}</p>
      {children}
    </header>
  );
}
