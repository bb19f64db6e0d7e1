import type { LucideIcon } from "lucide-react";
import { type ComponentProps, type MouseEvent, type ReactNode, useEffect, useRef } from "react";
import { Button } from "../Button";
import { classes } from "../classes";
import { CloseButton } from "./CloseButton";
import { isPressBeside } from "./isPressBeside";
import { PopupButtons } from "./PopupButtons";
import { POPUP_OVERLAY, POPUP_SURFACE } from "./popupLooks";
import { tabRound } from "./tabRound";
import { useFocusReturn } from "./useFocusReturn";
import { PASSED, usePassedPress } from "./usePassedPress";

const SIZES = {
  sm: "popup-height max-w-md",
  md: "popup-height max-w-xl",
  lg: "popup-height max-w-3xl",
  /** The whole window, for work of several panes: what stands in it sees to its own scrolling. */
  window: "popup-window",
};
/** What may have the keyboard while a popup is open: itself, another one, and what opens out of them. */
const OVER_THE_PAGE = ":is([role=dialog], [role=alertdialog], [role=listbox], [role=menu], .floating-panel, .toasts)";
const FIRST_FIELD = ":is(input:not([type=hidden], [type=file]), select, textarea):enabled";

interface HeaderProps {
  icon: LucideIcon;
  title: ReactNode;
  /** One line under the title. */
  note?: ReactNode;
  /** Without it the popup has no cross, and Escape doesn't close it. */
  onClose?(): void;
  closeLabel?: string;
  /** Something is under way that must end first. */
  busy?: boolean;
  /** Wraps the finished heading, for example as the title that names a dialog. */
  titleAs?(heading: ReactNode): ReactNode;
}

interface Props extends Omit<HeaderProps, "titleAs">, Omit<ComponentProps<"div">, "title"> {
  /** `FormPopupFooter`, or `PopupButtons` of the screen's own. */
  footer?: ReactNode;
  size?: keyof typeof SIZES;
  /** Names the popup where its title is more than a text. */
  label?: string;
  /** A press beside the popup closes it: for one that only shows something. */
  dismissOnOverlay?: boolean;
  /** That press reaches what lies there: for one that only tells of what is done. */
  isPassed?: boolean;
}

/**
 * The frame in which records are added and edited; `FormDialog` is this frame with a form in it. It is open while it
 * is rendered.
 */
export function FormPopup({
  icon,
  title,
  note,
  onClose,
  closeLabel,
  busy,
  footer,
  size = "md",
  label,
  dismissOnOverlay = false,
  isPassed = false,
  className,
  children,
  ...dialog
}: Props) {
  const body = useRef<HTMLDivElement>(null);
  const returnFocus = useFocusReturn();
  usePassedPress(isPassed ? onClose : undefined);

  // Typing goes into the form, wherever the screen has not chosen another field to begin with.
  useEffect(() => {
    const popup = body.current?.parentElement;
    if (!popup?.contains(document.activeElement)) {
      (body.current?.querySelector<HTMLElement>(FIRST_FIELD) ?? popup)?.focus();
    }
    const stayInside = (event: KeyboardEvent) => popup && tabRound(event, popup);
    popup?.addEventListener("keydown", stayInside);
    // A page that is ready only now begins in a field of its own, under the popup.
    let wanted: Element | undefined;
    const takeBack = ({ target, relatedTarget }: FocusEvent) => {
      if (!popup?.getClientRects().length || !(target instanceof Element) || target.closest(OVER_THE_PAGE)) return;
      wanted = target;
      const before = relatedTarget instanceof HTMLElement && popup.contains(relatedTarget) ? relatedTarget : popup;
      before.focus();
    };
    document.addEventListener("focusin", takeBack);
    // A press beside the popup leaves the keyboard in it.
    const overlay = popup?.parentElement;
    const keepFocus = (event: Event) => event.target === overlay && event.preventDefault();
    overlay?.addEventListener("mousedown", keepFocus);
    return () => {
      popup?.removeEventListener("keydown", stayInside);
      overlay?.removeEventListener("mousedown", keepFocus);
      document.removeEventListener("focusin", takeBack);
      returnFocus();
      if (document.activeElement === document.body && wanted instanceof HTMLElement) wanted.focus();
    };
  }, [returnFocus]);

  const pressBeside = (event: MouseEvent) => {
    if (dismissOnOverlay && isPressBeside(event)) onClose?.();
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: Escape and the cross do the same from the keyboard
    <div className={classes(POPUP_OVERLAY, isPassed && PASSED)} onMouseDown={pressBeside}>
      <div
        role="dialog"
        aria-modal={!isPassed}
        aria-busy={busy}
        aria-label={label ?? (typeof title === "string" ? title : undefined)}
        tabIndex={-1}
        {...dialog}
        className={classes(POPUP_SURFACE, "popup-form", SIZES[size], className)}
      >
        <FormPopupHeader {...{ icon, title, note, onClose, closeLabel, busy }} />
        <div ref={body} className="popup-form-body">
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
  busy,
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
      {onClose && <CloseButton aria-label={closeLabel} disabled={busy} onClick={onClose} />}
    </header>
  );
}

interface FooterProps {
  onCancel(): void;
  /** Missing where the button sends a form, which knows by itself. */
  onSubmit?(): void;
  icon?: LucideIcon;
  label: string;
  busy?: boolean;
  /** More of the submit button, such as the mark of the page's save key. */
  submitProps?: ComponentProps<typeof Button> & { "data-shortcut-action"?: string };
}

export function FormPopupFooter({ onCancel, onSubmit, icon, label, busy, submitProps }: FooterProps) {
  return (
    <PopupButtons>
      <Button disabled={busy} onClick={onCancel}>
        Cancel
      </Button>
      <Button variant="main" icon={icon} busy={busy} onClick={onSubmit} {...submitProps}>
        {label}
      </Button>
    </PopupButtons>
  );
}
