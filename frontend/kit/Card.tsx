import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import { classes } from "./classes";

interface Props {
  title?: string;
  subtitle?: string;
  icon?: LucideIcon;
  /** Buttons or a badge at the right of the title. */
  actions?: ReactNode;
  /** For a table: it reaches the edges of the card. */
  flush?: boolean;
  className?: string;
  children: ReactNode;
}

/** A block of a screen on its own surface. */
export function Card({ title, subtitle, icon: Icon, actions, flush = false, className, children }: Props) {
  return (
    <section className={classes("card", flush ? "overflow-hidden" : "p-3.5", className)}>
      {title && (
        <header className={classes("flex items-center gap-2.5", flush ? "tinted-row px-3.5 py-2.5" : "mb-3")}>
          {Icon && <Icon size={16} className="flex-none text-accent" aria-hidden />}
          <div className="min-w-0 flex-1">
            <h2 className="font-strong">{title}</h2>
            {subtitle && <p className="text-sm text-muted">{subtitle}</p>}
          </div>
          {actions}
        </header>
      )}
      {children}
    </section>
  );
}

/** The buttons at the end of a card, in sight however long it is. */
export function CardFooter({ children }: { children: ReactNode }) {
  return (
    <footer className="sticky bottom-0 z-10 -mx-3.5 -mb-3.5 flex flex-wrap items-center justify-end gap-2 rounded-b-xl border-t border-line bg-card px-3.5 py-2">
      {children}
    </footer>
  );
}
