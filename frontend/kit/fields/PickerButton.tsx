import { ChevronDown } from "lucide-react";
import type { ComponentProps } from "react";
import { classes } from "../classes";

/** The button of a choice list that the screen draws by itself: it looks like every other choice list. */
export function PickerButton({
  isOpen,
  className,
  children,
  ...button
}: ComponentProps<"button"> & { isOpen: boolean }) {
  return (
    <button
      type="button"
      aria-expanded={isOpen}
      {...button}
      className={classes("control flex items-center gap-2 text-left", className)}
    >
      {children}
      <ChevronDown
        size={14}
        className={classes("ml-auto flex-none text-muted transition-transform", isOpen && "rotate-180")}
        aria-hidden
      />
    </button>
  );
}
