/*
 * Chooses between two dialogs for a tab that is being closed: one for an unfinished sale, which
 * can only be discarded or kept, and one for changed forms, which may also be saved.
 */
import { TriangleAlert } from "lucide-react";
import { DangerQuestion, UnsavedChangesDialog } from "../../kit";
import { hasUnfinishedSale } from "./unfinishedSale";
import type { UnsavedForms, WorkTab } from "./WorkTabSurface";

interface Props {
  tab: WorkTab;
  forms?: UnsavedForms;
  onClose(): void;
  onCancel(): void;
}

/** Asks what becomes of the unfinished work in a tab that is about to be closed. */
export function CloseQuestion({ tab, forms, onClose, onCancel }: Props) {
  // The sale goes first: a tab that has changed forms as well gets the question about the sale.
  if (!hasUnfinishedSale(tab)) {
    const save = async () => {
      // A save that doesn't succeed leaves the tab and the question open.
      if (await forms?.saveAll()) onClose();
    };
    return (
      <UnsavedChangesDialog open onSave={forms?.hasSave ? save : undefined} onDiscard={onClose} onCancel={onCancel} />
    );
  }
  return (
    <DangerQuestion
      title="Close unfinished sale?"
      description="Close this POS tab and discard its unfinished sale?"
      icon={TriangleAlert}
      action="Discard sale"
      onConfirm={onClose}
      onCancel={onCancel}
    />
  );
}
