/*
 * Draws the fields at the head of a purchase and sends each edit to the caller through `change`;
 * the entry itself is kept there and comes back as a prop. Errors come from the caller in
 * `problems`, while the warnings about a repeated bill or a day to come are worked out here at
 * each render and hold nothing up. The supplier field has more to do: it turns typed text into a
 * supplier's id, tries again when the list of suppliers changes, and can go back to what it meant
 * before typing began.
 */
import { useEffect, useEffectEvent, useMemo, useRef } from "react";
import { useNavigate } from "react-router";
import { localDay } from "../../../shared/day/businessDay";
import { purchaseNumber } from "../../../shared/events/purchaseNumber";
import type { Supplier } from "../../../shared/records/party";
import type { Purchase } from "../../../shared/records/purchase";
import { normalizeSearch } from "../../../shared/searchText";
import { currentBusinessDay } from "../../core/providers/businessDayClient";
import { useGodownSettings } from "../../core/settings";
import { useStoredList } from "../../core/store/storedState";
import {
  Button,
  DateField,
  Field,
  OTHER_CODES,
  type Problems,
  SearchSelect,
  SelectField,
  TextField,
  useCanOpen,
} from "../../kit";
import { type PurchaseEntry, supplierChoices, supplierNamed } from "./purchaseEntry";
import type { EntryEdits } from "./usePurchaseEntry";

interface Props {
  entry: PurchaseEntry;
  problems: Problems<PurchaseEntry>;
  suppliers: readonly Supplier[];
  /**
   * Takes only the fields that change, in the form that the entry's own `change` accepts.
   */
  change(values: Parameters<EntryEdits["change"]>[0]): void;
}

/**
 * Used both to ask whether the page may be opened and to go there, so the two can't differ.
 */
const SUPPLIERS = "/suppliers";

/** Goods that have come have no day to come: its month or year may be mistyped. */
const isAhead = ({ status, date }: PurchaseEntry): boolean =>
  status === "Received" && date > localDay(new Date()) && date > currentBusinessDay();

/** The purchase with the same bill of the same supplier: two people can have entered it. */
function withSameBill({ id, supplierId, supplierInvoice }: PurchaseEntry, purchases: readonly Purchase[]) {
  // Both numbers are normalized before they are compared, so they needn't be typed alike. An empty
  // one ends the search here, or purchases without a bill number would match one another.
  const bill = normalizeSearch(supplierInvoice);
  if (!bill) return undefined;
  // The entry's own id is left out, since a saved purchase that is opened again would otherwise
  // find itself. A cancelled purchase doesn't count, so its bill can be entered anew.
  return purchases.find(
    (other) =>
      other.id !== id &&
      other.supplierId === supplierId &&
      other.status !== "Cancelled" &&
      normalizeSearch(other.supplierInvoice) === bill,
  );
}

/** Whom the goods came from, and how they are paid. */
export function EntryFields({ entry, problems, suppliers, change }: Props) {
  const godown = useGodownSettings();
  const purchases = useStoredList("pos_purchases");
  const entered = withSameBill(entry, purchases);
  // The place of receipt is asked for only while the godown is enabled. The godown's name is just
  // the text shown: the stored value stays "godown" when it is renamed.
  return (
    <div className="purchase-fields">
      <SupplierField {...{ entry, problems, suppliers, change }} />
      <TextField
        label="Purchase #"
        aria-label="Purchase invoice number"
        placeholder="Auto generated"
        readOnly
        tabIndex={-1}
        value={purchaseNumber(entry.invoice)}
        error={problems.invoice}
        onChange={() => undefined}
      />
      <TextField
        label="Supplier Invoice # (optional)"
        aria-label="Supplier invoice number"
        placeholder="Number on supplier's bill"
        {...OTHER_CODES}
        hint={
          entered && (
            <span className="text-warn">{`Purchase # ${purchaseNumber(entered.invoice)} has this bill already.`}</span>
          )
        }
        value={entry.supplierInvoice}
        onChange={(supplierInvoice) => change({ supplierInvoice })}
      />
      <DateField
        label="Date"
        hint={isAhead(entry) && <span className="text-warn">This day is still to come.</span>}
        value={entry.date}
        error={problems.date}
        onChange={(date) => change({ date })}
      />
      <SelectField label="Payment Mode" value={entry.paymentMode} onChange={(paymentMode) => change({ paymentMode })}>
        <option>Cash</option>
        <option>Credit</option>
      </SelectField>
      {godown.enabled && (
        <SelectField label="Received at" value={entry.location} onChange={(location) => change({ location })}>
          <option value="dukaan">Shop</option>
          <option value="godown">{godown.name}</option>
        </SelectField>
      )}
      <SelectField label="Status" value={entry.status} onChange={(status) => change({ status })}>
        <option>Pending</option>
        <option>Received</option>
      </SelectField>
    </div>
  );
}

function SupplierField({ entry, problems, suppliers, change }: Props) {
  // The memo is needed for more than speed: the effect below runs whenever `options` is a new
  // array, so building it at every render would match the text again after every key.
  const options = useMemo(() => supplierChoices(suppliers), [suppliers]);
  const chosen = options.find(({ supplier }) => supplier.id === entry.supplierId);
  // Text is there, but it belongs to no supplier. Blanks alone don't count as text.
  const isUnknown = entry.supplierId === null && entry.supplier.trim() !== "";
  /** What the field said and meant before a key was pressed there: a code that is scanned into it leaves both. */
  const start = useRef<{ text: string; meant: Pick<PurchaseEntry, "supplier" | "supplierId"> }>(undefined);
  // Text that matches a supplier is stored as that supplier's name and id; other text is kept as
  // typed with a null id. If the field says again what it said before typing, the remembered name
  // and id come back instead of a new match. For example, "Ali" with id 7 becomes "Ali12" with
  // null while keys arrive, and "Ali" with id 7 once the text is "Ali" again.
  const choose = (text: string) => {
    const { current: before } = start;
    const supplier = supplierNamed(options, suppliers, text);
    const isBack = before?.text === text;
    change(isBack ? before.meant : { supplier: supplier?.name ?? text, supplierId: supplier?.id ?? null });
    // Once the field has a settled meaning, the next key press has to remember that one. While the
    // text is unknown, the older memory stays.
    if (isBack || supplier) start.current = undefined;
  };
  // Somebody who was missing may have been added meanwhile.
  const match = useEffectEvent(() => {
    // Changes the entry only if the unknown text now has a match, so a supplier already chosen is
    // left alone.
    if (isUnknown && supplierNamed(options, suppliers, entry.supplier)) choose(entry.supplier);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: only new suppliers are a reason
  useEffect(() => match(), [options]);
  // The link to the suppliers appears only for an unknown name; an empty field gets just the
  // message.
  const problem = problems.supplier && (
    <>
      {problems.supplier} {isUnknown && <ToSuppliers />}
    </>
  );
  return (
    <Field label="Supplier" required error={problem}>
      {(wiring) => (
        <SearchSelect
          {...wiring}
          portal
          autoFocus
          allowCustom
          none={options.length > 0 ? "No supplier has this name" : "No suppliers yet"}
          placeholder="Pick an existing supplier"
          options={options}
          value={chosen?.value ?? entry.supplier}
          onKeyDownCapture={({ currentTarget }) => {
            // A key press is caught before it alters the text, so the old text can still be read.
            // `??=` keeps the first memory through all the keys that follow; a plain assignment
            // would remember half-typed text.
            const { supplier, supplierId } = entry;
            start.current ??= { text: currentTarget.value, meant: { supplier, supplierId } };
          }}
          onBlurCapture={() => {
            // Leaving the field ends the typing, so text entered on a later visit isn't compared
            // with the old memory.
            start.current = undefined;
          }}
          onChange={choose}
        />
      )}
    </Field>
  );
}

/** Leads to the suppliers. The purchase waits in its tab meanwhile. */
function ToSuppliers() {
  const canOpen = useCanOpen();
  const navigate = useNavigate();
  // Somebody who can't open the suppliers sees the message without a link.
  if (!canOpen(SUPPLIERS)) return null;
  return (
    <Button variant="link" onClick={() => navigate(SUPPLIERS, { state: { openWorkTab: true } })}>
      Open Suppliers
    </Button>
  );
}
