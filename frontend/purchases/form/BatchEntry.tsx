import { useRef } from "react";
import { type CatalogueItem, expiryText } from "../../catalogue";
import { Button, DateField, OTHER_CODES, TextField } from "../../kit";
import type { TypedBatch } from "./receivedUnits";
import { useIsBatchNumbered } from "./useAddTyped";

interface Props {
  item: CatalogueItem;
  /** What is typed for a new batch; nothing while none is asked for. */
  typed: TypedBatch | undefined;
  onType(typed: TypedBatch | undefined): void;
  onAdd(): void;
  onCancel(): void;
}

/** Says into which batch the goods go, and takes a new one for them. */
export function BatchEntry({ item, typed, onType, onAdd, onCancel }: Props) {
  const isNumbered = useIsBatchNumbered();
  const date = useRef<HTMLInputElement>(null);

  if (!typed) {
    const batch = isNumbered ? "this batch" : "stock";
    return (
      <span className="flex items-center gap-1.5 text-muted">
        {`Into ${item.batch ? `batch ${item.batch}` : batch} · ${expiryText(item.expiry)}`}
        <Button size="sm" variant="quiet" onClick={() => onType({ batchNo: "", expiry: "" })}>
          {isNumbered ? "+ New batch" : "+ New expiry"}
        </Button>
      </span>
    );
  }
  const { isNeeded = false } = typed;
  return (
    <form
      noValidate
      className="flex flex-wrap items-end gap-1.5"
      onSubmit={(event) => {
        event.preventDefault();
        onAdd();
      }}
    >
      {isNeeded && <span className="self-center whitespace-nowrap text-warn">This batch has expired.</span>}
      {isNumbered && (
        <TextField
          name="batch"
          hideLabel
          label="Batch no"
          placeholder="Batch no"
          // Nobody has asked for the fields that are open by themselves.
          autoFocus={!isNeeded}
          {...OTHER_CODES}
          className="control-sm"
          value={typed.batchNo}
          onChange={(batchNo) => onType({ ...typed, batchNo })}
          onKeyDown={(event) => {
            if (event.key !== "Enter" || typed.expiry) return;
            event.preventDefault();
            date.current?.focus();
          }}
        />
      )}
      <DateField
        ref={date}
        name={isNumbered ? undefined : "batch"}
        hideLabel
        label="Expiry date"
        isExpiry
        autoFocus={!isNumbered && !isNeeded}
        className="control-sm day-field"
        value={typed.expiry}
        onChange={(expiry) => onType({ ...typed, expiry })}
      />
      <Button type="submit" size="sm" variant="main">
        {isNumbered ? "Add batch" : "Add"}
      </Button>
      <Button
        size="sm"
        title={isNeeded ? "The goods of a late bill may have come into it" : undefined}
        onClick={onCancel}
      >
        {isNeeded ? "Keep it" : "Cancel"}
      </Button>
    </form>
  );
}
