import type { LucideIcon } from "lucide-react";
import type { ComponentProps } from "react";
import { classes } from "./classes";

interface Props extends Omit<ComponentProps<"button">, "children"> {
  icon: LucideIcon;
  /** What the button does: its accessible name and its tooltip. */
  label: string;
}

/** A button that is only a picture. */
export function IconButton({ icon: Icon, label, className, ...button }: Props) {
  return (
    <button type="button" title={label} aria-label={label} {...button} className={classes("icon-btn", className)}>
      <Icon aria-hidden />
    </button>
  );
}
