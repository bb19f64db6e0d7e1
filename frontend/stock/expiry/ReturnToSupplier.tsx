import { X } from "lucide-react";
import { useState } from "react";
import { type CatalogueItem, useProducts } from "../../catalogue";
import { useSuppliers } from "../../core/providers/suppliers";
import { showToast } from "../../core/showToast";
import { rupees } from "../../core/text/rupees";
import { Button, IconButton, IconSelect, useAction, useFeatureGuard } from "../../kit";
import type { StockAdjustments } from "../rules/useStockAdjustment";
import { costValue } from "./expiryRows";
import { returnBatch } from "./returnBatch";

interface Props {
  batch: CatalogueItem;
  stock: StockAdjustments;
}

/** Sends the batch of a line back to where it came from. */
export function ReturnToSupplier({ batch, stock }: Props) {
  /** Undefined until it is opened for the first time. */
  const [isOpen, setOpen] = useState<boolean>();
  if (isOpen) return <ReturnForm batch={batch} stock={stock} onClose={() => setOpen(false)} />;
  return (
    <Button variant="link" autoFocus={isOpen === false} onClick={() => setOpen(true)}>
      Return
    </Button>
  );
}

function ReturnForm({ batch, stock, onClose }: Props & { onClose(): void }) {
  const { productList } = useProducts();
  const suppliers = useSuppliers();
  const may = useFeatureGuard("Inventory");
  const { busy, run } = useAction("The return could not be saved.", showToast.error);
  const [supplierId, chooseSupplier] = useState(() =>
    String(productList.find(({ id }) => id === batch.headerId)?.supplierId ?? ""),
  );
  const value = rupees(costValue([batch]));

  const save = () => {
    if (!may("edit")) return;
    const supplier = suppliers.find(({ id }) => id === supplierId);
    if (!supplier) return showToast.error("Choose the supplier");
    void run(async () => {
      await returnBatch(stock, batch, supplier);
      showToast.success(`${batch.stock} returned to ${supplier.name} · ${value} claimed`);
      onClose();
    });
  };
  return (
    <div className="flex items-center gap-1">
      <IconSelect
        autoFocus
        aria-label={`Supplier of ${batch.name}`}
        className="control-sm"
        value={supplierId}
        onChange={(event) => chooseSupplier(event.currentTarget.value)}
      >
        <option value="">Supplier…</option>
        {suppliers.map(({ id, name }) => (
          <option key={id} value={id}>
            {name}
          </option>
        ))}
      </IconSelect>
      <Button size="sm" busy={busy} onClick={save}>
        {busy ? "Saving…" : `Return ${value}`}
      </Button>
      <IconButton icon={X} label="Don't return" disabled={busy} onClick={onClose} />
    </div>
  );
}
