import { type KeyboardEvent, useLayoutEffect, useRef } from "react";
import { rupees } from "../../core/text/rupees";
import { EntryRow } from "./EntryRow";
import { entryCost } from "./purchaseEntry";
import type { PurchaseGoods } from "./purchaseGoods";
import type { AddTyped } from "./useAddTyped";
import type { Place, usePurchaseEntry } from "./usePurchaseEntry";
import { isAsking } from "./withScan";

interface Props {
  form: ReturnType<typeof usePurchaseEntry>;
  goods: PurchaseGoods;
  addTyped: AddTyped;
}

/**
 * The items of the purchase. Enter leads from an item over its quantity and price to the next one, the arrows go along a
 * column.
 */
export function EntryTable({ form: { entry, rows, next, scans, place, edits }, goods, addTyped }: Props) {
  const table = useRef<HTMLTableElement>(null);

  useLayoutEffect(() => {
    if (place) focusPlace(table.current, place);
  }, [place]);

  const pressKey = (event: KeyboardEvent) => {
    const field = event.target instanceof HTMLInputElement ? event.target : undefined;
    const name = field?.name;
    const step = { Enter: 1, ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (event.defaultPrevented || !step || (name !== "qty" && name !== "cost")) return;
    event.preventDefault();
    const row = rows.findIndex(({ key }) => key === field?.closest<HTMLElement>("[data-line]")?.dataset.line);
    const isEnter = event.key === "Enter";
    const target = isEnter && name === "qty" ? rows[row] : rows[row + step];
    if (!target) return;
    if (isEnter && name === "qty") edits.goTo({ key: target.key, field: "cost" });
    else edits.goTo({ key: target.key, field: isEnter || target === next ? "item" : name });
  };

  return (
    <>
      <table ref={table} aria-label="Items" className="purchase-table" onKeyDown={pressKey}>
        <colgroup>
          <col />
          <col className="w-24" />
          <col className="w-32" />
          <col className="w-36" />
          <col className="w-11" />
        </colgroup>
        <thead>
          <tr>
            <th scope="col">Item Name</th>
            <th scope="col" className="text-right">
              Qty
            </th>
            <th scope="col" className="text-right">
              Price (Rs.)
            </th>
            <th scope="col" className="text-right">
              Subtotal
            </th>
            <th scope="col">
              <span className="sr-only">Remove</span>
            </th>
          </tr>
        </thead>
        <tbody>
          {rows.map((line, index) => (
            <EntryRow
              key={line.key}
              line={line}
              place={index}
              isLast={index === rows.length - 1}
              isWaiting={line === next}
              isOnly={entry.items.length === 1}
              isReceived={entry.status === "Received"}
              asks={isAsking(line, scans) ? "number" : line.key === scans.hasNumber ? "another" : undefined}
              goods={goods}
              addTyped={addTyped}
              edits={edits}
            />
          ))}
        </tbody>
        <tfoot>
          <tr>
            <th scope="row" colSpan={3}>
              Total
            </th>
            <td className="purchase-subtotal">{rupees(entryCost(entry))}</td>
            <td />
          </tr>
        </tfoot>
      </table>
      <p className="text-sm text-muted">
        {entry.paymentMode === "Credit"
          ? "A discount on the whole bill? Enter it in the supplier's ledger with the type Adjustment: a Payment is taken out of the drawer."
          : "A discount on the whole bill? Lower a price until the total is what you paid."}
      </p>
    </>
  );
}

function focusPlace(table: HTMLElement | null, { key, field }: Place): void {
  const input = table?.querySelector<HTMLInputElement | HTMLTextAreaElement>(`[data-line="${key}"] [name="${field}"]`);
  input?.focus({ preventScroll: true });
  // What is typed by mistake must not take the place of ten numbers.
  if (field === "serials") input?.setSelectionRange(input.value.length, input.value.length);
  else input?.select();
  input?.closest("tr")?.scrollIntoView({ block: "nearest" });
}
