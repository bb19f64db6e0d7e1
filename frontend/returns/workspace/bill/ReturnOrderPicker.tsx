/*
 * Shows a search field and a page of bills from which one is picked for the return. useBillFinder
 * holds the search text, filters the bills and decides which one opens; this component feeds it
 * typing, scans and Enter, and draws what it reports. A click on a bill goes through
 * finder.select, which also hands on the line that fits the search, whereas a bill opened by its
 * exact number comes without a line. Keys are handled on the surrounding element, which keeps
 * Enter for the field and passes other keys on to move the focus among the bills.
 */
import { ReceiptText } from "lucide-react";
import { type KeyboardEvent, useEffect, useRef } from "react";
import type { CartLine } from "../../../../shared/records/sale";
import { NOTHING_GIVEN_BACK } from "../../../../shared/returns/returnsOfBills";
import { isFullyReturned } from "../../../../shared/sale/saleStatus";
import type { TimedSale } from "../../../core/providers/orders";
import { getPosShortcuts } from "../../../core/settings";
import { formatDateTime } from "../../../core/text/format";
import { formatMoney } from "../../../core/text/rupees";
import {
  Button,
  classes,
  DottedTexts,
  EmptyState,
  ErrorLine,
  PaginationBar,
  SCAN_FIELD,
  SearchField,
  Spinner,
} from "../../../kit";
import { oldInvoiceNumber } from "../../../printing";
import { itemsText } from "../../orders/orderTexts";
import { PosShortcutHint } from "../PosShortcutBadge";
import { focusControl, moveReturnFocus, RETURN_SCOPE, returnStop } from "../returnFocus";
import { useScannedGoods } from "../useScannedGoods";
import { useBillFinder } from "./useBillFinder";

interface Props {
  /** With the goods by which the bill was found, if any. */
  onSelect(bill: TimedSale, line?: CartLine): void;
  /**
   * Typing alone never asks the server. It takes Enter or a scan, with no bill of that number at
   * hand or in the store, the search finished and the list empty. On null no bill opens.
   */
  lookup?(invoiceId: string): Promise<TimedSale | null>;
  /** Missing where goods are only taken back with a bill. */
  onNoReceipt?(): void;
}

/** Finds the bill that goods come back from. */
export function ReturnOrderPicker({ onSelect, lookup, onNoReceipt }: Props) {
  const finder = useBillFinder({ onSelect, lookup });
  // An empty page does not yet mean that nothing fits: the empty state below also waits until
  // nothing is loading or being searched and no error is reported.
  const { bills, loading, error } = finder;
  const field = useRef<HTMLInputElement>(null);

  // Runs once, on arrival, so that a number can be typed at once.
  useEffect(() => focusControl(field.current), []);
  useScannedGoods((code) => {
    finder.setSearch(code);
    focusControl(field.current);
    // The code is passed along because setSearch takes effect only with the next render. With "12"
    // in the field and "890" scanned, a bare enter() would still look for "12".
    finder.enter(code);
  });

  const pressKey = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return;
    if (event.key === getPosShortcuts().returnSearch) {
      event.preventDefault();
      // Works from any control in the finder, not just from the bills.
      focusControl(field.current);
    } else if (event.target === field.current && event.key === "Enter") {
      event.preventDefault();
      // One Enter may only apply the typed text as the filter, and the next then opens the newest
      // bill that fits. A held key must not count as both.
      if (!event.repeat) finder.enter();
    } else if (event.target instanceof Element && event.target.matches("input, [data-return-stop]")) {
      // Only fields and controls marked as return stops take part, so the finder's other buttons
      // keep their usual keys.
      moveReturnFocus(event, "bill", event.target);
    }
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys belong to the field and the bills in it
    <div className="bill-finder" {...RETURN_SCOPE} onKeyDown={pressKey}>
      <div className="flex items-center gap-2">
        <h3 className="flex-1 font-strong">1. Find the original order</h3>
        {onNoReceipt && <Button onClick={onNoReceipt}>No bill? Return without receipt</Button>}
      </div>
      <p className="text-muted">
        {
          "Type the invoice number from the bill. No invoice number? Scan the item or type the customer's name or phone to see the bills it was sold on. "
        }
        {finder.isOfAnyAge
          ? "All dates are included."
          : "Recent sales are listed; where none of them fits, all older ones are searched."}
      </p>
      <SearchField
        ref={field}
        label="Search orders for return"
        placeholder="Invoice number, customer, phone or item barcode…"
        value={finder.search}
        onChange={finder.setSearch}
        {...SCAN_FIELD}
      />
      <div className="flex items-center gap-2">
        <p className="flex-1 text-sm text-muted">
          {"↑ ↓ Select order · Enter Open · Tab Next control "}
          <PosShortcutHint action="returnSearch" label="Search" />
        </p>
        {!finder.isOfAnyAge && (
          <Button
            size="sm"
            onClick={() => {
              // The button vanishes once all dates are included, and the focus would be lost with
              // it; the next line therefore puts it into the field.
              finder.includeOlder();
              focusControl(field.current);
            }}
          >
            Search older sales too
          </Button>
        )}
      </div>
      {loading && (
        <p role="status" className="flex items-center gap-2 text-muted">
          <Spinner />
          Loading older orders... (a large shop may take a few seconds)
        </p>
      )}
      <ErrorLine>{error ? `${error} Close Return and try again.` : ""}</ErrorLine>
      {!loading && !finder.isSearching && !error && bills.total === 0 && (
        <EmptyState
          icon={ReceiptText}
          title="No orders found. "
          note={
            lookup
              ? "Type the full receipt number and press Enter to find it on the shop server."
              : "Try the receipt number, another product or customer details."
          }
        />
      )}
      <div className="bill-list">
        {bills.pageItems.map((bill) => (
          <BillButton key={bill.id} bill={bill} onSelect={finder.select} />
        ))}
      </div>
      <PaginationBar pages={bills} itemLabel="orders" />
    </div>
  );
}

/**
 * How many item names a bill shows before the rest is summed up as a number.
 */
const SHOWN_LINES = 3;

function BillButton({ bill, onSelect }: { bill: TimedSale; onSelect(bill: TimedSale): void }) {
  const { id, items, total, time, businessDate, customerName, customerPhone, status } = bill;
  // A fully returned bill stays in the list but is disabled and marked as such, so a customer's
  // bill can be recognised even when nothing is left to take back.
  const isClosed = isFullyReturned(bill);
  const oldNumber = oldInvoiceNumber(bill);
  // The phone and the old number may be missing; their places are passed on empty, not filtered
  // out here.
  const about = [
    formatDateTime(time, businessDate),
    customerName || "Walk-in customer",
    customerPhone,
    oldNumber && `Old no. ${oldNumber}`,
  ];
  // A bill with 5 items shows 3 names and "+2 more". With 3 or fewer the result is 0 or negative,
  // and nothing is added.
  const more = items.length - SHOWN_LINES;
  return (
    <button
      type="button"
      className="bill-button"
      disabled={isClosed}
      {...returnStop("bill")}
      onClick={() => onSelect(bill)}
    >
      <span className="flex items-baseline gap-2">
        <strong className="font-strong">{id}</strong>
        <span className="flex-1 text-muted">{itemsText(bill, NOTHING_GIVEN_BACK)}</span>
        <strong className="font-strong">{formatMoney(total)}</strong>
      </span>
      <span className="truncate text-muted">
        <DottedTexts texts={about} />
      </span>
      <span className="flex gap-1 overflow-hidden">
        {items.slice(0, SHOWN_LINES).map(({ cartId, name }) => (
          <span key={cartId} title={name} className="bill-chip truncate">
            {name}
          </span>
        ))}
        {more > 0 && <span className="flex-none text-sm text-muted">{`+${more} more`}</span>}
      </span>
      {isClosed ? (
        <span className="text-sm text-muted">Already fully returned</span>
      ) : (
        <span className="flex justify-between text-sm">
          <span className={classes(status === "partially_returned" ? "text-warn" : "text-muted")}>
            {status === "partially_returned" ? "Partially returned" : "Choose this bill"}
          </span>
          <span className="font-strong text-accent">Choose items to return</span>
        </span>
      )}
    </button>
  );
}
