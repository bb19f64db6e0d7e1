import type { ReactNode } from "react";
import { AppBrand } from "../kit";

interface Props {
  narrow?: boolean;
  /** At the right of the shop program's name. */
  action?: ReactNode;
  children: ReactNode;
}

/** What a new PC shows before it belongs to a shop. */
export function StartPage({ narrow = false, action, children }: Props) {
  return (
    <main className="grid min-h-dvh place-items-center px-6 py-8">
      <div className={`grid w-full gap-6 ${narrow ? "max-w-2xl" : "max-w-5xl"}`}>
        <div className="flex items-center justify-between gap-3">
          <AppBrand />
          {action}
        </div>
        {children}
      </div>
    </main>
  );
}
