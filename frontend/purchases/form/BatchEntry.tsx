import { useRef, useState } from "react";
import type { Variant } from "../../../shared/records/product";
import type { PurchaseLine } from "../../../shared/records/purchase";
import { type CatalogueItem, expiryText, newBarcode, useProducts } from "../../catalogue";
import { useBusinessType } from "../../core/settings";
import { showToast } from "../../core/showToast";
import { Button, DateField, TextField, useAction } from "../../frame/kit";
import { batchName, newBatch, type TypedBatch } from "./receivedUnits";
import { OTHER_CODES } from "./useScannedGoods";

interface Props {
  item: CatalogueItem;
  line: PurchaseLine;
  /** The line's place in the purchase. */
  place: number;
  onAdded(batch: Variant): void;
  onCancel(): void;
}

const NOTHING_TYPED: TypedBatch = { batchNo: "", expiry: "" };

/** Says into which batch the goods go, and makes a new one for them. */
export function BatchEntry({ item, line, place, onAdded, onCancel }: Props) {
  const isNumbered = useBusinessType().variantAttributes.some(({ key }) => key === "batch_no");
  const { variantList, addVariant } = useProducts();
  const { busy, run } = useAction("Batch could not be added.", showToast.error);
  const [typed, setTyped] = useState<TypedBatch>();
  const date = useRef<HTMLInputElement>(null);

  if (!typed) {
    const batch = isNumbered ? "this batch" : "stock";
    return (
      <span className="flex items-center gap-1.5 text-muted">
        {`Into ${item.batch ? `batch ${item.batch}` : batch} · ${expiryText(item.expiry)}`}
        <Button size="sm" variant="quiet" onClick={() => setTyped(NOTHING_TYPED)}>
          {isNumbered ? "+ New batch" : "+ New expiry"}
        </Button>
      </span>
    );
  }

  const add = () =>
    run(async () => {
      const source = variantList.find(({ id }) => id === line.productId);
      if (!source) return;
      const batch = newBatch(source, variantList, typed, { isNumbered, cost: line.cost, code: newBarcode(place) });
      onAdded(await addVariant(source.productId, batch));
      showToast.success(`${batchName(typed, isNumbered)} added`);
      setTyped(undefined);
    });
  return (
    <form
      noValidate
      className="flex items-end gap-1.5"
      onSubmit={(event) => {
        event.preventDefault();
        void add();
      }}
    >
      {isNumbered && (
        <TextField
          hideLabel
          label="Batch no"
          placeholder="Batch no"
          autoFocus
          {...OTHER_CODES}
          className="control-sm"
          value={typed.batchNo}
          onChange={(batchNo) => setTyped({ ...typed, batchNo })}
          onKeyDown={(event) => {
            if (event.key !== "Enter" || typed.expiry) return;
            event.preventDefault();
            date.current?.focus();
          }}
        />
      )}
      <DateField
        ref={date}
        hideLabel
        label="Expiry date"
        autoFocus={!isNumbered}
        className="control-sm day-field"
        value={typed.expiry}
        onChange={(expiry) => setTyped({ ...typed, expiry })}
      />
      <Button type="submit" size="sm" variant="main" busy={busy}>
        {isNumbered ? "Add batch" : "Add"}
      </Button>
      <Button
        size="sm"
        onClick={() => {
          setTyped(undefined);
          onCancel();
        }}
      >
        Cancel
      </Button>
    </form>
  );
}
