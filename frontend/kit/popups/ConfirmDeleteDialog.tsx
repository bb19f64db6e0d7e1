/*
 * Shows one of two cards while open and nothing otherwise. The delete variant passes its texts and
 * callbacks to DangerQuestion, which runs onConfirm and handles waiting and errors; the warning
 * variant builds on ConfirmationCard and offers only ways to call onCancel. Neither closes itself:
 * the caller has to turn open off.
 */
import { Trash2, TriangleAlert } from "lucide-react";
import { useRef } from "react";
import { Button } from "../Button";
import { ConfirmationCard } from "./ConfirmationCard";
import { DangerQuestion } from "./DangerQuestion";

interface Props {
  open: boolean;
  /** "warning" says why something cannot be deleted. */
  variant?: "delete" | "warning";
  /**
   * Shown with itemName in a box under the question, and only when both are given; a refusal shows
   * neither.
   */
  itemType?: string;
  itemName?: string;
  /**
   * Replaces the standard question; in a refusal it is the whole description, with no default.
   */
  customMessage?: string;
  /** What else is to be known before the record is gone. */
  notice?: string;
  /** The caller closes the dialog. */
  onConfirm?(): unknown;
  onCancel(): void;
}

/** Asks before a record is deleted, or says why it cannot be. */
export function ConfirmDeleteDialog({ open, variant = "delete", ...question }: Props) {
  // Closing unmounts the question, so the hooks inside start anew at the next opening.
  if (!open) return null;
  return variant === "delete" ? <DeleteQuestion {...question} /> : <DeleteRefusal {...question} />;
}

type Question = Omit<Props, "open" | "variant">;

function DeleteQuestion({ itemType, itemName, customMessage, notice, onConfirm, onCancel }: Question) {
  const question = customMessage ?? "Are you sure you want to delete this item? This action cannot be undone.";
  return (
    <DangerQuestion
      title="Delete Confirmation"
      description={notice ? `${question} ${notice}` : question}
      icon={Trash2}
      action="Delete"
      actionName="Confirm deletion"
      cancelName="Cancel deletion"
      dismissOnOverlay
      onConfirm={() => onConfirm?.()}
      onCancel={onCancel}
    >
      {itemType && itemName && (
        <div className="rounded-lg border border-line bg-soft px-3 py-2">
          <p className="text-sm text-muted">{itemType}</p>
          <p className="font-strong break-words">{itemName}</p>
        </div>
      )}
    </DangerQuestion>
  );
}

function DeleteRefusal({ customMessage, onCancel }: Question) {
  const understood = useRef<HTMLButtonElement>(null);
  return (
    <ConfirmationCard
      title="Cannot Delete"
      description={customMessage}
      icon={TriangleAlert}
      dismissOnOverlay
      focusRef={understood}
      onCancel={onCancel}
      actions={
        <Button ref={understood} onClick={onCancel}>
          OK, Got It
        </Button>
      }
    />
  );
}
