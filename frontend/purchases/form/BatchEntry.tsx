import { localDay } from "../../../shared/day/businessDay";
import { type CatalogueItem, expiryText, isExpired } from "../../catalogue";
import { Button, DateField, OTHER_CODES, TextField } from "../../kit";
import { hasImei, type TypedBatch } from "./receivedUnits";

interface Props {
  item: CatalogueItem;
  /** The shop's batches have numbers. */
  isNumbered: boolean;
  /** What is typed for a new batch; nothing while none is asked for. */
  typed: TypedBatch | undefined;
  onType(typed: TypedBatch): void;
  onOpen(): void;
  /** The goods come into the batch that has expired. */
  onKeep(): void;
}

/** Says into which batch the goods go, and takes a new one for them: it is made when the purchase is saved. */
export function BatchEntry({ item, isNumbered, typed, onType, onOpen, onKeep }: Props) {
  const batch = isNumbered && item.expiry ? "this batch" : "stock";
  const into = [item.batch ? `batch ${item.batch}` : batch, expiryText(item.expiry)].filter(Boolean).join(" · ");
  if (!typed) {
    return (
      <span className="flex items-center gap-1.5 text-muted">
        {`Into ${into}`}
        <Button size="sm" variant="quiet" onClick={onOpen}>
          {isNumbered ? "+ New batch" : "+ New expiry"}
        </Button>
      </span>
    );
  }
  const { isNeeded, batchNo, expiry } = typed;
  return (
    <div className="flex flex-wrap items-center gap-1.5">
      {isNeeded && <span className="text-warn">This batch has expired.</span>}
      {isNumbered ? "New batch" : "New expiry"}
      {isNumbered && (
        <TextField
          name="batch"
          hideLabel
          label="Batch no"
          placeholder="Batch no"
          // Some write the number of a phone there, and scan it.
          {...(hasImei(item) && OTHER_CODES)}
          className="control-sm"
          value={batchNo}
          onChange={(text) => onType({ ...typed, batchNo: text })}
        />
      )}
      <DateField
        name={isNumbered ? "expiry" : "batch"}
        hideLabel
        label="Expiry date"
        isExpiry
        className="control-sm day-field"
        value={expiry}
        onChange={(date) => onType({ ...typed, expiry: date })}
      />
      {isExpired(expiry, localDay(new Date())) && <span className="text-warn">This day is past.</span>}
      {isNeeded ? (
        <Button size="sm" title="The goods of a late bill may have come into it" onClick={onKeep}>
          Keep it
        </Button>
      ) : (
        !(batchNo || expiry) && <span className="text-muted">{`or into ${into}`}</span>
      )}
    </div>
  );
}
