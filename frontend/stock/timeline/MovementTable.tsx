/*
 * Shows stock movements as a table, with each quantity put under In or Out by its sign. Rows bring
 * their running quantity along, so nothing is summed here and a single page of a longer list can
 * be shown. The map of badge colours is also the source of the types offered in the filter.
 */
import { Search } from "lucide-react";
import type { MovementRow } from "../../../shared/bridge/figureMethods";
import type { StockMoveType } from "../../../shared/records/stock";
import { formatTime, readableId } from "../../core/text/format";
import { type Column, classes, DataTable, EmptyState, LongText, TwoLines } from "../../kit";
import { returnNumber } from "../../printing";

const day = new Intl.DateTimeFormat("en-PK", { day: "2-digit", month: "short", year: "2-digit" });

export function MovementTable({ rows }: { rows: readonly MovementRow[] }) {
  const columns: Column<MovementRow>[] = [
    {
      key: "date",
      title: "Date",
      width: "6.5rem",
      cell: ({ date }) => <TwoLines main={day.format(date)} sub={formatTime(new Date(date))} />,
    },
    {
      key: "product",
      title: "Product",
      cell: ({ productName, variant }) => <TwoLines main={productName} sub={variant} />,
    },
    { key: "barcode", title: "Barcode", width: "8.25rem", spare: true, cell: ({ sku }) => sku },
    { key: "type", title: "Type", width: "7rem", cell: ({ type }) => <TypeBadge type={type} /> },
    {
      key: "ref",
      title: "Ref",
      width: "10rem",
      gives: true,
      cell: ({ ref }) => <LongText>{readableId(returnNumber(ref))}</LongText>,
    },
    { key: "party", title: "Party", width: "8rem", gives: true, cell: ({ party }) => <LongText>{party}</LongText> },
    {
      key: "in",
      title: "In",
      width: "4.5rem",
      right: true,
      // A quantity of 0 leaves both this cell and the one under Out empty. The plus is written
      // here, while a negative number brings its own minus: 3 shows as "+3" and -2 as "-2".
      cell: ({ qty }) => qty > 0 && <span className="font-semibold text-good">{`+${qty}`}</span>,
    },
    {
      key: "out",
      title: "Out",
      width: "4.5rem",
      right: true,
      cell: ({ qty }) => qty < 0 && <span className="font-semibold text-bad">{qty}</span>,
    },
    {
      key: "running",
      title: "Running Qty",
      width: "6.5rem",
      right: true,
      // Only a missing value becomes a dash: a running quantity of 0 is shown as 0, and one below
      // it in red.
      cell: ({ running }) => (
        <span className={classes(running !== undefined && running < 0 && "text-bad")}>{running ?? "—"}</span>
      ),
    },
  ];
  return (
    <DataTable
      label="Stock movements"
      columns={columns}
      rows={rows}
      rowKey={({ id }) => id}
      empty={<EmptyState icon={Search} title="No movements match your filters." />}
    />
  );
}

/** The types that can be chosen. The list has more: a purchase that went back to its supplier is a "Purchase_return". */
type ChosenType = Capitalize<Exclude<StockMoveType, "purchase_return">>;

/**
 * `satisfies` makes the compiler demand a tone for each type that can be chosen and refuse others,
 * while the wider declared type lets TypeBadge look up any text.
 */
const TONES: Readonly<Record<string, string>> = {
  Purchase: "blue",
  Sale: "emerald",
  Return: "amber",
  Adjustment: "violet",
  Audit: "orange",
  Opening: "teal",
} satisfies Record<ChosenType, string>;

/**
 * The order of the keys above is the order of the options in the filter.
 */
export const ALL_TYPES = Object.keys(TONES);

function TypeBadge({ type }: { type: string }) {
  // A type without a tone of its own, such as "Purchase_return", is slate.
  return <span className={`badge tone tone-${TONES[type] ?? "slate"} tone-pastel`}>{type}</span>;
}
