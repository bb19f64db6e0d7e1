import type { LucideIcon } from "lucide-react";
import type { ComponentProps, SyntheticEvent } from "react";
import { classes } from "./classes";
import { Kbd } from "./Kbd";
import { Spinner } from "./Spinner";

const LOOKS = {
  main: "btn-main",
  secondary: "",
  danger: "btn-danger",
  quiet: "btn-quiet",
  /** Within a text. */
  link: "btn-link",
  whatsapp: "btn-whatsapp",
};
const SIZES = { sm: "btn-sm", md: "", lg: "btn-lg" };

interface Props extends ComponentProps<"button"> {
  variant?: keyof typeof LOOKS;
  size?: keyof typeof SIZES;
  icon?: LucideIcon;
  /** The key that does the same, shown beside the text. */
  shortcut?: string;
  /** The action is under way: the button turns its wheel and takes no further press, but keeps the focus. */
  busy?: boolean;
}

const ignore = (press: SyntheticEvent) => press.preventDefault();

export function Button({
  variant = "secondary",
  size = "md",
  icon: Icon,
  shortcut,
  busy = false,
  onClick,
  className,
  children,
  ...button
}: Props) {
  return (
    <button
      type="button"
      {...button}
      onClick={busy ? ignore : onClick}
      aria-disabled={busy || undefined}
      aria-busy={busy || undefined}
      className={classes("btn", LOOKS[variant], SIZES[size], className)}
    >
      {busy ? <Spinner /> : Icon && <Icon aria-hidden />}
      {children}
      {shortcut && <Kbd>{shortcut}</Kbd>}
    </button>
  );
}
