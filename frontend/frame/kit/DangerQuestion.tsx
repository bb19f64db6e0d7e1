import type { LucideIcon } from "lucide-react";
import { Button } from "./Button";
import { ConfirmationCard } from "./ConfirmationCard";

interface Props {
  title: string;
  description: string;
  icon: LucideIcon;
  /** What happens, as the button says it. */
  action: string;
  onConfirm(): void;
  onCancel(): void;
}

/** Asks before something that can't be taken back. It is open while it is rendered. */
export function DangerQuestion({ action, onConfirm, ...question }: Props) {
  return (
    <ConfirmationCard
      {...question}
      tone="danger"
      actions={
        <>
          <Button className="btn-popup" onClick={question.onCancel}>
            Cancel
          </Button>
          <Button variant="danger" className="btn-popup" onClick={onConfirm}>
            {action}
          </Button>
        </>
      }
    />
  );
}
