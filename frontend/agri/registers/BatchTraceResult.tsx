/*
 * Shows the movements of one batch, page by page, with a line of totals above them. The batch is
 * the whole question, so the file is asked for with empty dates. The rows and the totals come from
 * the same paged answer, and the columns only format them.
 */
import { Route } from "lucide-react";
import type { TraceRow } from "../../../shared/agri/registerRows";
import type { BatchTrace } from "../../../shared/bridge/figureMethods";
import { grouped } from "../../../shared/money/grouped";
import { formatDate } from "../../core/text/format";
import { Badge, type Column, EmptyState, LongText } from "../../kit";
import { PagedRegister, usePagedAnswer } from "../../reports";
import { orDash } from "./registerText";

/** From whom a batch came, and who has bought of it. */
export function BatchTraceResult({ batch }: { batch: string }) {
  const answer = usePagedAnswer("batchTrace", { batch });
  // There are no figures until an answer has come, and the note stays empty till then.
  const { value } = answer.figures;
  return (
    <PagedRegister
      {...answer}
      title={`Batch ${batch}`}
      note={value ? traceText(value) : ""}
      file={{ name: "Batch Trace", batch, from: "", to: "" }}
      waiting="Loading sales history…"
      columns={COLUMNS}
      empty={<EmptyState icon={Route} title="No purchase or sale found for this batch." />}
      itemLabel="movements"
    />
  );
}

/**
 * With 2 packs, 40 received and 25 sold to 3 buyers it reads "2 pack(s) · received 40 · sold 25 to
 * 3 buyer(s)".
 */
const traceText = ({ packs, received, sold, buyers }: BatchTrace): string =>
  `${packs} pack(s) · received ${grouped(received)} · sold ${grouped(sold)} to ${buyers} buyer(s)`;

/**
 * Standing below the component is fine, since it is read only when the component renders, after
 * the module has loaded.
 */
const COLUMNS: readonly Column<TraceRow>[] = [
  {
    key: "direction",
    title: "Direction",
    width: "6rem",
    // Only "Received" gets the good tone; any other direction is neutral.
    cell: ({ direction }) => <Badge tone={direction === "Received" ? "good" : "neutral"}>{direction}</Badge>,
  },
  { key: "date", title: "Date", width: "6.5rem", cell: ({ date }) => formatDate(date) },
  { key: "party", title: "Supplier / buyer", cell: ({ party }) => <LongText>{orDash(party)}</LongText> },
  { key: "bill", title: "Bill / invoice", width: "8rem", gives: true, cell: ({ bill }) => orDash(bill) },
  { key: "cnic", title: "CNIC", width: "9rem", cell: ({ cnic }) => orDash(cnic) },
  {
    key: "village",
    title: "Village",
    width: "8rem",
    gives: true,
    cell: ({ village }) => <LongText>{orDash(village)}</LongText>,
  },
  { key: "phone", title: "Phone", width: "8rem", cell: ({ phone }) => orDash(phone) },
  { key: "product", title: "Product", cell: ({ product }) => <LongText>{product}</LongText> },
  { key: "quantity", title: "Qty", width: "4.5rem", right: true, cell: (row) => grouped(row.quantity) },
];
