import type { ReactNode } from "react";

interface Props {
  main: ReactNode;
  sub?: ReactNode;
  /** Stays whole at the end of the first line, however long that is. */
  badge?: ReactNode;
}

/** The name of a record over what tells it apart, as the first cell of a list. */
export function TwoLines({ main, sub, badge }: Props) {
  return (
    <div className="min-w-0">
      <div className="flex items-center gap-1.5">
        <span className="truncate font-semibold">{main}</span>
        {badge}
      </div>
      {sub && <div className="truncate text-sm text-muted">{sub}</div>}
    </div>
  );
}
