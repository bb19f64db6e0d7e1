import { grouped } from "../../../shared/money/grouped";
import type { CartLine } from "../../../shared/records/sale";

interface Props {
  item: CartLine;
  disabled: boolean;
  onChange(fromGodown: boolean): void;
}

/** Where a line is delivered from, and what each place has. */
export function GodownLineToggle({ item, disabled, onChange }: Props) {
  const { fromGodown, dukaanStock = 0, godownStock = 0 } = item;
  return (
    <span className="inline-flex items-center gap-1 align-middle">
      From
      <span className="joined-buttons">
        <button
          type="button"
          tabIndex={-1}
          aria-pressed={!fromGodown}
          disabled={disabled || fromGodown === false}
          onClick={() => onChange(false)}
        >
          {`Shop ${grouped(dukaanStock)}`}
        </button>
        <button
          type="button"
          tabIndex={-1}
          aria-pressed={fromGodown === true}
          disabled={disabled}
          onClick={() => onChange(true)}
        >
          {`Godown ${grouped(godownStock)}`}
        </button>
      </span>
    </span>
  );
}
