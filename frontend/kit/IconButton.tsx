import type { LucideIcon } from "lucide-react";
import type { ComponentProps, MouseEvent } from "react";
import { classes } from "./classes";

interface Props extends Omit<ComponentProps<"button">, "children"> {
  icon: LucideIcon;
  /** What the button does: its accessible name and its tooltip. */
  label: string;
}

let lastPressed: EventTarget | undefined;

/** Whether it is the second half of a double click on another button, such as that of a removed row above. */
function isMeantForAnother({ detail, currentTarget }: MouseEvent): boolean {
  const isFirst = detail < 2 || currentTarget === lastPressed;
  if (isFirst) lastPressed = currentTarget;
  return !isFirst;
}

/** A button that is only a picture. */
export function IconButton({ icon: Icon, label, className, onClick, ...button }: Props) {
  return (
    <button
      type="button"
      title={label}
      aria-label={label}
      onClick={(event) => isMeantForAnother(event) || onClick?.(event)}
      {...button}
      className={classes("icon-btn", className)}
    >
      <Icon aria-hidden />
    </button>
  );
}
