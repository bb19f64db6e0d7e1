/*
 * Builds inputs and selects with an icon at the left: `IconField` positions the icon, and the two
 * controls add matching padding and error looks through `formFieldCls`.
 */
import type { LucideIcon } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { classes } from "./classes";
import { formFieldCls, formFieldIconCls } from "./formLooks";

interface Look {
  icon: LucideIcon;
  /** Any true value marks the field as wrong. */
  error?: unknown;
}

/** Puts an icon into the left end of a control that leaves room for it (`formFieldCls()`). */
export function IconField({ icon: Icon, children }: { icon: LucideIcon; children: ReactNode }) {
  return (
    <div className="relative">
      <Icon size={15} className={formFieldIconCls} aria-hidden />
      {children}
    </div>
  );
}

/**
 * `error` is reduced to true or false, so a message text works as well as a flag, and an empty
 * string counts as no error. `aria-invalid` is then left off altogether, and a caller's own value
 * would override it.
 */
export function IconInput({ icon, error, className, ...input }: Look & ComponentProps<"input">) {
  return (
    <IconField icon={icon}>
      <input
        type="text"
        autoComplete="off"
        aria-invalid={Boolean(error) || undefined}
        {...input}
        className={classes(formFieldCls(true, Boolean(error)), className)}
      />
    </IconField>
  );
}

/**
 * The choices arrive as `children` within the spread props.
 */
export function IconSelect({ icon, error, className, ...select }: Look & ComponentProps<"select">) {
  return (
    <IconField icon={icon}>
      <select
        aria-invalid={Boolean(error) || undefined}
        {...select}
        className={classes(formFieldCls(true, Boolean(error)), className)}
      />
    </IconField>
  );
}
