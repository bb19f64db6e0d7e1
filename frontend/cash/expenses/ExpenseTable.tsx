/*
 * Lists one page of expenses with a closing line for their sum. Both kinds of line are a `Row`,
 * and a row without an expense is the sum: each cell checks for that and shows "Total", the sum or
 * nothing. The page and the figures come from `list`, while edits and deletions go back to the
 * parent through the callbacks. Small components below draw the description and the payment
 * method.
 */
import { Banknote, Landmark, type LucideIcon, ScrollText } from "lucide-react";
import type { ReactNode } from "react";
import type { Expense } from "../../../shared/records/cash";
import { formatDate } from "../../core/text/format";
import { formatMoney } from "../../core/text/rupees";
import { type Column, DataTable, LongText, RowButtons, TwoLines } from "../../kit";
import { CategoryChip } from "./CategoryChip";
import type { ExpenseList } from "./useExpenseList";

interface Props {
  list: ExpenseList;
  /** Shown while there is no expense. */
  empty: ReactNode;
  isShared: boolean;
  mayDelete: boolean;
  onEdit(expense: Expense): void;
  onDelete(expense: Expense): void;
}

/** An expense, or nothing for the line with their sum. */
interface Row {
  /**
   * The expense's id, or "total" for the sum.
   */
  key: string;
  expense?: Expense;
}

const PAID_TO: Column<Row> = {
  key: "paidTo",
  title: "Paid To",
  width: "7.5rem",
  gives: true,
  spare: true,
  // A missing name shows a dash, so it can be told from the sum's line, where the cell is blank.
  cell: ({ expense }) => expense && <LongText>{expense.paidTo || "—"}</LongText>,
};

export function ExpenseTable({ list, empty, isShared, mayDelete, onEdit, onDelete }: Props) {
  const rows: Row[] = list.pageItems.map((expense) => ({ key: expense.id, expense }));
  // Added after the page's own rows, so it comes last on whichever page is shown: 10 expenses on a
  // page make 11 rows. With nothing listed it is left out, since a lone sum would keep `empty`
  // from being shown.
  if (list.listed.length > 0) rows.push({ key: "total" });

  const columns: Column<Row>[] = [
    {
      key: "date",
      title: "Date",
      width: "6.75rem",
      cell: ({ expense }) => (expense ? formatDate(expense.date) : "Total"),
    },
    {
      key: "category",
      title: "Category",
      width: "7.5rem",
      cell: ({ expense }) => expense && <CategoryChip category={expense.category} />,
    },
    {
      key: "description",
      title: "Description",
      cell: ({ expense }) => expense && <Description expense={expense} isShared={isShared} />,
    },
    // Without a single name in it, the descriptions have its room.
    ...(list.listed.some(({ paidTo }) => paidTo) ? [PAID_TO] : []),
    {
      key: "method",
      title: "Method",
      width: "5.75rem",
      spare: true,
      cell: ({ expense }) => expense && <Method method={expense.paymentMethod} />,
    },
    {
      key: "amount",
      title: "Amount",
      width: "7.5rem",
      right: true,
      // The sum is taken from the list and not added up from the rows, which are only one page.
      cell: ({ expense }) => (
        <span className="font-semibold text-bad">{formatMoney(expense ? expense.amount : list.spent)}</span>
      ),
    },
    {
      key: "actions",
      title: "Actions",
      hideTitle: true,
      width: "4.75rem",
      right: true,
      cell: ({ expense }) =>
        expense && (
          <RowButtons
            what="expense"
            name={expense.description}
            mayDelete={mayDelete}
            onEdit={() => onEdit(expense)}
            onDelete={() => onDelete(expense)}
          />
        ),
    },
  ];
  return (
    <DataTable
      label="Shop expenses"
      columns={columns}
      rows={rows}
      rowKey={({ key }) => key}
      standsOut={({ expense }) => expense === undefined}
      empty={empty}
    />
  );
}

function Description({ expense, isShared }: { expense: Expense; isShared: boolean }) {
  // Compared with undefined on purpose: a revision of 0 would still mark a record of the server.
  // Outside a shared shop no record is marked.
  const isLocal = isShared && expense.serverExpenseRevision === undefined;
  if (!isLocal) return <LongText>{expense.description}</LongText>;
  return (
    <div title={expense.description}>
      <TwoLines main={expense.description} sub="Local record — review before shared entry" />
    </div>
  );
}

/**
 * "cheque" is not listed here because it is what `Method` falls back to.
 */
const METHODS: Partial<Record<string, { text: string; icon: LucideIcon }>> = {
  cash: { text: "Cash", icon: Banknote },
  bank: { text: "Bank", icon: Landmark },
};

function Method({ method }: { method: string }) {
  // A method that `METHODS` doesn't know is shown as a cheque as well.
  const { text, icon: Icon } = METHODS[method] ?? { text: "Cheque", icon: ScrollText };
  return (
    <span className="flex items-center gap-1.5">
      <Icon size={14} className="flex-none text-muted" aria-hidden />
      {text}
    </span>
  );
}
