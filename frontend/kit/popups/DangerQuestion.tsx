import type { LucideIcon } from "lucide-react";
import { type ReactNode, useRef } from "react";
import { Button } from "../Button";
import { useAction } from "../behaviour/useAction";
import { ErrorLine } from "../fields/ErrorLine";
import { ConfirmationCard } from "./ConfirmationCard";

interface Props {
  title: string;
  description: string;
  icon: LucideIcon;
  /** What happens, as the button says it. */
  action: string;
  /** More than the button says, for screen readers. */
  actionName?: string;
  cancelName?: string;
  /** The caller closes the question. Until what this does has ended, nothing else does, and a refusal shows in it. */
  onConfirm(): unknown;
  onCancel(): void;
  dismissOnOverlay?: boolean;
  wide?: boolean;
  children?: ReactNode;
}

/** Asks before something that can't be taken back. It is open while it is rendered. */
export function DangerQuestion({ action, actionName, cancelName, onConfirm, children, ...question }: Props) {
  const cancel = useRef<HTMLButtonElement>(null);
  const { busy, error, run } = useAction("That did not work. Try again.");
  return (
    <ConfirmationCard
      {...question}
      tone="danger"
      busy={busy}
      focusRef={cancel}
      actions={
        <>
          <Button ref={cancel} aria-label={cancelName} disabled={busy} onClick={question.onCancel}>
            Cancel
          </Button>
          <Button variant="danger" aria-label={actionName} busy={busy} onClick={() => run(async () => onConfirm())}>
            {action}
          </Button>
        </>
      }
    >
      {children}
      <ErrorLine>{error}</ErrorLine>
    </ConfirmationCard>
  );
}
