/*
 * Shows the account of the supplier named in the route and lets the user add entries to it.
 * SupplierLedger looks the supplier up and hands it to Account, or shows NoSupplier. Account reads
 * the rows once and shares them between the history and the schemes, while new entries go through
 * `shop.perform`. One `blocked` value from the shop holds back the actions, the history and the
 * entry dialog together.
 */
import { BookPlus, Truck } from "lucide-react";
import { useNavigate, useParams } from "react-router";
import type { AccountEntry } from "../../../shared/events/ledgerEntry";
import { recordSupplierEntry } from "../../../shared/events/supplierAccount";
import { useAuth } from "../../core/auth";
import { type SupplierSummary, useSuppliers } from "../../core/providers/suppliers";
import { useBusinessType } from "../../core/settings";
import { useShop } from "../../core/shopServer/useShop";
import { showToast } from "../../core/showToast";
import { formatPhone } from "../../core/text/phones";
import { AccountActions, AccountEntryDialog, AccountHistory, useAccount, usePaymentNotice } from "../../customers";
import { Button, DottedTexts, EmptyState, Page, useFeatureGuard, useOpened } from "../../kit";
import { SupplierSchemes } from "./schemes/SupplierSchemes";

/** What the shop has bought from one supplier on credit, what it has paid, and what it still owes. */
export function SupplierLedger() {
  const { id = "" } = useParams();
  // The id from the address is compared strictly as text. The lookup runs at each drawing, so a
  // supplier that arrives later replaces the notice.
  const supplier = useSuppliers().find((known) => known.id === id);
  // What is chosen and asked here belongs to this supplier.
  return supplier ? <Account key={id} supplier={supplier} /> : <NoSupplier />;
}

/** The shop server books money that goes to a supplier, or comes back, as such. */
const SERVER_MONEY = { payment: "Payment", receipt: "Refund received" } as const;

/** The shop server may know the supplier: its line offers to ask again. */
function NoSupplier() {
  // The panel is shown here too, because without it a user who lands on this page before the
  // supplier has arrived could not ask for a refresh.
  const { panel } = useShop("purchases");
  return (
    <div className="page">
      {panel}
      <EmptyState icon={Truck} title="Supplier not found." />
    </div>
  );
}

/**
 * Hints for the entry dialog, one for each type. They tell what the entry leaves undone elsewhere,
 * such as stock or the Cash Book, so that the user enters it there.
 */
const ABOUT_TYPES = {
  opening: "The drawer doesn't count it.",
  purchase: "This adds nothing to stock: enter goods in Purchases.",
  sale: "The drawer doesn't count it.",
  payment: "This is cash from the drawer; for a payment by bank, choose Adjustment.",
  receipt: "Enter the money in the Cash Book too.",
  return: "This takes nothing out of stock: Stock Adjustment does that.",
  adjustment: "Enter a payment by bank in the Cash Book too, with the head Bank and the method Bank Transfer.",
};
/**
 * The spread must come first: the two texts below replace those for payment and receipt, and the
 * other five stay as they are.
 */
const ABOUT_SHARED_TYPES = {
  ...ABOUT_TYPES,
  payment: "This is cash from this PC's drawer; for a payment by bank, choose Adjustment.",
  receipt: "This PC's drawer counts it.",
};

/**
 * Everything below the lookup lives here, so that the `key` given by SupplierLedger can reset it
 * as a whole when the route changes to another supplier.
 */
function Account({ supplier }: { supplier: SupplierSummary }) {
  const { id, name } = supplier;
  const phone = formatPhone(supplier.phone);
  // Decides which hints the dialog shows and whether money types get the shop server's names.
  const { isShared } = useAuth();
  // The dialog is mounted only while `added` is set, so each opening starts with a fresh form. The
  // button passes an empty object merely to set it.
  const [added, add, close] = useOpened();
  const shop = useShop("purchases");
  const { blocked } = shop;
  const may = useFeatureGuard("Suppliers");
  const navigate = useNavigate();
  const account = useAccount("supplier", id);
  const noticeOf = usePaymentNotice();
  // The schemes are drawn for this business type only, and use the rows that `useAccount` has
  // already read.
  const isAgri = useBusinessType().id === "agri";

  // `supplierId` stands after the spread, so the entry can't name another supplier. A warning
  // comes back from an entry that did go through, and is therefore shown as a toast and not
  // thrown. A failure isn't caught here but passes to the dialog that called.
  const save = async (entry: AccountEntry) => {
    const warning = await shop.perform(recordSupplierEntry, { ...entry, supplierId: id }, close);
    if (warning) showToast.warning(warning);
  };

  // The panel is wrapped only when there is one, and is left out of a printed ledger.
  return (
    <Page
      title="Supplier Ledger"
      subtitle={<DottedTexts texts={[name, phone]} />}
      back={{ label: "Back to suppliers", onClick: () => navigate("/suppliers") }}
      actions={
        <>
          <AccountActions account={account} name={name} disabled={blocked} />
          <Button variant="main" icon={BookPlus} disabled={blocked} onClick={() => may("account") && add({})}>
            Add Transaction
          </Button>
        </>
      }
    >
      {shop.panel && <div className="print:hidden">{shop.panel}</div>}
      <AccountHistory account={account} heading={`Supplier Ledger — ${name}`} about={[phone]} isBlocked={blocked} />
      {isAgri && <SupplierSchemes supplier={supplier} rows={account.rows} shop={shop} />}
      {added && (
        <AccountEntryDialog
          party="supplier"
          aboutTypes={isShared ? ABOUT_SHARED_TYPES : ABOUT_TYPES}
          noticeOf={(entry) => (entry.type === "payment" ? noticeOf("out", entry) : "")}
          onSave={save}
          isBlocked={blocked}
          money={isShared ? SERVER_MONEY : undefined}
          onClose={close}
        />
      )}
    </Page>
  );
}
