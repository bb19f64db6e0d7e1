/*
 * Builds the columns of the count table and the cells in them, according to scope, blindness and
 * whether the audit is open. Cells read two versions of an entry: row.entry as it was stored,
 * which feeds the boxes, and row.shown, which is set against the stock recorded now and feeds the
 * system figures and differences. What is typed goes from a box through edits back to the counting
 * hook, which supplies new rows. Blind audits leave out whatever would reveal the recorded stock.
 */
import {
  type AuditScope,
  baseAt,
  type CountField,
  countIn,
  isCounted,
  type Place,
  placeDifference,
  placesOf,
  systemAt,
} from "../../../../shared/events/stockAuditEntries";
import { roundQty } from "../../../../shared/money/quantities";
import type { AuditEntry } from "../../../../shared/records/stock";
import { type CatalogueItem, godownOf } from "../../../catalogue";
import { Button, type Column, DottedTexts, LongText, TwoLines } from "../../../kit";
import { variantHeader, variantText } from "../../rules/variantText";
import { placeName } from "../auditScopes";
import { ToneBadge } from "../ToneBadge";
import { CountBox } from "./CountBox";
import type { CountedRow } from "./countProgress";
import { countStatus } from "./countResult";
import { Difference } from "./Difference";
import type { AuditCounting } from "./useAuditCounting";

/**
 * Handed on whole to the cells. The columns have to be built anew when one of these values
 * changes, for the cells close over them.
 */
interface Shown {
  scope: AuditScope;
  /** The name of the godown. */
  godown: string;
  isBlind: boolean;
  isOpen: boolean;
  edits: AuditCounting["edits"];
}

/** What the count table shows: a column for each place that is counted apart, else one for the total. */
export function countColumns(shown: Shown): Column<CountedRow>[] {
  const { scope, godown, isBlind } = shown;
  const columns: Column<CountedRow>[] = [
    { key: "product", title: "Product", cell: (row) => <Product row={row} {...shown} /> },
    {
      key: "variant",
      title: variantHeader(),
      // An IMEI whole: its last digits tell one phone from the next.
      width: "9.25rem",
      cell: ({ item }) => <LongText>{variantText(item)}</LongText>,
    },
  ];
  // An audit without a scope is counted as one total, with the recorded stock in a column of its
  // own. With a scope, that figure stands under each box instead.
  if (!scope) {
    const system = ({ entry }: CountedRow) => entry.systemStock;
    if (!isBlind) columns.push({ key: "system", title: "System", width: "5rem", right: true, cell: system });
    const cell = (row: CountedRow) => <TotalCount row={row} {...shown} />;
    columns.push({ key: "count", title: "Total count", width: "13rem", right: true, cell });
  }
  // The place serves as column key and as name of the field, so Enter can find the boxes of one
  // column by name.
  for (const place of placesOf(scope)) {
    const cell = (row: CountedRow) => <PlaceCount row={row} place={place} {...shown} />;
    columns.push({ key: place, title: `${placeName(place, godown)} count`, width: "8.5rem", right: true, cell });
  }
  // Only with two places is there a sum that the place columns don't already show.
  if (scope === "both") {
    const cell = (row: CountedRow) => <Total row={row} isBlind={isBlind} />;
    columns.push({ key: "total", title: "Total", width: "5.5rem", right: true, cell });
  }
  if (!isBlind) {
    const cell = ({ difference }: CountedRow) => <Difference difference={difference} />;
    columns.push({ key: "difference", title: "Difference", width: "5.5rem", right: true, cell });
  }
  columns.push({
    key: "status",
    title: "Status",
    width: "8.5rem",
    // Blindness is passed on, as the status text could otherwise tell whether the count matches.
    cell: (row) => {
      const { text, tone } = countStatus(row, isBlind);
      return <ToneBadge tone={tone}>{text}</ToneBadge>;
    },
  });
  return columns;
}

/** Whoever has counted well would say so, also of the shirt that was sold since: what happened, and what it would mean. */
function movedText({ entry, shown }: CountedRow): string {
  // Recorded now less recorded when counted: 4 − 6 = −2 reads as "2 went out". Rounding drops the
  // remainders of decimal arithmetic, where 0.3 − 0.1 gives 0.19999999999999998.
  const moved = roundQty(shown.systemStock - entry.systemStock);
  // The total can be the same although the places changed, such as 5 carried out of the godown
  // while 5 were sold. Then no amount can be named.
  if (moved === 0) return "Stock changed after you counted.";
  return moved < 0 ? `${-moved} went out after you counted.` : `${moved} came in after you counted.`;
}

/**
 * What was counted, for the button that confirms it: 10 in the shop and 20 in the godown give "10
 * + 20". A place without a count is left out, while a count of 0 stays, because ?? replaces only
 * null and undefined.
 */
const countText = ({ entry }: CountedRow, scope: AuditScope): string =>
  scope
    ? placesOf(scope)
        .flatMap((place) => countIn(entry, place) ?? [])
        .join(" + ")
    : String(entry.physicalCount);

/**
 * A changed item offers two ways on under its name: counting again, or keepCount, which says that
 * the stored count still holds.
 */
function Product({ row, scope, edits }: Shown & { row: CountedRow }) {
  const { item, isChanged } = row;
  const { name, sku, brand, category } = item;
  return (
    <div title={name}>
      <TwoLines main={name} sub={<DottedTexts texts={[sku, brand, category]} />} />
      {isChanged && (
        <div className="flex items-center gap-2 pb-1.5 text-sm text-warn">
          <span className="whitespace-normal leading-tight">
            {movedText(row)} Type what is there now, or empty it and scan.
          </span>
          <Button size="sm" onClick={() => edits.keepCount(item)}>
            {`My count is right: still ${countText(row, scope)}`}
          </Button>
        </div>
      )}
    </div>
  );
}

interface CountProps extends Shown {
  row: CountedRow;
  field: CountField;
  /** What is counted here, for screen readers. */
  label: string;
}

function Count({ row, field, label, isOpen, edits }: CountProps) {
  const { item, entry } = row;
  // Taken from the stored entry, so the box keeps what was counted even when the recorded stock
  // has moved. In a closed audit null shows as a dash and 0 as 0.
  const count = countIn(entry, field);
  if (!isOpen) return <span className="font-semibold">{count ?? "—"}</span>;
  return (
    <CountBox
      name={field}
      label={`${label}: ${item.name}`}
      value={count}
      onCount={(value) => edits.setCount(item, field, value)}
      onFocus={() => edits.takeInHand(row)}
      unread={edits.unreadOf(item, field)}
      onUnread={(text) => edits.keepUnread(item, field, text)}
    />
  );
}

type CellProps = Omit<CountProps, "field" | "label">;

function TotalCount({ row, ...shown }: CellProps) {
  const { isOpen, godown } = shown;
  // While open, the second box depends on the godown stock the item has now. Once closed, it
  // depends on whether a godown count was stored, so a later change of stock can't hide it. The
  // loose comparison covers both null and undefined.
  const hasGodownPart = isOpen ? godownOf(row.item) > 0 : row.entry.godownCount != null;
  return (
    <>
      <Count {...shown} row={row} field="total" label="Total count" />
      {hasGodownPart && (
        <div className="flex items-center justify-end gap-1.5 pb-1 text-sm text-muted">
          <span className="truncate">{isOpen ? `of it in ${godown}` : godown}</span>
          <Count {...shown} row={row} field="godownPart" label="Counted in the godown" />
        </div>
      )}
    </>
  );
}

/**
 * Two things are called shown here: row.shown is the entry to display, and the rest props are the
 * settings of the table.
 */
function PlaceCount({ row, place, ...shown }: CellProps & { place: Place }) {
  const { item, shown: entry } = row;
  // A counted place shows the stock its count is compared with. An uncounted one shows the current
  // stock while the audit is open and nothing afterwards, since false isn't a number and prints no
  // text.
  const system = countIn(entry, place) === null ? shown.isOpen && systemAt(item, place) : baseAt(entry, place);
  // Needed only with two places, where the total can hide a shift: 54 counted of 50 in the shop
  // and 50 of 54 in the godown give +4 and −4, but 0 together. No difference is printed when it is
  // 0.
  const difference = shown.scope === "both" && placeDifference(entry, place);
  return (
    <>
      <Count {...shown} row={row} field={place} label={`${placeName(place, shown.godown)} count`} />
      {!shown.isBlind && (
        // Of weighed goods, both amounts have three decimals.
        <div className="whitespace-normal text-sm text-muted">
          {typeof system === "number" && `System ${system}`}
          {Boolean(difference) && (
            <>
              {" "}
              <Difference difference={difference || null} />
            </>
          )}
        </div>
      )}
    </>
  );
}

/**
 * Shows a dash until there is a physical count for the item, with the recorded total below it
 * unless the audit is blind.
 */
function Total({ row: { item, shown: entry }, isBlind }: { row: CountedRow; isBlind: boolean }) {
  return (
    <>
      <span className="font-semibold">{entry.physicalCount ?? "—"}</span>
      {!isBlind && <div className="whitespace-normal text-sm text-muted">{`System ${recorded(entry, item)}`}</div>}
    </>
  );
}

/**
 * A counted entry has its own recorded stock; for an uncounted one the item's current stock stands
 * in.
 */
const recorded = (entry: AuditEntry, item: CatalogueItem) => (isCounted(entry) ? entry.systemStock : item.stock);
