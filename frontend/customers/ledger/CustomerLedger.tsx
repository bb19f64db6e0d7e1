import { BookPlus, HandCoins, Printer, UserX } from "lucide-react";
import { useState } from "react";
import { useNavigate, useParams } from "react-router";
import { useAuth } from "../../core/auth";
import { useBusinessType } from "../../core/settings";
import { useShopCustomers } from "../../core/shopServer/counterQueue";
import { showToast } from "../../core/showToast";
import {
  Button,
  ClearFilterButton,
  DateRangeFilter,
  EmptyState,
  FilterBar,
  Page,
  useFeatureGuard,
} from "../../frame/kit";
import { ExportButtons, type ExportFormat, exportCsvPdf, saveFile } from "../../printing";
import { ReceiveCustomerPayment } from "../payments/ReceiveCustomerPayment";
import { AccountTotals } from "./AccountTotals";
import { accountCsv } from "./accountView";
import { CustomerDetails } from "./CustomerDetails";
import { CustomerPaymentReminder } from "./CustomerPaymentReminder";
import { EntryDialog } from "./EntryDialog";
import { InstallmentPlans } from "./InstallmentPlans";
import { LedgerTable } from "./LedgerTable";
import { SeasonKhata } from "./SeasonKhata";
import { type LedgerCustomer, useCustomerLedger, useLedgerCustomer } from "./useCustomerLedger";
import { useInstallments } from "./useInstallments";

const PAGE = "Customers";

/** One customer's account: what was bought on credit, what was paid, and what is still owed. */
export function CustomerLedger() {
  const { id = "" } = useParams();
  const customer = useLedgerCustomer(id);
  // What is chosen and asked here belongs to this customer.
  if (customer) return <Account key={id} customer={customer} />;
  return <EmptyState icon={UserX} title="Customer not found." />;
}

function Account({ customer }: { customer: LedgerCustomer }) {
  const { id, name, customerCode, phone } = customer;
  const { user } = useAuth();
  const isShared = user?.multiCounter === true;
  const [dialog, open] = useState<"payment" | "entry" | null>(null);
  const close = () => open(null);
  const shop = useShopCustomers(isShared, close);
  const may = useFeatureGuard(PAGE);
  const navigate = useNavigate();
  const account = useCustomerLedger(id);
  const installments = useInstallments(id, account.rows);
  const isAgri = useBusinessType().id === "agri";
  const { from, to, setPreset } = account.range;
  const days = [from && `From ${from}`, to && `To ${to}`].filter(Boolean).join(" — ");

  const addEntry = () => {
    if (isShared && (user.role !== "admin" || shop.blocked)) {
      showToast.error("Only the server administrator may add shared ledger entries after refresh.");
    } else open("entry");
  };
  const exportLines = async (format: ExportFormat) => {
    if (!may("export")) return;
    const csv = accountCsv(account.view.lines);
    if (format === "pdf") await exportCsvPdf(csv, `Customer Ledger - ${name}`, PAGE);
    else saveFile(`customer-ledger-${id}.csv`, new Blob([csv], { type: "text/csv;charset=utf-8" }));
  };

  return (
    <Page
      title="Customer Ledger"
      subtitle={[customerCode, name, phone].filter(Boolean).join(" · ")}
      back={{ label: "Back to customers", onClick: () => navigate("/customers") }}
      actions={
        <>
          <CustomerPaymentReminder customer={customer} balance={account.balance} />
          <ExportButtons onExport={exportLines} />
          <Button icon={Printer} onClick={() => may("print") && window.print()}>
            Print
          </Button>
          <Button icon={BookPlus} onClick={addEntry}>
            Add Transaction
          </Button>
          <Button
            variant="main"
            icon={HandCoins}
            data-shortcut-action="customers.payment"
            onClick={() => may("account") && open("payment")}
          >
            Receive Payment
          </Button>
        </>
      }
    >
      {shop.panel && <div className="print:hidden">{shop.panel}</div>}
      <PrintedHeading customer={customer} days={days} />
      <CustomerDetails customer={customer} />
      <AccountTotals {...account.view} />
      <FilterBar>
        <DateRangeFilter {...account.range} />
        <ClearFilterButton active={days !== ""} onClick={() => setPreset("all")}>
          Clear
        </ClearFilterButton>
      </FilterBar>
      <div className="flex items-baseline justify-between text-page-ink">
        <h2 className="font-strong">Transaction History</h2>
        <span className="text-page-muted print:hidden">{days}</span>
      </div>
      <LedgerTable lines={account.view.lines} none={account.loading ? "Loading…" : "No transactions found."} />
      {/* What is longer than the window scrolls past the page's own edge, and brings one along. */}
      <div className="-mb-3 flex flex-col gap-2.5 pb-3 empty:hidden print:hidden">
        {isAgri && <SeasonKhata customer={customer} account={account} shop={shop} />}
        <InstallmentPlans customer={customer} balance={account.balance} rows={installments} />
      </div>
      {dialog === "payment" && <ReceiveCustomerPayment customerId={id} customerName={name} onClose={close} />}
      {dialog === "entry" && <EntryDialog customerId={id} submit={shop.submit} onClose={close} />}
    </Page>
  );
}

/** On paper the account says by itself whose it is. */
function PrintedHeading({ customer, days }: { customer: LedgerCustomer; days: string }) {
  const { name, customerCode, phone, status, address, city } = customer;
  return (
    <div className="hidden print:block">
      <h1 className="page-title">{`Customer Ledger — ${name}`}</h1>
      <p>{[customerCode, phone, status].filter(Boolean).join(" · ")}</p>
      <p>{[address, city].filter(Boolean).join(", ")}</p>
      <p>{days}</p>
    </div>
  );
}
