/*
 * Shows what was bought in a period: four cards, a register of the documents and the spend by
 * supplier. All of it comes from one answer for the period. The cards keep received and pending
 * values apart, and the spend by supplier counts received goods alone, while the register also
 * lists cancelled documents. Only the register is paged, and it does so over rows that are already
 * here.
 */
import { CircleCheck, Clock, PackageSearch, Truck, Wallet } from "lucide-react";
import type { PurchaseRow } from "../../../shared/bridge/figureMethods";
import { grouped } from "../../../shared/money/grouped";
import type { ReportPeriod } from "../../../shared/reports/reportFile";
import { formatMoney, rupees } from "../../core/text/rupees";
import {
  Badge,
  Card,
  type Column,
  DataTable,
  EmptyState,
  LongText,
  PaginationBar,
  StatCard,
  usePagination,
} from "../../kit";
import { Answered } from "../Answered";
import { Panel } from "../Panel";
import { ShareList } from "../ShareList";
import { useAnswer } from "../useAnswer";
import type { ReportExport } from "../useReportExport";

const PAGE_SIZE = 20;
/**
 * The most suppliers that the spend list shows. The card for suppliers gives the full count, so it
 * can be higher than the number of bars.
 */
const SUPPLIERS = 8;

/** What the shop has bought in a period, and from whom. */
export function PurchaseReport({ period, onExport }: { period: ReportPeriod; onExport: ReportExport }) {
  return (
    <Answered figures={useAnswer("purchases", period)}>
      {(figures) => (
        <>
          <section aria-label="Purchases" className="grid grid-cols-4 gap-2.5">
            <StatCard Icon={Wallet} tone="emerald" label="Received spend" value={formatMoney(figures.receivedValue)} />
            <StatCard
              Icon={CircleCheck}
              tone="blue"
              label="Received purchases"
              value={grouped(figures.receivedCount)}
            />
            <StatCard Icon={Clock} tone="amber" label="Pending value" value={formatMoney(figures.pendingValue)} />
            <StatCard Icon={Truck} tone="slate" label="Suppliers" value={grouped(figures.supplierCount)} />
          </section>
          <div className="report-split">
            <Panel
              title="Purchase register"
              note="Received, pending, and cancelled documents"
              onExport={(format) => onExport({ name: "Purchase Summary", ...period }, format)}
            >
              <PurchaseRegister rows={figures.purchases} />
            </Panel>
            <Card title="Received spend by supplier" className="self-start">
              <SupplierSpend suppliers={figures.receivedBySupplier} />
            </Card>
          </div>
        </>
      )}
    </Answered>
  );
}

function SupplierSpend({ suppliers }: { suppliers: readonly { id: string; name: string; total: number }[] }) {
  // Bars are measured against the biggest supplier and not against the sum: 8,000 and 2,000 give
  // 100 and 25. The first entry is taken as the biggest, so the list has to come sorted by total,
  // highest first. The floor of 1 keeps the division from running into 0 when the first total is
  // 0.
  const highest = Math.max(1, suppliers[0]?.total ?? 0);
  if (suppliers.length === 0) return <p className="text-muted">No received purchases in this date range.</p>;
  return (
    <ShareList
      label="Received spend by supplier"
      rows={suppliers.slice(0, SUPPLIERS).map(({ id, name, total }) => ({
        key: id,
        name,
        amount: formatMoney(total),
        percent: (100 * total) / highest,
      }))}
    />
  );
}

/**
 * A component of its own because usePagination is a hook, and the rows exist only inside the
 * function that Answered calls. The hook cannot be called there.
 */
function PurchaseRegister({ rows }: { rows: readonly PurchaseRow[] }) {
  // Cuts the rows into pages of 20, so 45 purchases make three pages, the last with 5. The table
  // gets the current page alone, and the bar below moves through the rest.
  const pages = usePagination(rows, PAGE_SIZE);
  return (
    <>
      <DataTable
        label="Purchase register"
        columns={COLUMNS}
        rows={pages.pageItems}
        rowKey={({ id }) => id}
        empty={<EmptyState icon={PackageSearch} title="No purchases in this date range." />}
      />
      <PaginationBar pages={pages} itemLabel="purchases" />
    </>
  );
}

/**
 * Any status that is not named here, such as a cancelled one, falls back to the tone "bad" in the
 * column below. A new status would therefore look like a failure until it is added.
 */
const TONES: Partial<Record<string, "good" | "warn">> = { Received: "good", Pending: "warn" };

/**
 * Read only at rendering, so it may stand below the components. Amounts and quantities are set to
 * the right, which lines up their digits.
 */
const COLUMNS: readonly Column<PurchaseRow>[] = [
  { key: "date", title: "Date", width: "6.5rem", cell: ({ date }) => date },
  {
    key: "invoice",
    title: "Invoice",
    width: "7rem",
    gives: true,
    cell: ({ invoice }) => <LongText>{invoice}</LongText>,
  },
  { key: "supplier", title: "Supplier", cell: ({ supplier }) => <LongText>{supplier}</LongText> },
  { key: "items", title: "Items", width: "5rem", right: true, cell: ({ quantity }) => grouped(quantity) },
  { key: "cost", title: "Total cost", width: "8rem", right: true, cell: ({ totalCost }) => rupees(totalCost) },
  {
    key: "status",
    title: "Status",
    width: "6.5rem",
    cell: ({ status }) => <Badge tone={TONES[status] ?? "bad"}>{status}</Badge>,
  },
];
