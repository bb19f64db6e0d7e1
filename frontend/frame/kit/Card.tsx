import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import { classes } from "./classes";

interface Props {
  title?: string;
  subtitle?: string;
  icon?: LucideIcon;
  /** Buttons or a badge at the right of the title. */
  actions?: ReactNode;
  className?: string;
  children: ReactNode;
}

/** A block of a screen on its own surface. */
export function Card({ title, subtitle, icon: Icon, actions, className, children }: Props) {
  return (
    <section className={classes("card p-3.5", className)}>
      {title && (
        <header className="mb-3 flex items-center gap-2.5">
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
