import { User, X } from "lucide-react";
import { useState } from "react";
import type { CustomerSalesConfig } from "../../../shared/records/settings";
import { useAuth } from "../../core/auth";
import { useLedger } from "../../core/providers/ledger";
import { useCustomerSalesSettings } from "../../core/settings";
import { useShopCustomers } from "../../core/shopServer/counterQueue";
import { rupees } from "../../core/text/rupees";
import { IconButton } from "../../kit";
import { type CustomerAccountDraft, useSaleDraft } from "../screen/saleDraft";
import { CreditOptions } from "./CreditOptions";
import { CustomerSearch } from "./CustomerSearch";
import { accountOf, type ChosenCustomer, type ShopCustomers } from "./customerChoice";
import { ReceivePayment } from "./ReceivePayment";

interface Props {
  account: CustomerAccountDraft | null;
  setAccount(account: CustomerAccountDraft | null): void;
  /** What the customer has to pay; 0 while the cart is empty. */
  bill: number;
  cashier: string;
}

/** Who the bill is for, and whether it goes on the customer's account. */
export function CustomerAccountPanel({ account, setAccount, bill, cashier }: Props) {
  const { user, posPermissions } = useAuth();
  const settings = useCustomerSalesSettings();
  const [, setWholesale] = useSaleDraft("wholesale");
  const [isSearching, setSearching] = useState(false);
  /** A recovered change empties what was typed for it. */
  const [recoveries, setRecoveries] = useState(0);
  const isShared = user?.multiCounter === true;
  const shop = { ...useShopCustomers(isShared, () => setRecoveries((count) => count + 1)), isShared };
  if (!settings.customerSelection) return null;

  const choose = (customer: ChosenCustomer) => {
    setAccount(accountOf(customer));
    if (customer.dealer && posPermissions.canWholesale) setWholesale(true);
    setSearching(false);
  };

  return (
    <div className="grid grid-cols-1 gap-2">
      {shop.blocked && shop.panel}
      {account ? (
        <ChosenAccount
          key={`${account.customerId} ${recoveries}`}
          {...{ account, setAccount, bill, cashier, settings }}
          shop={shop}
        />
      ) : isSearching ? (
        <CustomerSearch key={recoveries} shop={shop} onChoose={choose} onClose={() => setSearching(false)} />
      ) : (
        <button type="button" className="control customer-button" onClick={() => setSearching(true)}>
          <User size={15} className="text-muted" aria-hidden />
          <span className="flex-1 text-left text-muted">Walk-in customer</span>
          {settings.creditSales && <span className="font-semibold text-accent">Credit</span>}
        </button>
      )}
    </div>
  );
}

interface ChosenProps extends Props {
  account: CustomerAccountDraft;
  settings: CustomerSalesConfig;
  shop: ShopCustomers;
}

function ChosenAccount({ account, setAccount, bill, cashier, settings, shop }: ChosenProps) {
  const { user, posPermissions } = useAuth();
  const due = useLedger().balanceFor("customer", account.customerId);
  const mayReceive = !user?.multiCounter || user.role === "admin" || posPermissions.canReceivePayment === true;
  return (
    <div className="grid grid-cols-1 gap-2 rounded-lg border border-input p-2.5">
      <div className="flex items-start gap-2">
        <User size={15} className="mt-0.5 flex-none text-accent" aria-hidden />
        <div className="min-w-0 flex-1">
          <p title={account.name} className="truncate font-strong">
            {account.name}
          </p>
          <p className="text-sm">
            {due > 0 ? (
              <span className="text-bad">{`owes ${rupees(due)}`}</span>
            ) : (
              <span className="text-good">no dues</span>
            )}
          </p>
        </div>
        <IconButton icon={X} label="Remove customer" className="size-6" onClick={() => setAccount(null)} />
      </div>
      {settings.creditSales && (
        <CreditOptions {...{ account, setAccount, bill, due }} mayCredit={posPermissions.canCreditSale === true} />
      )}
      {due > 0 && mayReceive && <ReceivePayment account={account} cashier={cashier} shop={shop} />}
    </div>
  );
}
