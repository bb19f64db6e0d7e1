import type { CountField } from "../../../../shared/events/stockAuditEntries";
import { roundQty } from "../../../../shared/money/quantities";
import { NumberInput } from "../../../kit";

interface Props {
  label: string;
  /** Where Enter finds the next box of the column. */
  name: CountField;
  /** Null while it isn't counted. */
  value: number | null;
  onCount(value: number | null): void;
  onFocus(): void;
  unread: string | undefined;
  onUnread(text: string | undefined): void;
}

/** Takes the count of one item. Empty is not counted, which is something else than none. */
export function CountBox({ label, value, onCount, onFocus, ...input }: Props) {
  return (
    <NumberInput
      {...input}
      aria-label={label}
      min={0}
      step="any"
      placeholder="—"
      className="count-box"
      value={value}
      limit={(typed) => Math.max(0, roundQty(typed))}
      onValueChange={onCount}
      onEmpty={() => onCount(null)}
      onFocus={(event) => {
        event.currentTarget.select();
        onFocus();
      }}
    />
  );
}
