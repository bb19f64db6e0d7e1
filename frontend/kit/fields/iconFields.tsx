import type { LucideIcon } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { classes } from "../classes";

interface Ends {
  icon?: LucideIcon;
  /** At the right: up to two buttons, a mark or a key. */
  end?: ReactNode;
}

interface Look extends Ends {
  /** Any true value marks the control as wrong. */
  error?: unknown;
}

/** Puts an icon into the left end of a control, and something else into its right one. */
function IconField({ icon: Icon, end, children }: Ends & { children: ReactNode }) {
  return (
    <div className="control-frame">
      {Icon && <Icon size={15} className="control-icon" aria-hidden />}
      {children}
      {end !== undefined && <span className="control-end">{end}</span>}
    </div>
  );
}

/** The bare line of text that every text field is made of. */
export function IconInput({ icon, end, error, className, ...input }: Look & ComponentProps<"input">) {
  return (
    <IconField icon={icon} end={end}>
      <input
        type="text"
        autoComplete="off"
        aria-invalid={Boolean(error) || undefined}
        {...input}
        className={classes("control", className)}
      />
    </IconField>
  );
}

/** The bare choice list. */
export function IconSelect({ icon, error, className, ...select }: Omit<Look, "end"> & ComponentProps<"select">) {
  return (
    <IconField icon={icon}>
      <select aria-invalid={Boolean(error) || undefined} {...select} className={classes("control", className)} />
    </IconField>
  );
}
