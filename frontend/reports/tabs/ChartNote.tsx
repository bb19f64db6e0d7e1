import type { ReactNode } from "react";

/** What stands in the chart's middle where it has nothing to show. */
export function ChartNote({ children }: { children: ReactNode }) {
  return (
    <p role="status" className="chart-note">
      {children}
    </p>
  );
}
