import { BookPlus, HandCoins, PackagePlus, Printer, Scale, Truck } from "lucide-react";
import { useMemo, useState } from "react";
import { useNavigate, useParams } from "react-router";
import { useAuth } from "../../core/auth";
import { useLedger } from "../../core/providers/ledger";
import { type SupplierSummary, useSuppliers } from "../../core/providers/parties";
import { useBusinessType } from "../../core/settings";
import { formatPhone } from "../../core/text/phones";
import type { AccountView } from "../../customers";
import {
  Button,
  ClearFilterButton,
  DateRangeFilter,
  EmptyState,
  FilterBar,
  Page,
  StatCard,
  useDateRange,
  useFeatureGuard,
  useWhileShown,
} from "../../frame/kit";
import { ExportButtons, type ExportFormat, exportCsvPdf, saveFile } from "../../printing";
import { useShopPurchases } from "../rules/useShopPurchases";
import { rupees } from "../rupees";
import { SupplierEntryDialog } from "./SupplierEntryDialog";
import { SupplierLedgerTable } from "./SupplierLedgerTable";
import { SupplierSchemes } from "./schemes/SupplierSchemes";
import { supplierAccount, supplierCsv } from "./supplierAccount";

const PAGE = "Suppliers";

/** What the shop has bought from one supplier on credit, what it has paid, and what it still owes. */
export function SupplierLedger() {
  const { id = "" } = useParams();
  const supplier = useSuppliers().find((known) => known.id === id);
  // What is chosen and asked here belongs to this supplier.
  return supplier ? <Account key={id} supplier={supplier} /> : <NoSupplier />;
}

/** The shop server may know the supplier: its line offers to ask again. */
function NoSupplier() {
  const { panel } = useShopPurchases(useAuth().user?.multiCounter === true);
  return (
    <div className="page">
      {panel}
      <EmptyState icon={Truck} title="Supplier not found." />
    </div>
  );
}

function Account({ supplier }: { supplier: SupplierSummary }) {
  const { id, name, phone } = supplier;
  const isShared = useAuth().user?.multiCounter === true;
  const [isAdding, setAdding] = useState(false);
  const close = () => setAdding(false);
  const shop = useShopPurchases(isShared, close);
  const may = useFeatureGuard(PAGE);
  const navigate = useNavigate();
  const { txnsFor, loading } = useWhileShown(useLedger());
  const range = useDateRange();
  const { from, to } = range;
  const rows = txnsFor("supplier", id);
  const view = useMemo(() => supplierAccount(rows, from, to), [rows, from, to]);
  const isAgri = useBusinessType().id === "agri";
  const days = [from && `From ${from}`, to && `To ${to}`].filter(Boolean).join(" — ");

  const exportLines = async (format: ExportFormat) => {
    if (!may("export")) return;
    const csv = supplierCsv(view.lines);
    if (format === "pdf") await exportCsvPdf(csv, `Supplier Ledger - ${name}`, PAGE);
    else saveFile(`supplier-ledger-${id}.csv`, new Blob([csv], { type: "text/csv" }));
  };

  return (
    <Page
      title="Supplier Ledger"
      subtitle={[name, formatPhone(phone)].filter(Boolean).join(" · ")}
      back={{ label: "Back to suppliers", onClick: () => navigate("/suppliers") }}
      actions={
        <>
          <ExportButtons disabled={shop.blocked} onExport={exportLines} />
          <Button icon={Printer} disabled={shop.blocked} onClick={() => may("print") && window.print()}>
            Print
          </Button>
          <Button
            variant="main"
            icon={BookPlus}
            disabled={shop.blocked}
            onClick={() => may("account") && setAdding(true)}
          >
            Add Transaction
          </Button>
        </>
      }
    >
      {shop.panel && <div className="print:hidden">{shop.panel}</div>}
      <div className="hidden print:block">
        <h1 className="page-title">{`Supplier Ledger — ${name}`}</h1>
        <p>{formatPhone(phone)}</p>
        <p>{days}</p>
      </div>
      <AccountTotals {...view} />
      <div inert={shop.blocked}>
        <FilterBar>
          <DateRangeFilter {...range} />
          <ClearFilterButton active={days !== ""} onClick={() => range.setPreset("all")}>
            Clear
          </ClearFilterButton>
        </FilterBar>
      </div>
      <div className="flex items-baseline justify-between text-page-ink">
        <h2 className="font-strong">Transaction History</h2>
        <span className="text-page-muted print:hidden">{days}</span>
      </div>
      <SupplierLedgerTable lines={view.lines} none={loading ? "Loading…" : "No transactions found."} />
      {isAgri && <SupplierSchemes supplier={supplier} rows={rows} shop={isShared ? shop : null} />}
      {isAdding && <SupplierEntryDialog supplierId={id} shop={isShared ? shop : null} onClose={close} />}
    </Page>
  );
}

/** The sums of the shown lines, and where the account stands after the last. */
function AccountTotals({ debit, credit, closing }: AccountView) {
  const side = (closing > 0 && " DR") || (closing < 0 && " CR") || "";
  return (
    <section aria-label="Totals" className="grid grid-cols-3 gap-2.5 print:hidden">
      <StatCard Icon={HandCoins} tone="emerald" label="Total Debit (Payments)" value={rupees(debit)} />
      <StatCard Icon={PackagePlus} tone="red" label="Total Credit (Purchases)" value={rupees(credit)} />
      <StatCard
        Icon={Scale}
        tone={closing > 0 ? "amber" : "slate"}
        label="Closing Balance"
        value={`${rupees(Math.abs(closing))}${side}`}
      />
    </section>
  );
}
