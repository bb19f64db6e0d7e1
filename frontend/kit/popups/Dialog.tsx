import { Dialog as Primitive } from "radix-ui";
import type { ComponentProps, ReactNode } from "react";
import { useWorkTabActive } from "../behaviour/workTabActive";
import { classes } from "../classes";
import { CloseButton } from "./CloseButton";
import { POPUP_OVERLAY, POPUP_SURFACE } from "./popupLooks";
import { useFocusReturn } from "./useFocusReturn";
import { PASSED, usePassedPress } from "./usePassedPress";

/** Keeps whether a dialog is open: `<Dialog open={open} onOpenChange={setOpen}><DialogContent>…`. */
export const Dialog = Primitive.Root;

/** The surface of a dialog that Escape, its cross or a press beside it closes. It begins with a `DialogHeading`. */
export function DialogContent(props: ComponentProps<typeof Primitive.Content>) {
  return (
    useWorkTabActive() && (
      <Primitive.Portal>
        <Primitive.Overlay className={classes(POPUP_OVERLAY, "popup-fade")}>
          <Surface {...props} />
        </Primitive.Overlay>
      </Primitive.Portal>
    )
  );
}

interface TellingProps extends ComponentProps<typeof Primitive.Content> {
  onPressBeside(): void;
}

/**
 * The surface of a dialog that only tells of something: `<Dialog open modal={false}>`. The press beside it that puts it away
 * reaches what lies there.
 */
export function TellingDialogContent({ onPressBeside, ...props }: TellingProps) {
  usePassedPress(onPressBeside);
  return (
    useWorkTabActive() && (
      <Primitive.Portal>
        <div className={classes(POPUP_OVERLAY, PASSED, "popup-fade")} data-state="open">
          <Surface {...props} aria-modal={false} onInteractOutside={(event) => event.preventDefault()} />
        </div>
      </Primitive.Portal>
    )
  );
}

function Surface({ className, children, ...content }: ComponentProps<typeof Primitive.Content>) {
  const returnFocus = useFocusReturn();
  return (
    <Primitive.Content
      aria-modal
      onCloseAutoFocus={returnFocus}
      onPointerDownOutside={(event) => {
        if (event.target instanceof Element && event.target.closest(".toasts")) event.preventDefault();
      }}
      {...content}
      className={classes(POPUP_SURFACE, "popup-dialog popup-zoom", className)}
    >
      {children}
      <Primitive.Close asChild>
        <CloseButton aria-label="Close" className="absolute top-3 right-3" />
      </Primitive.Close>
    </Primitive.Content>
  );
}

/** The title that names the dialog, and what it is about. */
export function DialogHeading({ title, description }: { title: string; description?: ReactNode }) {
  return (
    <header className="mb-3.5 pr-8">
      <Primitive.Title className="popup-title">{title}</Primitive.Title>
      {description && <Primitive.Description className="mt-1 text-muted">{description}</Primitive.Description>}
    </header>
  );
}
