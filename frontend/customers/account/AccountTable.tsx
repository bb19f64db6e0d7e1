/*
 * Draws the lines of an account as a table, oldest first, with columns that fit the party. The
 * lines arrive with their running balance already worked out, so nothing is added up here and
 * their order must stay as it came. Titles and colours of the two amount columns, and the page a
 * reference leads to, are taken from ACCOUNTS.
 */
import { ReceiptText } from "lucide-react";
import { Link } from "react-router";
import type { LedgerParty } from "../../../shared/records/ledger";
import { statusLabel } from "../../../shared/sale/statusLabel";
import { formatDate, readableId } from "../../core/text/format";
import { rupees } from "../../core/text/rupees";
import { type Column, classes, DataTable, EmptyState, LongText } from "../../kit";
import { ACCOUNTS } from "./accountParties";
import type { AccountLine } from "./accountView";

interface Props {
  party: LedgerParty;
  lines: readonly AccountLine[];
  /** Said when there are no lines, and what brings the first one. */
  none: string;
  firstStep?: string;
}

export function AccountTable({ party, lines, none, firstStep }: Props) {
  // Panels can stand below: they leave it up to eight rows of the window.
  const minHeight = `${2 + 3 * Math.min(Math.max(5, lines.length), 8)}rem`;
  return (
    <div className="list-room print:min-h-0!" style={{ minHeight }}>
      <DataTable
        label="Transaction History"
        columns={COLUMNS[party]}
        rows={lines}
        rowKey={({ key }) => key}
        standsOut={({ isOpening }) => isOpening === true}
        newestLast
        empty={<EmptyState icon={ReceiptText} title={none} note={firstStep} />}
      />
    </div>
  );
}

/**
 * Both parties have the same columns in the same order; only the amount columns and the reference
 * differ. The description has no width of its own.
 */
function columnsOf(party: LedgerParty): Column<AccountLine>[] {
  const amountOf = (side: "debit" | "credit"): Column<AccountLine> => {
    const { title, tone } = ACCOUNTS[party][side];
    const look = { good: "text-good", bad: "text-bad" }[tone];
    // A line normally has an amount on one side only, so a zero becomes a dash and the filled side
    // stands out.
    const cell = (line: AccountLine) => (line[side] > 0 ? <span className={look}>{rupees(line[side])}</span> : "—");
    return { key: side, title, width: "9.25rem", right: true, cell };
  };
  return [
    { key: "date", title: "Date", width: "6.5rem", cell: ({ date }) => formatDate(date) },
    { key: "type", title: "Type", width: "6.25rem", spare: true, cell: ({ type }) => statusLabel(type) },
    { key: "ref", title: "Ref No", width: "8.5rem", cell: (line) => <Reference party={party} line={line} /> },
    {
      key: "description",
      title: "Description",
      // The cell is cut after two lines, so the title keeps the full text as it was stored.
      cell: ({ description, isOpening }) => (
        <span title={description} className={classes("line-clamp-2 whitespace-normal", isOpening && "font-strong")}>
          {readableId(description)}
        </span>
      ),
    },
    amountOf("debit"),
    amountOf("credit"),
    { key: "balance", title: "Balance", width: "9.75rem", right: true, cell: (line) => <Balance line={line} /> },
  ];
}

/**
 * Built once when the module loads, so each render hands the table the same column arrays.
 */
const COLUMNS = { customer: columnsOf("customer"), supplier: columnsOf("supplier") };

/**
 * Shows a link only if the line has the type that ACCOUNTS names for this party and also knows its
 * document. A sale links on a customer's account but not on a supplier's, and an entry without a
 * document shows its plain reference or a dash.
 */
function Reference({ party, line }: { party: LedgerParty; line: AccountLine }) {
  const { type, refNo, documentId } = line;
  const { document } = ACCOUNTS[party];
  if (type !== document.type || !documentId) {
    return refNo ? <LongText>{readableId(refNo)}</LongText> : "—";
  }
  // The id goes into a query string, so it is encoded: a character such as & would otherwise cut
  // it short.
  return (
    <Link to={`${document.address}${encodeURIComponent(documentId)}`} className="text-accent hover:underline">
      {refNo || documentId}
    </Link>
  );
}

/**
 * The sign is dropped and a balance below zero is marked CR instead, so -50 reads as 50 CR.
 */
function Balance({ line: { balance } }: { line: AccountLine }) {
  return (
    <span className="font-semibold">
      {rupees(Math.abs(balance))}
      {balance < 0 && <small className="ml-1 text-good">CR</small>}
    </span>
  );
}
