import { PackageSearch } from "lucide-react";
import { Button, ConfirmationCard } from "../../kit";

interface Props {
  /** What to know before anything is sent. */
  notes: readonly string[];
  onImport(): void;
  onCancel(): void;
}

/** Asks whether a file is imported as it is. */
export function ShopImportQuestion({ notes, onImport, onCancel }: Props) {
  return (
    <ConfirmationCard
      icon={PackageSearch}
      title="Import this file as it is?"
      onCancel={onCancel}
      actions={
        <>
          <Button onClick={onCancel}>Cancel</Button>
          <Button variant="main" onClick={onImport}>
            Import
          </Button>
        </>
      }
    >
      <ul className="grid gap-2">
        {notes.map((note) => (
          <li key={note}>{note}</li>
        ))}
      </ul>
    </ConfirmationCard>
  );
}
