import type { ComponentProps } from "react";
import { classes } from "../classes";

/** Ends the filters of a list; it can be pressed while some filter or search is set. */
export function ClearFilterButton({
  active,
  disabled,
  className,
  ...button
}: Omit<ComponentProps<"button">, "children"> & { active: boolean }) {
  return (
    <button type="button" {...button} disabled={disabled || !active} className={classes("btn btn-clear", className)}>
      Clear
    </button>
  );
}
