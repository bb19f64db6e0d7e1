import type { ReactNode } from "react";

interface Props {
  title: string;
  /** Figures beside the title, then what can be done with the view. */
  children?: ReactNode;
}

/** Says what stands below the filters. */
export function ViewHeading({ title, children }: Props) {
  return (
    <header className="flex min-h-6 flex-wrap items-center gap-2.5 text-page-ink">
      <h2 className="font-strong">{title}</h2>
      {children}
    </header>
  );
}
