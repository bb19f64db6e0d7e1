import { PackageSearch } from "lucide-react";
import { howMany } from "../../core/text/format";
import { Button, ConfirmationCard } from "../../kit";

interface Props {
  count: number;
  onChoose(choice: "skip" | "update"): void;
  onCancel(): void;
}

/** Asks what becomes of products that the shop has already. */
export function ExistingProducts({ count, onChoose, onCancel }: Props) {
  return (
    <ConfirmationCard
      icon={PackageSearch}
      title={`${howMany(count, "product")} already exist`}
      description="This file contains products that are already saved (same barcode, or same name when there is no barcode). Replace them with the file's prices, cost and stock, or skip them so nothing is changed."
      onCancel={onCancel}
      actions={
        <>
          <Button onClick={onCancel}>Cancel</Button>
          <Button onClick={() => onChoose("skip")}>Skip existing</Button>
          <Button variant="main" onClick={() => onChoose("update")}>
            Replace existing
          </Button>
        </>
      }
    />
  );
}
