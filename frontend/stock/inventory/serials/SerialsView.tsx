/*
 * Lists the items that have a serial number, with their last sale, warranty and claims, and lets a
 * claim be logged from a sold one. The serial products of the catalogue decide which sales are
 * asked for; `latestSales` and `returnedLines` index the bills and returns, and `serialUnits`
 * joins both with the stored claims. The search then narrows the joined units for the table. What
 * is typed of a claim is held here, above the rows, so it outlives a row that the search hides.
 */
import { ScanBarcode } from "lucide-react";
import { useMemo, useState } from "react";
import { type CatalogueItem, useProducts } from "../../../catalogue";
import { useOrders } from "../../../core/providers/orders";
import { useSales } from "../../../core/store/historyRange";
import { useStoredList } from "../../../core/store/storedState";
import { foundOrWithin } from "../../../core/text/recordSearcher";
import { matchesRecordSearch } from "../../../core/text/searchMatching";
import {
  Badge,
  type Column,
  classes,
  DataTable,
  EmptyState,
  ErrorLine,
  LongText,
  SearchField,
  TwoLines,
  useWhileShown,
} from "../../../kit";
import { warrantyDaysLeft, warrantyText } from "../../rules/warranty";
import { ViewHeading } from "../ViewHeading";
import { ClaimForm, NO_CLAIM, type TypedClaim } from "./ClaimForm";
import { latestSales, returnedLines, type SerialUnit, serialUnits, type UnitSale } from "./serialUnits";

/**
 * Kept at module level because building an `Intl` formatter costs far more than using one, and the
 * table formats a day for each sold row.
 */
const shortDay = new Intl.DateTimeFormat("en-PK", { day: "2-digit", month: "2-digit", year: "numeric" });

/** Each unit with a serial number: where it is, who bought it, and the warranty left on it. */
export function SerialsView({ variants }: { variants: readonly CatalogueItem[] }) {
  const claims = useStoredList("pos_warranty_claims");
  const [search, setSearch] = useState("");
  const [typedClaim, typeClaim] = useState(NO_CLAIM);
  const { products } = useProducts();
  // Taken from the whole catalogue rather than from `variants`, so narrowing the variants doesn't
  // change which sales are asked for.
  const productIds = useMemo(() => products.filter(({ serial }) => serial).map(({ id }) => id), [products]);
  // Without a serial product, null is passed instead of an empty list of ids.
  const history = useSales(productIds.length > 0 ? { productIds } : null);
  const orders = useWhileShown(history.orders);
  const returns = useWhileShown(useOrders().returns);

  // Each step is memoized on its own: typing in the search reruns only `shown`, and typing in a
  // claim form reruns none of them.
  const sales = useMemo(() => latestSales(orders), [orders]);
  const returned = useMemo(() => returnedLines(returns), [returns]);
  const units = useMemo(() => serialUnits(variants, { sales, returned, claims }), [variants, sales, returned, claims]);
  const shown = useMemo(
    () =>
      foundOrWithin((text) => units.filter(({ serial, item }) => matchesRecordSearch(text, serial, item.name)), search),
    [units, search],
  );
  // Both counts use `units`, so a search doesn't change them. A returned unit with stock counts as
  // in stock, and one that is "Out" counts in neither: one unit of each status gives "2 in stock ·
  // 1 sold".
  const inStock = units.filter(({ item }) => item.stock > 0).length;
  const sold = units.filter(({ status }) => status === "Sold").length;

  // Merges into the latest state, so changes made in quick succession all hold. `{ itemId: null }`
  // on unit 7 with "dead" and "Replace" closes the form and keeps both values.
  const onType = (changes: Partial<TypedClaim>) => typeClaim((typed) => ({ ...typed, ...changes }));
  // Built on each render because the claims cell needs the current `typedClaim`.
  const columns: Column<SerialUnit>[] = [
    { key: "product", title: "Product", cell: ({ item }) => <TwoLines main={item.name} sub={item.baseLabel} /> },
    { key: "serial", title: "IMEI / Serial", width: "9.5rem", cell: ({ serial }) => serial },
    {
      key: "status",
      title: "Status",
      width: "5.5rem",
      cell: ({ status }) => <Badge tone={status === "Sold" ? "accent" : "good"}>{status}</Badge>,
    },
    { key: "sold", title: "Sold", width: "12rem", cell: (unit) => <Sold sale={soldWith(unit)} /> },
    { key: "warranty", title: "Warranty", width: "13.5rem", cell: (unit) => <Warranty sale={soldWith(unit)} /> },
    {
      key: "claims",
      title: "Claims",
      width: "15rem",
      cell: (unit) => <Claims unit={unit} typed={typedClaim} onType={onType} />,
    },
  ];
  return (
    <>
      <ViewHeading title="Serials & Warranty">
        <span className="flex-1 text-page-muted">
          {`${inStock} in stock · ${sold} sold${history.loading ? " · Loading older sales…" : ""}`}
        </span>
        <SearchField label="Scan / type IMEI or serial" className="max-w-80" value={search} onChange={setSearch} />
      </ViewHeading>
      <ErrorLine>{history.error ?? ""}</ErrorLine>
      <DataTable
        label="Units by serial number"
        columns={columns}
        rows={shown}
        rowKey={(_, place) => place}
        empty={<EmptyState icon={ScanBarcode} title="No unit with that IMEI / serial." />}
      />
    </>
  );
}

/** A unit that came back is the shop's again, whatever bill it was on. */
const soldWith = ({ status, sale }: SerialUnit) => (status === "Sold" ? sale : undefined);

function Sold({ sale }: { sale: UnitSale | undefined }) {
  if (!sale) return "—";
  const { id, time, customerName } = sale.order;
  return (
    <>
      <div className="truncate">{`${shortDay.format(time)} · ${id}`}</div>
      {customerName && <div className="truncate text-sm text-muted">{customerName}</div>}
    </>
  );
}

function Warranty({ sale }: { sale: UnitSale | undefined }) {
  const until = sale?.line.warrantyUntil;
  if (!until) return "—";
  // Zero still counts as covered: 0 reads "till … · 0 days left", and -1 reads "ended …".
  const daysLeft = warrantyDaysLeft(until);
  const text = daysLeft >= 0 ? `till ${warrantyText(until)} · ${daysLeft} days left` : `ended ${warrantyText(until)}`;
  return <span className={classes(daysLeft >= 0 ? "text-good" : "text-bad")}>{text}</span>;
}

interface ClaimsProps {
  unit: SerialUnit;
  typed: TypedClaim;
  onType(changes: Partial<TypedClaim>): void;
}

/**
 * Claims belong to the serial, so they show whatever the status, but the form needs a bill and
 * appears only while the unit is sold. Rows are keyed by their place, so a search can bring
 * another unit into the same cells; the key on `ClaimForm` makes React mount a new form then, with
 * a claim id of its own.
 */
function Claims({ unit, ...form }: ClaimsProps) {
  const logged = unit.claims.map(({ date, action }) => `${date} ${action}`).join(", ");
  const sale = soldWith(unit);
  return (
    <div className="flex items-center gap-2">
      {logged && <LongText>{logged}</LongText>}
      {sale && (
        <ClaimForm key={unit.item.id} itemId={unit.item.id} serial={unit.serial} invoice={sale.order.id} {...form} />
      )}
    </div>
  );
}
