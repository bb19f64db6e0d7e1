/*
 * Shows the time of the picked backup and asks whether to open it for comparison; both answers go
 * straight to the caller, and the card keeps no state.
 */
import { TriangleAlert } from "lucide-react";
import { useRef } from "react";
import type { BackupHistoryRecord } from "../../../shared/backup/backupHistory";
import { Button, ConfirmationCard } from "../../kit";
import { backupTime } from "../screen/fileTexts";

interface Props {
  record: BackupHistoryRecord;
  onOpen(): void;
  onCancel(): void;
}

/** Asks before a backup of the history is opened. */
export function RestoreQuestion({ record, onOpen, onCancel }: Props) {
  // The main button is given to the card for the focus, since opening only leads to the
  // comparison. That later card hands over its Cancel button instead.
  const open = useRef<HTMLButtonElement>(null);
  return (
    <ConfirmationCard
      title="Restore Backup"
      description="Open this backup to compare shop details and choose which accounts to keep. Nothing changes until you confirm the comparison."
      icon={TriangleAlert}
      focusRef={open}
      onCancel={onCancel}
      actions={
        <>
          <Button onClick={onCancel}>Cancel</Button>
          <Button ref={open} variant="main" onClick={onOpen}>
            Compare backup
          </Button>
        </>
      }
    >
      <p className="font-mono">{backupTime(record.datetime)}</p>
    </ConfirmationCard>
  );
}
