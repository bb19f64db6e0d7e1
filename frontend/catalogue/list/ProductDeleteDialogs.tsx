import type { CatalogueItem } from "../../../shared/catalogue/catalogueItem";
import { itemTitle } from "../../../shared/catalogue/itemTitle";
import { roundQty } from "../../../shared/money/quantities";
import { howMany } from "../../core/text/format";
import { ConfirmDeleteDialog } from "../../kit";

interface Props {
  /** What is to be deleted, as it is now; nothing while no one asks. */
  items: readonly CatalogueItem[];
  /** The shop server keeps what is still in stock. */
  isShared: boolean;
  /** Fails with the sentence that says why. */
  onDelete(): Promise<void>;
  onClose(): void;
}

/** Asks before the variants of a line are deleted, or says why the shop server keeps one. */
export function ProductDeleteDialogs({ items, isShared, onDelete, onClose }: Props) {
  const [first] = items;
  if (!first) return null;
  const stock = roundQty(items.reduce((total, item) => total + Math.max(0, item.stock), 0));
  // Batches stand in the list one below the other, and have one name.
  const name = items.length > 1 ? first.name : itemTitle(first);
  const product = `"${name}"`;

  if (isShared && stock > 0) {
    const units = howMany(stock, "unit");
    return (
      <ConfirmDeleteDialog
        open
        variant="warning"
        customMessage={`${product} has ${units} remaining. Sell or adjust stock to zero before deleting.`}
        onCancel={onClose}
      />
    );
  }
  const variants = items.length > 1 ? `(${items.length} variants) ` : "";
  const writeOff =
    `${product} ${variants}still has ${stock} in stock. Deleting it removes it from sale and writes that stock off ` +
    "(recorded in Stock Movement). Past sales and reports keep it.";
  return (
    <ConfirmDeleteDialog
      open
      itemType="Product"
      itemName={name}
      customMessage={stock > 0 ? writeOff : undefined}
      onConfirm={onDelete}
      onCancel={onClose}
    />
  );
}
