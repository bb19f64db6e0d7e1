import type { ComponentProps, ReactNode } from "react";
import { PageHeader } from "./PageHeader";

/** A back-office screen: its heading, then its blocks. A `DataTable` among them takes the room that is left. */
export function Page({ children, ...header }: ComponentProps<typeof PageHeader> & { children: ReactNode }) {
  return (
    <div className="page">
      <PageHeader {...header} />
      {children}
    </div>
  );
}
