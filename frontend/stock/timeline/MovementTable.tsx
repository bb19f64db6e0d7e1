import { Search } from "lucide-react";
import type { StockMoveType } from "../../../shared/records/stock";
import { formatTime, readableId } from "../../core/text/format";
import { type Column, classes, DataTable, EmptyState, LongText, TwoLines } from "../../kit";
import { returnNumber } from "../../printing";
import type { MovementRow } from "./movements";

interface Props {
  rows: readonly MovementRow[];
  /** What was there after a movement, while one product is shown. */
  running: ReadonlyMap<MovementRow, number>;
  /** Said when there are no rows. */
  none: string;
}

const day = new Intl.DateTimeFormat("en-PK", { day: "2-digit", month: "short", year: "2-digit" });

export function MovementTable({ rows, running, none }: Props) {
  const columns: Column<MovementRow>[] = [
    {
      key: "date",
      title: "Date",
      width: "6.5rem",
      cell: ({ date }) => <TwoLines main={day.format(date)} sub={formatTime(date)} />,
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
      cell: (row) => {
        const quantity = running.get(row);
        return <span className={classes(quantity !== undefined && quantity < 0 && "text-bad")}>{quantity ?? "—"}</span>;
      },
    },
  ];
  return (
    <DataTable
      label="Stock movements"
      columns={columns}
      rows={rows}
      rowKey={({ id }) => id}
      empty={<EmptyState icon={Search} title={none} />}
    />
  );
}

/** The types that can be chosen. The list has more: a purchase that went back to its supplier is a "Purchase_return". */
type ChosenType = Capitalize<Exclude<StockMoveType, "purchase_return">>;

const TONES: Readonly<Record<string, string>> = {
  Purchase: "blue",
  Sale: "emerald",
  Return: "amber",
  Adjustment: "violet",
  Audit: "orange",
  Opening: "teal",
} satisfies Record<ChosenType, string>;

export const ALL_TYPES = Object.keys(TONES);

function TypeBadge({ type }: { type: string }) {
  return <span className={`badge tone tone-${TONES[type] ?? "slate"} tone-pastel`}>{type}</span>;
}
