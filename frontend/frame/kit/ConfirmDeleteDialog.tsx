/*
 * Shows one of two cards about deleting a record: a question with Cancel and Delete, or a refusal
 * with a single button to acknowledge it. The caller owns the open state; closed means nothing is
 * rendered, so each opening mounts the card afresh. Both cards report dismissal through
 * `onCancel`, and only the question can call `onConfirm`.
 */
import { Trash2, TriangleAlert } from "lucide-react";
import { useRef } from "react";
import { ConfirmationCard } from "./ConfirmationCard";
import { POPUP_DANGER, POPUP_SECONDARY } from "./popupLooks";

interface Props {
  open: boolean;
  /** "warning" says why something cannot be deleted. */
  variant?: "delete" | "warning";
  /**
   * The name box appears only when this and `itemName` are both non-empty; one alone shows
   * nothing. The refusal ignores both.
   */
  itemType?: string;
  itemName?: string;
  /**
   * Replaces the default question text only when null or undefined, so an empty string is passed
   * on as it is. The refusal has no default text and depends on this to give the reason.
   */
  customMessage?: string;
  /** The caller closes the dialog. */
  onConfirm?(): void;
  onCancel(): void;
}

export function ConfirmDeleteDialog({ open, variant = "delete", ...question }: Props) {
  if (!open) return null;
  return variant === "delete" ? <DeleteQuestion {...question} /> : <DeleteRefusal {...question} />;
}

type Question = Omit<Props, "open" | "variant">;

function DeleteQuestion({ itemType, itemName, customMessage, onConfirm, onCancel }: Question) {
  // Handed over as `focusRef`, so the button singled out for focus is Cancel and not the one that
  // deletes.
  const cancel = useRef<HTMLButtonElement>(null);
  return (
    <ConfirmationCard
      title="Delete Confirmation"
      description={customMessage ?? "Are you sure you want to delete this item? This action cannot be undone."}
      icon={Trash2}
      tone="danger"
      dismissOnOverlay
      focusRef={cancel}
      onCancel={onCancel}
      actions={
        <>
          <button
            ref={cancel}
            type="button"
            aria-label="Cancel deletion"
            onClick={onCancel}
            className={POPUP_SECONDARY}
          >
            Cancel
          </button>
          <button type="button" aria-label="Confirm deletion" onClick={onConfirm} className={POPUP_DANGER}>
            Delete
          </button>
        </>
      }
    >
      {itemType && itemName && (
        <div className="rounded-lg border border-line bg-soft px-3 py-2">
          <p className="text-sm text-muted">{itemType}</p>
          <p className="font-strong break-words">{itemName}</p>
        </div>
      )}
    </ConfirmationCard>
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
        <button ref={understood} type="button" onClick={onCancel} className={POPUP_SECONDARY}>
          OK, Got It
        </button>
      }
    />
  );
}
