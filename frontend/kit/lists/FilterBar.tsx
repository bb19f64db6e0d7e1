import type { ReactNode } from "react";

/** The search field and the filters over a list, in a row of their own. */
export function FilterBar({ children }: { children: ReactNode }) {
  return <search className="card filter-bar">{children}</search>;
}
