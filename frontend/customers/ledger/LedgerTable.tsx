/*
 * Draws the lines of an account view as a table, in the order given and with the newest last. The
 * running balance comes with each line, so nothing is summed here. `COLUMNS` says how a line
 * becomes cells and leaves the reference and the balance to small components of their own.
 */
import { ReceiptText } from "lucide-react";
import { Link } from "react-router";
import { readableId, statusLabel } from "../../core/text/format";
import { type Column, classes, DataTable, EmptyState } from "../../frame/kit";
import { rupees } from "../rupees";
import type { AccountLine } from "./accountView";

const COLUMNS: Column<AccountLine>[] = [
  { key: "date", title: "Date", width: "6.5rem", cell: ({ date }) => date },
  { key: "type", title: "Type", width: "7rem", cell: ({ type }) => statusLabel(type) },
  { key: "ref", title: "Ref No", width: "10rem", cell: (line) => <Reference line={line} /> },
  {
    key: "description",
    title: "Description",
    // The opening line stands out in bold. The title keeps the description as it was stored,
    // because the cell shows it after `readableId`.
    cell: ({ description, isOpening }) => (
      <span title={description} className={classes(isOpening && "font-strong")}>
        {readableId(description)}
      </span>
    ),
  },
  {
    key: "debit",
    title: "Debit (Sales)",
    width: "8.5rem",
    right: true,
    // A dash stands for 0, so a line usually shows its amount on one side. The opening line has 0
    // on both and shows two dashes.
    cell: ({ debit }) => (debit > 0 ? <span className="text-bad">{rupees(debit)}</span> : "—"),
  },
  {
    key: "credit",
    title: "Credit (Receipts)",
    width: "8.5rem",
    right: true,
    cell: ({ credit }) => (credit > 0 ? <span className="text-good">{rupees(credit)}</span> : "—"),
  },
  { key: "balance", title: "Balance", width: "9.5rem", right: true, cell: (line) => <Balance line={line} /> },
];

interface Props {
  lines: readonly AccountLine[];
  /** Said when there are no lines. */
  none: string;
}

/**
 * The least height follows the number of lines, held between five and eight, at 3rem a line plus
 * 2rem. No lines give 17rem, six give 20rem, and eight or more give 26rem.
 */
export function LedgerTable({ lines, none }: Props) {
  // Panels can stand below: they leave it up to eight rows of the window.
  const minHeight = `${2 + 3 * Math.min(Math.max(5, lines.length), 8)}rem`;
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

/** A sale's row leads to its bill. */
function Reference({ line: { type, refNo, documentId } }: { line: AccountLine }) {
  // A link needs both a sale and the id of its document. Other lines show their reference as text,
  // or a dash without one. The link falls back to the document's id when the sale has no
  // reference, so it never lacks a text to click.
  if (type !== "sale" || !documentId) return refNo ? <span title={refNo}>{readableId(refNo)}</span> : "—";
  return (
    <Link to={`/pos/orders?order=${encodeURIComponent(documentId)}`} className="text-accent hover:underline">
      {refNo || documentId}
    </Link>
  );
}

/**
 * Shows the amount without its sign and marks only what the shop holds for the customer: -300
 * reads "300 CR", while 300 has no mark.
 */
function Balance({ line: { balance } }: { line: AccountLine }) {
  return (
    <span className="font-semibold">
      {rupees(Math.abs(balance))}
      {balance < 0 && <small className="ml-1 text-good">CR</small>}
    </span>
  );
}
