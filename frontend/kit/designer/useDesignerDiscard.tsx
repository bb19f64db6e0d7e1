import { type ReactNode, useState } from "react";
import { UnsavedChangesDialog } from "../popups/UnsavedChangesDialog";

interface DesignerDiscard {
  /** For every step that puts another design in the place of this one: it waits until the changes may be lost. */
  confirmChange(action: () => void): void;
  discardDialog: ReactNode;
}

/** Asks before a designer throws unsaved changes away. */
export function useDesignerDiscard(isDirty: boolean): DesignerDiscard {
  const [waiting, setWaiting] = useState<{ action(): void }>();
  return {
    confirmChange: (action) => (isDirty ? setWaiting({ action }) : action()),
    discardDialog: (
      <UnsavedChangesDialog
        open={waiting !== undefined}
        onCancel={() => setWaiting(undefined)}
        onDiscard={() => {
          setWaiting(undefined);
          waiting?.action();
        }}
      />
    ),
  };
}
