/*
 * Lists the lines of a purchase with their total and moves the cursor between the fields by
 * keyboard. Key presses bubble up from the rows to one handler on the table, which works out the
 * target and hands it to `edits.goTo`. The target comes back as `place`, and an effect then puts
 * the cursor there, after the row has been rendered with any field the edit has added. Lines,
 * scans and cursor place all belong to the `form` passed in; the table keeps none of them itself.
 */
import { type KeyboardEvent, useLayoutEffect, useRef } from "react";
import { showToast } from "../../core/showToast";
import { rupees } from "../../core/text/rupees";
import { EntryRow } from "./EntryRow";
import { type EntryLine, entryCost } from "./purchaseEntry";
import type { PurchaseGoods } from "./purchaseGoods";
import type { Place, usePurchaseEntry } from "./usePurchaseEntry";
import { isAsking } from "./withScan";

interface Props {
  form: ReturnType<typeof usePurchaseEntry>;
  goods: PurchaseGoods;
}

/**
 * Fields in which F12 asks about the batch first. `batch` is left out, so a second F12 from there
 * is not held up.
 */
const FIGURES: readonly string[] = ["cartons", "qty", "cost"];
/**
 * A field that isn't listed, such as `expiry`, has no next one and ends the row.
 */
const NEXT_FIELDS: Partial<Record<string, Place["field"]>> = {
  cartons: "cost",
  qty: "cost",
  cost: "batch",
  batch: "expiry",
};

/** Where Enter and Tab lead from a field of a row; nothing for the next item. */
function nextField({ name, value }: HTMLInputElement, row: Element): Place["field"] | undefined {
  // With no entry in the table this is undefined. The selector below then looks for a field named
  // "undefined", finds none, and the row is over.
  const next = NEXT_FIELDS[name];
  // Left empty, it is the old batch.
  const isOver = name === "batch" && !value.trim();
  // The next field counts only if this row shows it. From the price, a row with batch fields leads
  // to `batch`, while one without them goes on to the next row.
  return !isOver && row.querySelector(`[name="${next}"]`) ? next : undefined;
}

/** Where a row goes on. Who has set an earlier one right and types the next name must not write it over this one's. */
function firstField({ productId, serials }: EntryLine, isReceived: boolean): Place["field"] {
  if (productId === null) return "item";
  // An empty text means that unit numbers are still awaited. `undefined` means the line has none
  // to enter, and numbers already there lead on to the quantity.
  return isReceived && serials === "" ? "serials" : "qty";
}

/**
 * The items of the purchase. Enter and Tab lead from an item over its quantity, its price and its new batch to the next one,
 * the arrows go along a column.
 */
export function EntryTable({ form: { entry, opened, rows, next, scans, place, edits }, goods }: Props) {
  const table = useRef<HTMLTableElement>(null);

  // A layout effect runs once the new fields are in the page and before it is painted. It depends
  // on `place` alone, so typing, which renders the table again, doesn't pull the cursor back.
  useLayoutEffect(() => {
    if (place) focusPlace(table.current, place);
  }, [place]);

  const pressKey = (event: KeyboardEvent) => {
    const { target: field, key: pressed, defaultPrevented } = event;
    const row = field instanceof HTMLInputElement && field.closest<HTMLElement>("[data-line]");
    // Leaves alone a key that a field has already dealt with, and fields outside this list, such
    // as the item's.
    if (defaultPrevented || !row || ![...FIGURES, "batch", "expiry"].includes(field.name)) return;
    // The index of the row, which hides the outer `place` of the cursor within this handler.
    const place = rows.findIndex(({ key }) => key === row.dataset.line);
    const following = rows[place + 1];
    // Stops the browser's own action only when there is somewhere to go. After the last row, Tab
    // therefore moves on as usual.
    const go = (line: EntryLine | undefined, to: Place["field"] | undefined) => {
      if (!line || !to) return;
      event.preventDefault();
      edits.goTo({ key: line.key, field: to });
    };

    const column = field.name === "qty" || field.name === "cost" ? field.name : undefined;
    if (pressed === "Enter" || (pressed === "Tab" && !event.shiftKey)) {
      // Enter in the quantity goes to the price; Enter in the price of a row without batch fields
      // goes to the following row, at the field `firstField` names.
      const to = nextField(field, row);
      if (to) go(rows[place], to);
      else if (following) go(following, firstField(following, entry.status === "Received"));
    } else if (pressed === "Tab" && row.querySelector('[name="batch"]')) {
      // Whoever goes back to mend a price must not write it over the item.
      const back = { batch: "cost", qty: row.querySelector('[name="cartons"]') ? "cartons" : "item" } as const;
      // Price and expiry are not in `back`, so `go` gets undefined and the browser's own Shift+Tab
      // applies.
      go(rows[place], back[field.name as keyof typeof back]);
    } else if (pressed === "F12" && FIGURES.includes(field.name)) {
      // It ends the last row, too.
      const batch = row.querySelector<HTMLInputElement>('[name="batch"]');
      // Nothing to ask if the row has no batch field, if one is typed already, or if the batch
      // still has to be chosen. The key then passes through untouched.
      if (!batch || batch.value || rows[place]?.batch?.isNeeded) return;
      go(rows[place], "batch");
      showToast.question("Is it a new batch? Enter it here, or press F12 again: the goods go into the old one.");
    } else {
      // Any other key gives undefined and is left to the field. Up from the first row looks for
      // index -1 and finds no line, so nothing moves.
      const step = { ArrowDown: 1, ArrowUp: -1 }[pressed];
      const line = step && rows[place + step];
      // The waiting row has no quantity or price, so the arrows enter it at its item.
      if (column && line) go(line, line === next ? "item" : column);
    }
  };

  // The waiting row is recognised by being the same object as `next`. `isOnly` counts
  // `entry.items` rather than `rows`, so a waiting row doesn't make the single item removable.
  return (
    <>
      <table ref={table} aria-label="Items" className="purchase-table" onKeyDown={pressKey}>
        <colgroup>
          <col />
          <col className="w-28" />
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
              isInStock={opened.items.some((stored) => stored.isStored && stored.productId === line.productId)}
              asks={isAsking(line, scans) ? "number" : line.key === scans.hasNumber ? "another" : undefined}
              goods={goods}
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
        {"Free packs? Type 20+2 as the quantity: 22 come in for the price of 20. "}
        {entry.paymentMode === "Credit"
          ? "A discount on the whole bill? Enter it in the supplier's ledger with the type Adjustment: a Payment is taken out of the drawer."
          : "A discount on the whole bill? Lower a price until the total is what you paid."}
      </p>
    </>
  );
}

function focusPlace(table: HTMLElement | null, { key, field }: Place): void {
  // Without a table, or without such a field in the row, nothing happens.
  const input = table?.querySelector<HTMLInputElement | HTMLTextAreaElement>(`[data-line="${key}"] [name="${field}"]`);
  // The browser's own scrolling is held back, because the last step brings the whole row into
  // view, and moves nothing if it is visible already.
  input?.focus({ preventScroll: true });
  // What is typed by mistake must not take the place of ten numbers.
  if (field === "serials") input?.setSelectionRange(input.value.length, input.value.length);
  else input?.select();
  input?.closest("tr")?.scrollIntoView({ block: "nearest" });
}
