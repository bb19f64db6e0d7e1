/*
 * Shows one page of the cash book as a table, with a line for the opening balance before the
 * entries and one for the closing balance after them. All three kinds become a `Row`, and the
 * columns tell them apart by whether `entry` is there: cells that belong to an entry stay blank on
 * the balance lines. Sums and balances come ready from the list; nothing is added up here.
 */
import { Banknote, BookOpen, Landmark, type LucideIcon, ScrollText } from "lucide-react";
import type { CashEntry } from "../../../shared/records/cash";
import { formatDate, readableId } from "../../core/text/format";
import { formatMoney } from "../../core/text/rupees";
import { Button, type Column, classes, DataTable, EmptyState, LongText, RowButtons } from "../../kit";
import { METHOD_LABELS } from "./cashBookView";
import type { CashBookList } from "./useCashBookList";

/** An entry, or one of the two lines around them. */
interface Row {
  /**
   * The entry's id, or "opening" and "closing" for the two balance lines.
   */
  key: string;
  date?: string;
  text?: string;
  entry?: CashEntry;
  /**
   * Set on the closing line alone, as is `totalOut`.
   */
  totalIn?: number;
  totalOut?: number;
  balance: number;
}

const METHOD_ICONS: Record<CashEntry["method"], LucideIcon> = { cash: Banknote, bank: Landmark, cheque: ScrollText };

/**
 * Columns that are shown only if some listed entry fills them. The test runs over `listed` and not
 * over the page, so turning pages doesn't make them come and go. The narrower type of `key` lets
 * that test read the field from the entry.
 */
const TEXTS: readonly (Column<Row> & { key: "party" | "refNo" })[] = [
  {
    key: "party",
    title: "Party",
    width: "6.75rem",
    gives: true,
    cell: ({ entry }) => entry && <LongText>{entry.party || "—"}</LongText>,
  },
  {
    key: "refNo",
    title: "Ref No",
    width: "6.75rem",
    gives: true,
    cell: ({ entry }) => entry && <LongText>{readableId(entry.refNo) || "—"}</LongText>,
  },
];

interface Props {
  list: CashBookList;
  loading: boolean;
  mayAdd: boolean;
  onEdit(entry: CashEntry): void;
  onDelete(entry: CashEntry): void;
}

export function CashBookTable({ list, loading, mayAdd, onEdit, onDelete }: Props) {
  const { range, opening, listed, pageItems, totalIn, totalOut, closing } = list;
  // Decides whether an empty table offers to look in all time: only where there are entries and a
  // date limits the view.
  const isNarrow = list.hasEntries && Boolean(range.from || range.to);
  const rows: Row[] = pageItems.map(({ entry, balance }) => ({ key: entry.id, entry, balance }));
  // Needs a start date, and then stands at the top of whichever page is shown, even when no entry
  // is listed.
  if (range.from) rows.unshift({ key: "opening", date: range.from, text: "Opening Balance", balance: opening });
  // Follows the entries of each page, with the totals of the whole list and not of the page.
  if (listed.length > 0) rows.push({ key: "closing", text: "Closing Balance", totalIn, totalOut, balance: closing });

  const columns: Column<Row>[] = [
    {
      key: "date",
      title: "Date",
      width: "6.75rem",
      // The opening line brings its own date; the closing line has neither date nor entry and
      // stays blank.
      cell: ({ date, entry }) => date ?? (entry && formatDate(entry.date)),
    },
    {
      key: "head",
      title: "Head",
      width: "8.5rem",
      gives: true,
      cell: ({ entry }) => entry && <LongText>{entry.head}</LongText>,
    },
    {
      key: "description",
      title: "Description",
      cell: ({ text, entry }) => text ?? <LongText>{readableId(entry?.description)}</LongText>,
    },
    // Without anything in them, the descriptions have their room.
    ...TEXTS.filter(({ key }) => listed.some(({ entry }) => entry[key])),
    {
      key: "method",
      title: "Method",
      width: "5.5rem",
      spare: true,
      cell: ({ entry }) => entry && <Method method={entry.method} />,
    },
    {
      key: "in",
      title: "In",
      width: "6.75rem",
      right: true,
      // An entry of 500 with direction "in" shows 500 here and nothing under Out. On the closing
      // line there is no entry, so the sum steps in.
      cell: ({ entry, totalIn: sum }) => <Amount ink="text-good" amount={amountOf(entry, "in") ?? sum} />,
    },
    {
      key: "out",
      title: "Out",
      width: "6.75rem",
      right: true,
      cell: ({ entry, totalOut: sum }) => <Amount ink="text-bad" amount={amountOf(entry, "out") ?? sum} />,
    },
    {
      key: "balance",
      title: "Balance",
      width: "7.5rem",
      right: true,
      // Red below zero only; a balance of exactly zero keeps the usual ink.
      cell: ({ balance }) => <span className={classes(balance < 0 && "text-bad")}>{formatMoney(balance)}</span>,
    },
    {
      key: "actions",
      title: "Actions",
      hideTitle: true,
      width: "4.75rem",
      right: true,
      cell: ({ entry }) =>
        entry && (
          <span className="print:hidden">
            <RowButtons
              what="entry"
              name={entry.description || entry.head}
              onEdit={() => onEdit(entry)}
              onDelete={() => onDelete(entry)}
            />
          </span>
        ),
    },
  ];
  return (
    <DataTable
      label="Cash book"
      columns={columns}
      rows={rows}
      rowKey={({ key }) => key}
      standsOut={({ entry }) => entry === undefined}
      isEmpty={listed.length === 0}
      empty={
        loading ? (
          <EmptyState icon={BookOpen} title="Loading cash book…" />
        ) : (
          <EmptyState
            icon={BookOpen}
            title="No cash book entries found"
            note={mayAdd ? 'Use "New Entry" to record cash movements' : undefined}
            action={isNarrow && <Button onClick={() => range.setPreset("all")}>Look in all time</Button>}
          />
        )
      }
    />
  );
}

/**
 * Undefined, not 0, for the other direction, so that the cell can fall back to the sum or stay
 * blank.
 */
const amountOf = (entry: CashEntry | undefined, direction: CashEntry["direction"]) =>
  entry?.direction === direction ? entry.amount : undefined;

function Amount({ amount, ink }: { amount: number | undefined; ink: string }) {
  // Compares with undefined, so an amount of 0 is still printed.
  return amount !== undefined && <span className={ink}>{formatMoney(amount)}</span>;
}

function Method({ method }: { method: CashEntry["method"] }) {
  // A method without an icon in the table gets the scroll, since rendering an undefined component
  // would throw.
  const Icon = METHOD_ICONS[method] ?? ScrollText;
  return (
    <span className="flex items-center gap-1.5">
      <Icon size={14} className="flex-none text-muted" aria-hidden />
      {METHOD_LABELS[method]}
    </span>
  );
}
