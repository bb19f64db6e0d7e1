/*
 * Draws the lines of a supplier's account as a table, with payments and purchases in separate
 * columns and the balance beside them. The lines come with their balances worked out; nothing is
 * summed here. The columns stand outside the component because their cells need nothing but the
 * line, and Reference decides whether a line links to its purchase.
 */
import { ReceiptText } from "lucide-react";
import { Link } from "react-router";
import { readableId, statusLabel } from "../../core/text/format";
import type { AccountLine } from "../../customers";
import { type Column, classes, DataTable, EmptyState } from "../../frame/kit";
import { rupees } from "../rupees";

const COLUMNS: Column<AccountLine>[] = [
  { key: "date", title: "Date", width: "6.5rem", cell: ({ date }) => date },
  { key: "type", title: "Type", width: "6.25rem", cell: ({ type }) => statusLabel(type) },
  { key: "ref", title: "Ref No", width: "8rem", cell: (line) => <Reference line={line} /> },
  {
    key: "description",
    title: "Description",
    // The text may be shortened for reading, so the full one is kept as the title.
    cell: ({ description, isOpening }) => (
      <span title={description} className={classes(isOpening && "font-strong")}>
        {readableId(description)}
      </span>
    ),
  },
  {
    key: "debit",
    title: "Debit (Payments)",
    width: "9.25rem",
    right: true,
    // A line without a debit shows a dash instead of a zero, which keeps the two money columns
    // easy to tell apart.
    cell: ({ debit }) => (debit > 0 ? <span className="text-good">{rupees(debit)}</span> : "—"),
  },
  {
    key: "credit",
    title: "Credit (Purchases)",
    width: "9.25rem",
    right: true,
    cell: ({ credit }) => (credit > 0 ? <span className="text-bad">{rupees(credit)}</span> : "—"),
  },
  {
    key: "balance",
    title: "Balance",
    width: "10rem",
    right: true,
    // The sign is shown as a mark, not a minus: a balance of -2000 appears as 2000 with CR,
    // meaning the supplier owes the shop. A zero has no mark.
    cell: ({ balance }) => (
      <span className="font-semibold">
        {rupees(Math.abs(balance))}
        {balance < 0 && <small className="ml-1 text-good">CR</small>}
      </span>
    ),
  },
];

interface Props {
  lines: readonly AccountLine[];
  /** Said when there are no lines. */
  none: string;
}

export function SupplierLedgerTable({ lines, none }: Props) {
  // The schemes can stand below: they leave it up to eight rows of the window.
  const minHeight = `${2 + 3 * Math.min(Math.max(5, lines.length), 8)}rem`;
  // The height allows for at least five and at most eight rows: 3 lines give 2 + 3 × 5 = 17rem, 6
  // give 20rem, and 8 or more give 26rem.
  return (
    <div className="list-room" style={{ minHeight }}>
      <DataTable
        label="Transaction History"
        columns={COLUMNS}
        rows={lines}
        rowKey={({ key }) => key}
        standsOut={({ isOpening }) => isOpening === true}
        newestLast
        empty={<EmptyState icon={ReceiptText} title={none} />}
      />
    </div>
  );
}

/** A purchase's row leads to it. */
function Reference({ line: { type, refNo, documentId } }: { line: AccountLine }) {
  // Both conditions are needed for a link. A purchase entered by hand may have no document, and
  // then shows its reference as plain text, or a dash without one.
  if (type !== "purchase" || !documentId) return refNo ? <span title={refNo}>{readableId(refNo)}</span> : "—";
  // The id is encoded because a character such as & or # would otherwise cut the query short.
  return (
    <Link to={`/purchases?purchase=${encodeURIComponent(documentId)}`} className="text-accent hover:underline">
      {refNo || documentId}
    </Link>
  );
}
