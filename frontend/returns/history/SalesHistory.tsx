/*
 * Puts the sales history page together: `useSalesHistory` supplies the filters, the bills found,
 * the totals and the returns, and the components here display them. Filter changes go back into
 * that hook, whose results then reach the table, the totals and the notified-rate report. The page
 * itself keeps only which bill is opened, while `useKissanPanel` supplies the panel's switch.
 * Viewing, printing and returning are passed to `salesColumns` as callbacks.
 */
import { Banknote, History, Landmark, RotateCcw, ShoppingCart, Tag } from "lucide-react";
import { useState } from "react";
import { useNavigate } from "react-router";
import { localDay } from "../../../shared/day/businessDay";
import { sameId } from "../../../shared/ids";
import { useAuth } from "../../core/auth";
import type { TimedSale } from "../../core/providers/orders";
import { useBusinessType } from "../../core/settings";
import { formatMoney } from "../../core/text/rupees";
import { Button, DataTable, EmptyState, ErrorLine, Page, PaginationBar, StatCard, useFeatureGuard } from "../../kit";
import { ExportButtons, orSayUnprinted, printOrderReceipt, useTableExport } from "../../printing";
import { KissanCardButton } from "./KissanCardButton";
import { KissanCardPanel } from "./KissanCardPanel";
import { NotifiedRateReport } from "./NotifiedRateReport";
import { OrderDetailModal } from "./OrderDetailModal";
import { SalesFilters } from "./SalesFilters";
import { SearchAllDates } from "./SearchAllDates";
import { salesColumns } from "./salesColumns";
import { salesHistoryCsv } from "./salesHistoryCsv";
import { type useBills, useCurrentBill } from "./useBills";
import { useKissanPanel } from "./useKissanPanel";
import { useSalesHistory } from "./useSalesHistory";

const PAGE = "Sales History";

/** The sales of any days, with what they came to after returns. */
export function SalesHistory() {
  const history = useSalesHistory();
  // `returns` covers more than one bill, so it is narrowed with `sameId` before it reaches the
  // popup, which adds up whatever refunds it is given.
  const { bills, choice, returns, givenBackOf } = history;
  const [opened, open] = useState<TimedSale>();
  // The popup shows what `useCurrentBill` gives for the clicked sale, not the clicked object
  // itself. Closing sets `opened` back to undefined.
  const shown = useCurrentBill(opened);
  const may = useFeatureGuard(PAGE);
  const navigate = useNavigate();
  const isAgri = useBusinessType().id === "agri";
  const [isKissanOpen, openKissan] = useKissanPanel();
  // Filtering by this payment shows the panel whatever its own switch says. The panel then gets no
  // `onClose`, because closing it could not take effect while the filter stands.
  const isKissanChosen = choice.payment === "Kissan Card";

  const exportTable = useTableExport(PAGE);
  // Handed over as a function, so the bills are read only once an export asks for them. `readAll`
  // is used because `pageItems` holds just the page on screen. The day in the file name is the day
  // of the export, not of the chosen range.
  const table = async () => ({
    title: PAGE,
    filename: `sales-history-${localDay(new Date())}.csv`,
    csv: await salesHistoryCsv(bills.readAll()),
  });
  const print = (order: TimedSale) => may("print") && orSayUnprinted(printOrderReceipt(order));
  // Without the permission this is undefined, and `salesColumns` gets no return action. With it,
  // the action only leads to the POS page and passes no bill along.
  const toReturns = useAuth().posPermissions.canProcessReturn ? () => navigate("/pos") : undefined;
  const columns = salesColumns({ givenBackOf, onView: open, onPrint: print, onReturn: toReturns });

  return (
    <Page
      title={PAGE}
      subtitle="All completed transactions"
      actions={
        <>
          <KissanCardButton isOpen={isKissanOpen || isKissanChosen} onClick={() => openKissan(!isKissanOpen)} />
          <ExportButtons disabled={!history.figures} onExport={(format) => exportTable(format, table)} />
        </>
      }
    >
      <ErrorLine>{bills.error}</ErrorLine>
      {isAgri && (isKissanOpen || isKissanChosen) && (
        <KissanCardPanel onClose={isKissanChosen ? undefined : () => openKissan(false)} />
      )}
      {choice.isAboveRate && <NotifiedRateReport orders={bills.found} />}
      <Figures figures={history.figures} />
      <SalesFilters {...history} />
      <DataTable
        label={PAGE}
        columns={columns}
        rows={bills.pageItems}
        rowKey={({ id }) => id}
        onOpen={(order) => open(order)}
        empty={<NoSales {...bills} {...history} onSell={() => navigate("/pos")} />}
      />
      {bills.total > 0 ? (
        <PaginationBar pages={bills} itemLabel="orders" />
      ) : (
        <p className="text-page-muted">Showing 0–0 of 0 orders</p>
      )}
      {shown && (
        <OrderDetailModal
          order={shown}
          orderReturns={returns.filter(({ originalOrderId }) => sameId(originalOrderId, shown.id))}
          onClose={() => open(undefined)}
        />
      )}
    </Page>
  );
}

/**
 * Missing figures show as "…", so that they are not mistaken for a real 0: a total of 0 is still
 * formatted as money. Returns skips the money format, and its `??` likewise lets 0 through.
 */
function Figures({ figures }: Pick<ReturnType<typeof useSalesHistory>, "figures">) {
  const money = (rupees?: number) => (rupees === undefined ? "…" : formatMoney(rupees));
  return (
    <section aria-label="Totals" className="grid grid-cols-4 gap-2.5">
      <StatCard Icon={Banknote} tone="emerald" label="Total Sales" value={money(figures?.total)} />
      <StatCard Icon={Landmark} tone="blue" label="Tax Collected" value={money(figures?.tax)} />
      <StatCard Icon={Tag} tone="amber" label="Discounts" value={money(figures?.discounts)} />
      <StatCard Icon={RotateCcw} tone="red" label="Returns" value={figures?.returned ?? "…"} />
    </section>
  );
}

/**
 * The order of the checks matters: loading, searching and failure each come before any claim that
 * there are no sales. The caller spreads `bills` first and `history` second, so a field found in
 * both would be taken from `history`.
 */
function NoSales({
  loading,
  isSearching,
  isEmpty,
  error,
  range,
  onSell,
}: Pick<ReturnType<typeof useBills>, "loading" | "isSearching" | "error"> &
  Pick<ReturnType<typeof useSalesHistory>, "isEmpty" | "range"> & { onSell(): void }) {
  if (loading) return <EmptyState icon={History} title="Loading older sales…" />;
  if (isSearching) return <EmptyState icon={History} title="Searching…" />;
  // What could not be read is no empty list.
  if (error) return null;
  // Sales exist but none fit the filters, so a wider search is offered instead of the way to POS.
  // `SearchAllDates` renders nothing when the range has neither a start nor an end, as there is
  // nothing left to widen.
  if (!isEmpty) {
    const action = <SearchAllDates range={range} />;
    return <EmptyState icon={History} title="No orders match your filters." action={action} />;
  }
  return (
    <EmptyState
      icon={History}
      title="No sales yet. Complete a sale from POS to see it here."
      action={
        <Button variant="main" icon={ShoppingCart} onClick={onSell}>
          Go to POS
        </Button>
      }
    />
  );
}
