import { PackageSearch } from "lucide-react";
import { useState } from "react";
import type { ReplacedProducts } from "../../../shared/catalogue/import/replacedProducts";
import { howMany } from "../../core/text/format";
import { Button, Checkbox, ConfirmationCard } from "../../kit";
import type { ExistingChoice } from "./importChecked";
import { replacingNotes } from "./replacingNotes";

interface Props {
  replaced: ReplacedProducts;
  onChoose(choice: ExistingChoice): void;
  onCancel(): void;
}

/** Asks what becomes of products that the shop has already. */
export function ExistingProducts({ replaced, onChoose, onCancel }: Props) {
  const { count, otherStock } = replaced;
  const [takesStock, takeStock] = useState(false);
  const notes = replacingNotes(replaced);
  return (
    <ConfirmationCard
      icon={PackageSearch}
      title={`${howMany(count, "product")} already exist`}
      description="This file contains products that are already saved (same barcode, or same name when there is no barcode). Replace them with the file's prices and cost, or skip them so nothing is changed."
      onCancel={onCancel}
      actions={
        <>
          <Button onClick={onCancel}>Cancel</Button>
          <Button onClick={() => onChoose({ existing: "skip" })}>Skip existing</Button>
          <Button variant="main" onClick={() => onChoose({ existing: "update", takesStock })}>
            Replace existing
          </Button>
        </>
      }
    >
      {(notes.length > 0 || otherStock > 0) && (
        <div className="grid gap-2">
          {notes.map((note) => (
            <p key={note}>{note}</p>
          ))}
          {otherStock > 0 && (
            <Checkbox label="Take the stock from the file" checked={takesStock} onChange={takeStock} />
          )}
        </div>
      )}
    </ConfirmationCard>
  );
}
