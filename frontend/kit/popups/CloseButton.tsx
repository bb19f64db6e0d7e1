import { X } from "lucide-react";
import type { ComponentProps } from "react";
import { classes } from "../classes";

/** The cross of a popup. Escape presses it. */
export function CloseButton({ className, ...button }: ComponentProps<"button">) {
  return (
    <button type="button" data-popup-close {...button} className={classes("icon-btn popup-close", className)}>
      <X aria-hidden />
    </button>
  );
}
