/*
 * Lists the current business day's sales with their net amounts and offers them for printing.
 * Orders and returns come from `useOrders`, and `recentSales` reduces them to `rows` and `total`.
 * The subtitle, the table, the total at the foot and the printed page all draw on that one result,
 * so they agree with each other. A new business day, order list or list of returns leads to a new
 * calculation.
 */
import { ArrowRight, Printer, ReceiptText, ShoppingCart } from "lucide-react";
import { useMemo } from "react";
import { Link, useNavigate } from "react-router";
import { saleStatus } from "../../../shared/sale/saleStatus";
import { useBusinessDay } from "../../core/providers/businessDayClient";
import { useOrders } from "../../core/providers/orders";
import { getShopProfile } from "../../core/settings";
import { showToast } from "../../core/showToast";
import { formatLongDay, formatTime, howMany } from "../../core/text/format";
import { rupees } from "../../core/text/rupees";
import { Badge, Button, type Column, DataTable, EmptyState, ErrorLine, Page, useAction } from "../../kit";
import { openHtmlWindow } from "../../printing";
import { customerText, type RecentSaleRow, recentSales } from "./recentSaleRows";
import { recentSalesHtml } from "./recentSalesHtml";

const TITLE = "Recent Sales";

/** The sales of the business day at what returns have left of them. */
export function RecentSales() {
  const { completedOrders, returns, loading, ready } = useOrders();
  const today = useBusinessDay();
  const { rows, total } = useMemo(
    () => recentSales(completedOrders, returns, today),
    [completedOrders, returns, today],
  );
  // `run` wraps the printing, and `busy` changes the button's text while the window is being
  // opened. The message given here is for a print that fails, and goes out as an error toast.
  const { busy, run } = useAction("Sales could not be printed.", showToast.error);
  const navigate = useNavigate();
  const day = formatLongDay(today);
  // Separates a failed read from a quiet day. While loading, neither the error nor the empty state
  // shows; loaded but not `ready` shows the error alone; only a finished, successful read may say
  // that there were no sales.
  const isUnread = !loading && !ready;

  // Prints the `rows` and `total` already on screen instead of reading them anew. The shop's name
  // is fetched at the click, so a changed profile needs no new render of this page.
  const printSales = () =>
    run(() => openHtmlWindow(recentSalesHtml({ shopName: getShopProfile().name, day, rows, total }), TITLE));

  return (
    <Page
      title={TITLE}
      subtitle={`${day} · ${howMany(rows.length, "sale")} · ${rupees(total)}`}
      back={{ label: "Back to dashboard", onClick: () => navigate("/") }}
      actions={
        <Link to="/sales-history" className="btn btn-quiet">
          Older sales in Sales History <ArrowRight aria-hidden />
        </Link>
      }
    >
      <ErrorLine>{isUnread ? "Sales and returns could not be loaded." : ""}</ErrorLine>
      <DataTable
        label={TITLE}
        columns={COLUMNS}
        rows={rows}
        rowKey={({ sale }) => sale.id}
        empty={!loading && ready && <NoSales onSell={() => navigate("/pos")} />}
      />
      <section aria-label="Sales total" className="card flex items-center gap-4 px-3.5 py-2.5">
        <Button icon={Printer} busy={busy} disabled={!busy && rows.length === 0} onClick={printSales}>
          {busy ? "Opening..." : "Print / PDF"}
        </Button>
        <span className="ml-auto text-muted">Net total</span>
        <strong className="text-xl font-heavy">{rupees(total)}</strong>
      </section>
    </Page>
  );
}

function NoSales({ onSell }: { onSell(): void }) {
  return (
    <EmptyState
      icon={ReceiptText}
      title="No sales recorded today."
      action={
        <Button variant="main" icon={ShoppingCart} onClick={onSell}>
          Go to POS
        </Button>
      }
    />
  );
}

/**
 * Amount shows `netTotal`, not the sale's own total, so the column adds up to the net total at the
 * foot. Customer goes through `customerText`, which falls back to the number of items.
 */
const COLUMNS: readonly Column<RecentSaleRow>[] = [
  { key: "invoice", title: "Invoice", cell: ({ sale }) => <span className="font-mono">{sale.id}</span> },
  { key: "customer", title: "Customer", cell: customerText },
  { key: "time", title: "Time", width: "7rem", cell: ({ sale }) => formatTime(sale.time) },
  { key: "amount", title: "Amount", right: true, width: "9rem", cell: (row) => rupees(row.netTotal) },
  {
    key: "payment",
    title: "Payment",
    width: "9rem",
    // A sale without a payment method is shown as Cash. The capital letter is styling only; the
    // stored value stays as it is.
    cell: ({ sale }) => <span className="capitalize">{sale.paymentMethod || "Cash"}</span>,
  },
  {
    key: "status",
    title: "Status",
    width: "10rem",
    cell: ({ sale }) => <Badge tone={saleStatus(sale).tone}>{saleStatus(sale).label}</Badge>,
  },
];
