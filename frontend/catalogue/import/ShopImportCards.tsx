import { PackageSearch, PackageX } from "lucide-react";
import { Button, ConfirmationCard } from "../../kit";

interface Props {
  /** What to know before anything is sent. */
  notes: readonly string[];
  /** What is wrong with the rows that were left out. */
  leftOut: readonly string[];
  onImport(): void;
  onClose(): void;
}

/** Asks whether a file is imported as it is, and says afterwards what of it has stayed out. */
export function ShopImportCards({ notes, leftOut, onImport, onClose }: Props) {
  if (notes.length > 0) {
    return (
      <ConfirmationCard
        icon={PackageSearch}
        title="Import this file as it is?"
        scrollBody
        onCancel={onClose}
        actions={
          <>
            <Button onClick={onClose}>Cancel</Button>
            <Button variant="main" onClick={onImport}>
              Import
            </Button>
          </>
        }
      >
        <Lines lines={notes} />
      </ConfirmationCard>
    );
  }
  if (leftOut.length === 0) return null;
  return (
    <ConfirmationCard
      icon={PackageX}
      title="Some products were left out"
      description="Each of them with all its sizes. Mend these rows and import the same file again: what is in the catalogue by now is skipped."
      scrollBody
      onCancel={onClose}
      actions={
        <Button variant="main" onClick={onClose}>
          Close
        </Button>
      }
    >
      <Lines lines={leftOut} />
    </ConfirmationCard>
  );
}

const Lines = ({ lines }: { lines: readonly string[] }) => (
  <ul className="grid gap-2 wrap-anywhere">
    {lines.map((line) => (
      <li key={line}>{line}</li>
    ))}
  </ul>
);
