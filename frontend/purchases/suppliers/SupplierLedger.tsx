import { BookPlus, Truck } from "lucide-react";
import { useState } from "react";
import { useNavigate, useParams } from "react-router";
import { useAuth } from "../../core/auth";
import { type SupplierSummary, useSuppliers } from "../../core/providers/suppliers";
import { useBusinessType } from "../../core/settings";
import { formatPhone } from "../../core/text/phones";
import { AccountActions, AccountEntryDialog, AccountHistory, useAccount } from "../../customers";
import { Button, EmptyState, Page, useFeatureGuard } from "../../kit";
import { useShopPurchases } from "../rules/useShopPurchases";
import { SupplierSchemes } from "./schemes/SupplierSchemes";
import { MONEY_TYPES, sendEntry } from "./supplierEntry";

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
  const { id, name } = supplier;
  const phone = formatPhone(supplier.phone);
  const isShared = useAuth().user?.multiCounter === true;
  const [isAdding, setAdding] = useState(false);
  const close = () => setAdding(false);
  const shop = useShopPurchases(isShared, close);
  const { blocked } = shop;
  const may = useFeatureGuard("Suppliers");
  const navigate = useNavigate();
  const account = useAccount("supplier", id);
  const isAgri = useBusinessType().id === "agri";

  return (
    <Page
      title="Supplier Ledger"
      subtitle={[name, phone].filter(Boolean).join(" · ")}
      back={{ label: "Back to suppliers", onClick: () => navigate("/suppliers") }}
      actions={
        <>
          <AccountActions account={account} name={name} disabled={blocked} />
          <Button variant="main" icon={BookPlus} disabled={blocked} onClick={() => may("account") && setAdding(true)}>
            Add Transaction
          </Button>
        </>
      }
    >
      {shop.panel && <div className="print:hidden">{shop.panel}</div>}
      <AccountHistory account={account} heading={`Supplier Ledger — ${name}`} about={[phone]} isBlocked={blocked} />
      {isAgri && <SupplierSchemes supplier={supplier} rows={account.rows} shop={isShared ? shop : null} />}
      {isAdding && (
        <AccountEntryDialog
          party="supplier"
          partyId={id}
          shared={
            isShared ? { send: (fields) => sendEntry(shop.supplier, id, fields), blocked, money: MONEY_TYPES } : null
          }
          onClose={close}
        />
      )}
    </Page>
  );
}
