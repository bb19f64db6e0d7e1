/*
 * Lets the user pick one of several Google Drive copies. CopyChoice keeps no state: it draws a row
 * for each copy, marks the one whose id is chosen and reports a press to its caller. CopyQuestion
 * puts it in a card, remembers the choice itself and passes the id on only when Compare backup is
 * pressed.
 */
import { CloudDownload } from "lucide-react";
import { useState } from "react";
import type { DriveCopy } from "../../../shared/bridge/backupMethods";
import { formatDate } from "../../core/text/format";
import { Button, ConfirmationCard } from "../../kit";
import { RadioRow } from "../RadioRow";
import { dateLabel } from "../rules/backupTexts";

interface Props {
  copies: readonly DriveCopy[];
  /** The id of one of them. */
  chosen: string;
  onChoose(id: string): void;
}

/** The latest copy of each PC in a Google Drive that several use: which one was hers, only its owner knows. */
export function CopyChoice({ copies, chosen, onChoose }: Props) {
  // Details that are empty are filtered out before joining, so a copy without a PC name and last
  // bill shows just its date, with no stray dots.
  return (
    <fieldset className="grid max-h-60 gap-1.5 overflow-y-auto p-0.5">
      <legend className="mb-2 text-muted">
        Several PCs keep copies in this Google Drive, and this PC has none there. Which one do you want back?
      </legend>
      {copies.map(({ id, madeAt, shopName, pcName, lastBill }) => (
        <RadioRow key={id} name="drive-copy" isChosen={id === chosen} onChoose={() => onChoose(id)}>
          <span className="block font-semibold wrap-anywhere">{shopName || "A shop whose name is not noted"}</span>
          <span className="block text-sm text-muted wrap-anywhere">
            {[dateLabel(madeAt), pcName && `PC ${pcName}`, lastBill && `last bill ${formatDate(lastBill)}`]
              .filter(Boolean)
              .join(" · ")}
          </span>
        </RadioRow>
      ))}
    </fieldset>
  );
}

interface QuestionProps extends Pick<Props, "copies"> {
  onOpen(id: string): void;
  onCancel(): void;
}

/** The same over the page Backup. */
export function CopyQuestion({ copies, onOpen, onCancel }: QuestionProps) {
  // The first copy is chosen from the start, so the button has an id to pass on without a press.
  // This is read at mount only: a later list would not move the choice.
  const [chosen, choose] = useState(copies[0]?.id ?? "");
  return (
    <ConfirmationCard
      title="Restore from Google Drive"
      icon={CloudDownload}
      tone="info"
      onCancel={onCancel}
      actions={
        <>
          <Button onClick={onCancel}>Cancel</Button>
          <Button variant="main" onClick={() => onOpen(chosen)}>
            Compare backup
          </Button>
        </>
      }
    >
      <CopyChoice copies={copies} chosen={chosen} onChoose={choose} />
    </ConfirmationCard>
  );
}
