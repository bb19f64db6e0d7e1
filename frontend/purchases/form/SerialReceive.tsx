/*
 * Shows either a quiet button or a text area for numbers, chosen by whether `typed` is undefined.
 * It keeps no state of its own: the parent has to answer `onOpen` with a text and `onType` with
 * the new one, or nothing changes on screen. An empty text counts as open, so clearing the area
 * does not close it.
 */
import { parseSerials } from "../../catalogue";
import { howMany } from "../../core/text/format";
import { Button } from "../../kit";

interface Props {
  /** The typed numbers; nothing while none are asked for. */
  typed: string | undefined;
  onType(typed: string): void;
  onOpen(): void;
  onAdd(): void;
  onCancel(): void;
}

/** Receives units that each have a number of their own. */
export function SerialReceive({ typed, onType, onOpen, onAdd, onCancel }: Props) {
  if (typed === undefined) {
    return (
      <Button size="sm" variant="quiet" onClick={onOpen}>
        + Receive by IMEI / serial
      </Button>
    );
  }
  // The count is taken anew from the text at each render, so the label and the disabled state
  // cannot disagree; with no number read, Add stays off.
  const count = parseSerials(typed).length;
  return (
    <div className="grid w-full gap-1.5">
      <textarea
        name="serials"
        rows={3}
        aria-label="IMEI / serial numbers"
        placeholder="Scan or paste one IMEI per line"
        className="control font-mono"
        value={typed}
        onChange={(event) => onType(event.currentTarget.value)}
      />
      <div className="flex gap-1.5">
        <Button size="sm" variant="main" disabled={count === 0} onClick={onAdd}>
          {`Add ${howMany(count, "unit")}`}
        </Button>
        <Button size="sm" onClick={onCancel}>
          Cancel
        </Button>
      </div>
    </div>
  );
}
