/*
 * Shows the page of one customer's account, chosen by the id in the route. `CustomerLedger` looks
 * the customer up, and `Account` reads the account once and hands it to the history, the season
 * credit and the reminder, while its rows also feed the instalments, so the panels agree with each
 * other. One dialog state decides between receiving a payment and adding an entry. An entry by
 * hand passes the check in `addEntry`, is filled in by the user, and goes through `saveEntry` to
 * `shop.perform`.
 */
import { BookPlus, HandCoins, UserX } from "lucide-react";
import { useMemo } from "react";
import { useNavigate, useParams } from "react-router";
import { type AccountEntry, NO_CREDIT_BY_HAND, recordCustomerEntry } from "../../../shared/events/ledgerEntry";
import type { LedgerEntry } from "../../../shared/records/ledger";
import { Refusal } from "../../../shared/refusal";
import { type InstallmentRow, installmentRows } from "../../../shared/sale/installments";
import { useAuth } from "../../core/auth";
import { useOrders } from "../../core/providers/orders";
import { useBusinessType } from "../../core/settings";
import { useShop } from "../../core/shopServer/useShop";
import { showToast } from "../../core/showToast";
import { Button, DottedTexts, EmptyState, Page, useFeatureGuard, useOpened, useWhileShown } from "../../kit";
import { AccountActions } from "../account/AccountActions";
import { AccountEntryDialog } from "../account/AccountEntryDialog";
import { AccountHistory } from "../account/AccountHistory";
import { useAccount } from "../account/useAccount";
import { usePaymentNotice } from "../account/usePaymentNotice";
import { ReceiveCustomerPayment } from "../payments/ReceiveCustomerPayment";
import { CustomerDetails } from "./CustomerDetails";
import { CustomerPaymentReminder } from "./CustomerPaymentReminder";
import { InstallmentPlans } from "./InstallmentPlans";
import { SeasonKhata } from "./SeasonKhata";
import { type LedgerCustomer, useLedgerCustomer } from "./useLedgerCustomer";

const SHARED_ENTRY = "Ledger entry only. Use Receive Payment for money collected, and POS for sales or returns.";
/**
 * Hints by entry type for a shared shop, where just these two types have one. `ABOUT_TYPES` takes
 * them over and adds those for a single PC, so a change here shows in both.
 */
const ABOUT_SHARED_TYPES = {
  payment: "Enter money that you hand back in the Cash Book too.",
  adjustment: "Correct a payment of today in Customers, under Collection, so that the drawer agrees too.",
};
/** On a single PC, a receipt is a payment like any other. */
const ABOUT_TYPES = {
  ...ABOUT_SHARED_TYPES,
  opening: "The drawer doesn't count it.",
  purchase: "The drawer doesn't count it.",
  sale: "This takes nothing from stock: sell goods in POS.",
  receipt: "The drawer counts it.",
  return: "This puts nothing back into stock: take goods back in POS.",
};

/** One customer's account: what was bought on credit, what was paid, and what is still owed. */
export function CustomerLedger() {
  // A route without an id gives an empty string, so the lookup gets a string either way.
  const { id = "" } = useParams();
  const customer = useLedgerCustomer(id);
  // What is chosen and asked here belongs to this customer.
  if (customer) return <Account key={id} customer={customer} />;
  return <EmptyState icon={UserX} title="Customer not found." />;
}

/**
 * Is drawn only once the customer is found, so its hooks can use the customer's fields without
 * checking for a missing record.
 */
function Account({ customer }: { customer: LedgerCustomer }) {
  const { id, name, customerCode, phone, status, address, city } = customer;
  const { isShared, user } = useAuth();
  // Holds which dialog is open as one value, so the payment and the entry dialog can't stand open
  // together.
  const [dialog, open, close] = useOpened<{ of: "payment" | "entry" }>();
  const shop = useShop("accounts");
  const may = useFeatureGuard("Customers");
  const navigate = useNavigate();
  const account = useAccount("customer", id);
  const noticeOf = usePaymentNotice();
  // Works from the same rows as the history, so a payment that reaches the account also changes
  // what is unpaid here.
  const installments = useInstallments(id, account.rows);
  const isAgri = useBusinessType().id === "agri";

  // Decides who gets to the entry dialog. With shared accounts it takes an administrator and a
  // shop that isn't blocked, and others get a message instead. On a single PC the dialog opens
  // without this check, and the limit for cashiers is applied in `saveEntry`, where the type and
  // side are known.
  const addEntry = () => {
    if (isShared && (user?.role !== "admin" || shop.blocked)) {
      showToast.error("Only the server administrator may add shared ledger entries after refresh.");
    } else open({ of: "entry" });
  };
  const saveEntry = async (entry: AccountEntry) => {
    // On a single PC a cashier may credit an account only with a receipt. A credit of type
    // adjustment is refused, while a credit receipt or a debit goes on. The throw comes before
    // `perform`, so a refused entry is never handed over for recording.
    if (!isShared && user?.role === "cashier" && entry.side === "credit" && entry.type !== "receipt") {
      throw new Refusal(NO_CREDIT_BY_HAND);
    }
    // The customer and the user's name stand after the spread, so they win over fields of the same
    // name in the entry. "Staff" is recorded for a user without a name.
    await shop.perform(recordCustomerEntry, { ...entry, customerId: id, userName: user?.name || "Staff" }, close);
  };

  return (
    <Page
      title="Customer Ledger"
      subtitle={<DottedTexts texts={[customerCode, name, phone]} />}
      back={{ label: "Back to customers", onClick: () => navigate("/customers") }}
      actions={
        <>
          <CustomerPaymentReminder customer={customer} balance={account.balance} />
          <AccountActions account={account} name={name} />
          <Button icon={BookPlus} onClick={addEntry}>
            Add Transaction
          </Button>
          <Button
            variant="main"
            icon={HandCoins}
            data-shortcut-action="customers.payment"
            onClick={() => may("account") && open({ of: "payment" })}
          >
            Receive Payment
          </Button>
        </>
      }
    >
      {shop.panel && <div className="print:hidden">{shop.panel}</div>}
      <CustomerDetails customer={customer} />
      <AccountHistory
        account={account}
        heading={`Customer Ledger — ${name}`}
        about={[[customerCode, phone, status].filter(Boolean).join(" · "), [address, city].filter(Boolean).join(", ")]}
      />
      {/* What is longer than the window scrolls past the page's own edge, and brings one along. */}
      <div className="-mb-3 flex flex-col gap-2.5 pb-3 empty:hidden print:hidden">
        {isAgri && <SeasonKhata customer={customer} account={account} shop={shop} />}
        <InstallmentPlans customer={customer} balance={account.balance} rows={installments} />
      </div>
      {dialog?.of === "payment" && <ReceiveCustomerPayment customerId={id} customerName={name} onClose={close} />}
      {dialog?.of === "entry" && (
        <AccountEntryDialog
          party="customer"
          note={isShared ? SHARED_ENTRY : undefined}
          aboutTypes={isShared ? ABOUT_SHARED_TYPES : ABOUT_TYPES}
          noticeOf={(entry) => (entry.type === "receipt" && !isShared ? noticeOf("in", entry) : "")}
          isBlocked={shop.blocked}
          onSave={saveEntry}
          onClose={close}
        />
      )}
    </Page>
  );
}

/** All instalments of one customer, with what is still to be paid of each; `rows` is the customer's account. */
function useInstallments(customerId: string, rows: readonly LedgerEntry[]): readonly InstallmentRow[] {
  const { completedOrders, returns } = useWhileShown(useOrders());
  // The rows are worked out again only when the orders, the returns, the account or the customer
  // change, and not each time a dialog opens or closes.
  return useMemo(() => {
    // The id from the route is text, so the sale's id is turned into text too: a sale with the
    // number 12 would otherwise not match "12". Sales without an instalment plan are left out
    // here.
    const sales = completedOrders.filter((sale) => sale.installment && String(sale.customerId) === customerId);
    return installmentRows(sales, rows, returns);
  }, [completedOrders, returns, rows, customerId]);
}
