/*
 * Lists the settlements page by page, each beside the sale it paid for. A settlement holds only
 * the invoice id, so the sales of the page in view are looked up and joined to it by that id. Rows
 * appear at once from the settlements; the sale's date and the farmer fill in when the sales
 * arrive.
 */
import { Landmark } from "lucide-react";
import { localDay } from "../../../shared/day/businessDay";
import type { KissanSettlement } from "../../../shared/records/kissanSettlement";
import type { TimedSale } from "../../core/providers/orders";
import { useSales } from "../../core/store/historyRange";
import { formatDate } from "../../core/text/format";
import { rupees } from "../../core/text/rupees";
import {
  Badge,
  type Column,
  DataTable,
  EmptyState,
  ErrorLine,
  LongText,
  PaginationBar,
  usePagination,
} from "../../kit";
import { farmerOf } from "./farmer";

/**
 * Also bounds how many sales are asked for at a time.
 */
const ON_PAGE = 200;

interface ReceivedLine {
  settlement: KissanSettlement;
  /** Missing until it was read. */
  sale?: TimedSale;
}

/** The bills that the bank has paid. */
export function ReceivedBills({ settlements }: { settlements: readonly KissanSettlement[] }) {
  const pages = usePagination(settlements, ON_PAGE);
  // Asks only for this page's ids; turning the page asks for others.
  const { orders, error } = useSales({ ids: pages.pageItems.map(({ invoiceId }) => invoiceId) });
  // The ids become strings because a settlement keeps its invoice id as one, and a Map wouldn't
  // match 12 with "12".
  const saleOf = new Map(orders.map((sale) => [String(sale.id), sale]));
  return (
    <>
      <ErrorLine>{error ?? ""}</ErrorLine>
      <DataTable
        label="Received from the bank"
        columns={COLUMNS}
        rows={pages.pageItems.map((settlement) => ({ settlement, sale: saleOf.get(settlement.invoiceId) }))}
        rowKey={({ settlement }) => settlement.id}
        empty={<EmptyState icon={Landmark} title="No Kissan Card money received yet." />}
      />
      {pages.pageCount > 1 && <PaginationBar pages={pages} itemLabel="bills" />}
    </>
  );
}

/**
 * Only the sale date and the farmer need the sale and show a dash without it. The rest, the amount
 * included, comes from the settlement as it was recorded.
 */
const COLUMNS: readonly Column<ReceivedLine>[] = [
  { key: "bill", title: "Bill", width: "8rem", cell: ({ settlement }) => settlement.invoiceId },
  { key: "day", title: "Sale date", width: "7rem", cell: ({ sale }) => (sale ? formatDate(localDay(sale.time)) : "—") },
  { key: "farmer", title: "Farmer", cell: ({ sale }) => <LongText>{farmerOf(sale).name}</LongText> },
  {
    key: "received",
    title: "Received on",
    width: "8rem",
    cell: ({ settlement }) => <Badge tone="good">{formatDate(settlement.receivedOn)}</Badge>,
  },
  { key: "reference", title: "Bank ref", width: "10rem", cell: ({ settlement }) => settlement.reference ?? "—" },
  { key: "by", title: "By", width: "9rem", cell: ({ settlement }) => settlement.user },
  { key: "amount", title: "Amount", width: "8rem", right: true, cell: ({ settlement }) => rupees(settlement.amount) },
];
