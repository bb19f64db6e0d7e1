import { type LucideIcon, X } from "lucide-react";
import { type ComponentProps, type ReactNode, useEffect, useRef } from "react";
import { classes } from "./classes";
import { formCancelBtnCls, formPrimaryBtnCls } from "./formLooks";
import { POPUP_OVERLAY, POPUP_SURFACE } from "./popupLooks";
import { tabRound } from "./tabRound";
import { useFocusReturn } from "./useFocusReturn";

const WIDTHS = { sm: "max-w-md", md: "max-w-xl", lg: "max-w-3xl" };
const FIRST_FIELD = ":is(input:not([type=hidden], [type=file]), select, textarea):enabled";

interface HeaderProps {
  icon: LucideIcon;
  title: ReactNode;
  /** One line under the title. */
  note?: ReactNode;
  onClose(): void;
  closeLabel?: string;
  /** Wraps the finished heading, for example as the title that names a dialog. */
  titleAs?(heading: ReactNode): ReactNode;
}

interface Props extends Omit<HeaderProps, "titleAs">, Omit<ComponentProps<"div">, "title"> {
  /** Usually a `FormPopupFooter`. */
  footer: ReactNode;
  size?: keyof typeof WIDTHS;
  /** Names the popup where its title is more than a text. */
  label?: string;
}

/** The frame in which records are added and edited. It is open while it is rendered. */
export function FormPopup({
  icon,
  title,
  note,
  onClose,
  closeLabel,
  footer,
  size = "md",
  label,
  className,
  children,
  ...dialog
}: Props) {
  const body = useRef<HTMLDivElement>(null);
  const returnFocus = useFocusReturn();

  // Typing goes into the form, wherever the screen has not chosen another field to begin with.
  useEffect(() => {
    const popup = body.current?.parentElement;
    if (!popup?.contains(document.activeElement)) {
      (body.current?.querySelector<HTMLElement>(FIRST_FIELD) ?? popup)?.focus();
    }
    const stayInside = (event: KeyboardEvent) => popup && tabRound(event, popup);
    popup?.addEventListener("keydown", stayInside);
    return () => {
      popup?.removeEventListener("keydown", stayInside);
      returnFocus();
    };
  }, [returnFocus]);

  return (
    <div className={POPUP_OVERLAY}>
      <div
        role="dialog"
        aria-modal
        aria-label={label ?? (typeof title === "string" ? title : undefined)}
        tabIndex={-1}
        {...dialog}
        className={classes(POPUP_SURFACE, "popup-form popup-height", WIDTHS[size], className)}
      >
        <FormPopupHeader {...{ icon, title, note, onClose, closeLabel }} />
        <div ref={body} className="grid min-h-0 flex-1 content-start gap-3 overflow-y-auto p-4">
          {children}
        </div>
        {footer}
      </div>
    </div>
  );
}

/** The heading row of a popup, with the button that Escape presses. */
export function FormPopupHeader({
  icon: Icon,
  title,
  note,
  onClose,
  closeLabel = "Close",
  titleAs = (heading) => heading,
}: HeaderProps) {
  return (
    <header className="tinted-row flex flex-none items-center gap-3 px-4 py-3">
      <span className="round-icon">
        <Icon aria-hidden />
      </span>
      <div className="min-w-0 flex-1">
        {titleAs(<h2 className="popup-title">{title}</h2>)}
        {note && <p className="truncate text-sm text-muted">{note}</p>}
      </div>
      <button type="button" data-popup-close aria-label={closeLabel} onClick={onClose} className="icon-btn popup-close">
        <X aria-hidden />
      </button>
    </header>
  );
}

interface FooterProps {
  onCancel(): void;
  onSubmit(): void;
  icon: LucideIcon;
  label: string;
  /** More of the submit button, such as the mark of the page's save key. */
  submitProps?: ComponentProps<"button"> & { "data-shortcut-action"?: string };
}

export function FormPopupFooter({ onCancel, onSubmit, icon: Icon, label, submitProps }: FooterProps) {
  return (
    <footer className="grid flex-none grid-cols-3 gap-2 border-t border-line px-4 py-3">
      <button type="button" onClick={onCancel} className={formCancelBtnCls}>
        Cancel
      </button>
      <button type="button" onClick={onSubmit} {...submitProps} className={classes(formPrimaryBtnCls, "col-span-2")}>
        <Icon aria-hidden />
        {label}
      </button>
    </footer>
  );
}
