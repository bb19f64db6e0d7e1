/*
 * Shows two joined buttons, shop and godown, each with its own stock, and reports a click on
 * either as a boolean. It keeps no state: the pressed button follows the line it is given, so
 * nothing moves until the parent passes a changed one.
 */
import type { MouseEvent } from "react";
import { grouped } from "../../../shared/money/grouped";
import type { CartLine } from "../../../shared/records/sale";

interface Props {
  item: CartLine;
  stockElsewhere: number;
  disabled: boolean;
  onChange(fromGodown: boolean): void;
}

/** Where a line is delivered from, and what each place has. */
export function GodownLineToggle({ item, stockElsewhere, disabled, onChange }: Props) {
  // The line's own stock is that of the place it is delivered from now, and stockElsewhere is the
  // other's. With fromGodown true, stock 4 and stockElsewhere 9, the buttons read Shop 9 and
  // Godown 4.
  const { fromGodown, stock = 0 } = item;
  const deliver = (event: MouseEvent, wanted: boolean) => {
    // Where another batch takes the line's place, that one is the current line now.
    event.stopPropagation();
    onChange(wanted);
  };
  return (
    <span className="inline-flex flex-wrap items-center gap-x-1 align-middle whitespace-nowrap">
      From
      <span className="joined-buttons">
        <button
          type="button"
          tabIndex={-1}
          aria-pressed={!fromGodown}
          disabled={disabled || fromGodown === false}
          onClick={(event) => deliver(event, false)}
        >
          {`Shop ${grouped(fromGodown ? stockElsewhere : stock)}`}
        </button>
        <button
          type="button"
          tabIndex={-1}
          aria-pressed={fromGodown === true}
          disabled={disabled}
          onClick={(event) => deliver(event, true)}
        >
          {`Godown ${grouped(fromGodown ? stock : stockElsewhere)}`}
        </button>
      </span>
    </span>
  );
}
