import type { LucideIcon } from "lucide-react";
import { Dialog } from "radix-ui";
import { type ReactNode, type RefObject, useEffect, useRef } from "react";
import { useWorkTabActive } from "../behaviour/workTabActive";
import { classes } from "../classes";
import { CloseButton } from "./CloseButton";
import { isPressBeside } from "./isPressBeside";
import { PopupButtons } from "./PopupButtons";
import { POPUP_OVERLAY, POPUP_SURFACE } from "./popupLooks";
import { useFocusReturn } from "./useFocusReturn";

interface Props {
  title: string;
  description?: ReactNode;
  icon?: LucideIcon;
  tone?: "warning" | "danger" | "info";
  children?: ReactNode;
  /** The buttons, the main one last. */
  actions?: ReactNode;
  onCancel(): void;
  /** While true nothing closes the card. */
  busy?: boolean;
  /** What has the focus when the card opens, in place of the close button. */
  focusRef?: RefObject<HTMLElement | null>;
  dismissOnOverlay?: boolean;
  wide?: boolean;
  /** Only the body scrolls, in place of the whole card. */
  scrollBody?: boolean;
}

/** A question over the page. It is open while it is rendered, and stands back while its work tab is hidden. */
export function ConfirmationCard(props: Props) {
  return useWorkTabActive() && <ShownCard {...props} />;
}

function ShownCard({
  title,
  description,
  icon: Icon,
  tone = "warning",
  children,
  actions,
  onCancel,
  busy = false,
  focusRef,
  dismissOnOverlay = false,
  wide = false,
  scrollBody = false,
}: Props) {
  const card = useRef<HTMLDivElement>(null);
  const closeButton = useRef<HTMLButtonElement>(null);
  const returnFocus = useFocusReturn();

  // A button that is disabled while the card is busy loses the focus: the keyboard goes on where it began.
  useEffect(() => {
    if (!busy && !card.current?.contains(document.activeElement)) (focusRef ?? closeButton).current?.focus();
  }, [busy, focusRef]);

  return (
    <Dialog.Root open>
      <Dialog.Portal>
        <Dialog.Overlay
          className={classes(POPUP_OVERLAY, "popup-fade")}
          onMouseDown={(event) => {
            // A press beside the card leaves the keyboard in it.
            if (event.target === event.currentTarget) event.preventDefault();
            if (dismissOnOverlay && !busy && isPressBeside(event)) onCancel();
          }}
        >
          <Dialog.Content
            ref={card}
            aria-modal
            aria-busy={busy}
            {...(!description && { "aria-describedby": undefined })}
            className={classes(POPUP_SURFACE, "popup-card", wide && "popup-wide", scrollBody && "popup-scroll-body")}
            onOpenAutoFocus={(event) => {
              event.preventDefault();
              (focusRef?.current ?? closeButton.current)?.focus();
            }}
            onCloseAutoFocus={returnFocus}
            // A key that is held down after it has opened the question doesn't answer it.
            onKeyDown={(event) => event.repeat && event.key === "Enter" && event.preventDefault()}
            onInteractOutside={(event) => event.preventDefault()}
            onEscapeKeyDown={(event) => {
              event.preventDefault();
              event.stopPropagation();
              if (!busy && !event.repeat) onCancel();
            }}
          >
            <header className="flex gap-3">
              {Icon && (
                <span className={`round-icon round-icon-${tone}`}>
                  <Icon aria-hidden />
                </span>
              )}
              <div className="min-w-0 flex-1">
                <Dialog.Title className="popup-title">{title}</Dialog.Title>
                {description && (
                  <Dialog.Description className="mt-1 whitespace-pre-line text-muted text-pretty">
                    {description}
                  </Dialog.Description>
                )}
              </div>
              <CloseButton ref={closeButton} aria-label="Close dialog (Cancel)" disabled={busy} onClick={onCancel} />
            </header>
            {children && <div className="popup-card-body">{children}</div>}
            {actions && <PopupButtons>{actions}</PopupButtons>}
          </Dialog.Content>
        </Dialog.Overlay>
      </Dialog.Portal>
    </Dialog.Root>
  );
}
