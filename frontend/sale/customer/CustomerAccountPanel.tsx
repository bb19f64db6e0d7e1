/*
 * Shows one of four things in the sale's customer area: the search, the chosen customer, a
 * question about a former customer, or the walk-in and credit buttons. What is shown depends on
 * the shared sale draft and the `account` prop, and an open search goes before the rest. Choosing
 * a customer fills the account, clears what belonged to the previous one, and then either lets a
 * stopped bill go on or moves the cursor. While a customer is shown, his details are renewed
 * whenever the stored customers change.
 */
import { User, X } from "lucide-react";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { sameId } from "../../../shared/ids";
import type { FormerCustomer } from "../../../shared/records/heldOrder";
import type { CustomerSalesConfig } from "../../../shared/records/settings";
import type { CustomerAccountDraft } from "../../../shared/sale/saleToBill";
import { useAuth } from "../../core/auth";
import { useLedger } from "../../core/providers/ledger";
import { useCustomerSalesSettings } from "../../core/settings";
import { type Shop, useShop } from "../../core/shopServer/useShop";
import { useStoredList } from "../../core/store/storedState";
import { rupees } from "../../core/text/rupees";
import { Button, IconButton } from "../../kit";
import { mayCustomerGo, STILL_ADDED } from "../checkout/checkSale";
import { TRY_AGAIN } from "../checkout/question";
import { chooseAnew } from "../draft/emptiedCart";
import { goodsHere } from "../draft/renewSale";
import { useSaleDraft, useSaleNow } from "../draft/saleDraft";
import { isBusy, waitForTurn } from "../screen/saveAlone";
import { endStop, stopNow } from "../screen/stop";
import { CreditOptions } from "./CreditOptions";
import { CustomerSearch } from "./CustomerSearch";
import { accountOf, type ChosenCustomer, withDetails } from "./customerChoice";
import { isCursorElsewhere } from "./isCursorElsewhere";
import { ReceivePayment } from "./ReceivePayment";

interface Props {
  account: CustomerAccountDraft | null;
  setAccount(account: CustomerAccountDraft | null): void;
  /** What the customer has to pay; 0 while the cart is empty. */
  bill: number;
  /** How much more it would be on credit. */
  moreOnCredit?: number;
  /** What of an exchange is worth more than the bill and was never paid, in rupees: it comes off the account. */
  broughtBack?: number;
  cashier: string;
  focusSearch(): void;
}

/** Who the bill is for, and whether it goes on the customer's account. */
export function CustomerAccountPanel(props: Props) {
  const { account, setAccount, bill, moreOnCredit, broughtBack, cashier, focusSearch } = props;
  const { posPermissions } = useAuth();
  const settings = useCustomerSalesSettings();
  const sale = useSaleNow();
  const [, setReceiving] = useSaleDraft("receiving");
  // Null while the search is closed, otherwise "cash" or "credit": the button that opened it
  // decides whether the chosen customer starts on credit.
  const [searchedFor, searchFor] = useSaleDraft("searchedFor");
  const [formerCustomer, setFormerCustomer] = useSaleDraft("formerCustomer");
  const [, setAdding] = useSaleDraft("addingCustomer");
  // Used as the key of `CustomerSearch`: a higher number mounts it afresh, and what was typed in
  // it is gone.
  const [recoveries, setRecoveries] = useState(0);
  const shop = useShop("accounts");
  const isPending = shop.pending !== null;
  // What was typed for a new customer is done with, wherever that was recovered: sent again, it would count twice.
  const isProfilePending = shop.pending?.kind === "profile";
  // The effect does nothing but return a cleanup, so the count rises when the pending profile
  // ends, not when it begins.
  useEffect(() => {
    if (isProfilePending) return () => setRecoveries((count) => count + 1);
  }, [isProfilePending]);

  const panel = useRef<HTMLDivElement>(null);
  // A counter rather than a flag, so that choosing twice in a row moves the cursor twice. It
  // starts at 0, which leaves the cursor alone when the panel first appears.
  const [choices, setChoices] = useState(0);
  // Runs after the chosen customer is rendered, since his Credit box doesn't exist before. If that
  // box is disabled or not shown, the cursor goes to the search that `focusSearch` stands for.
  const goOn = useEffectEvent(() => {
    if (isCursorElsewhere(panel.current)) return;
    const credit = panel.current?.querySelector<HTMLElement>("[role=checkbox]:enabled");
    if (credit) credit.focus();
    else focusSearch();
  });
  // With the cursor nowhere, a second Enter would complete the sale.
  useEffect(() => {
    if (choices > 0) goOn();
  }, [choices]);
  // Has to stay below the hooks: React needs the same hooks in the same order on each render, also
  // when this setting changes.
  if (!settings.customerSelection) return null;

  // A payment being typed and the question about a former customer belong to the previous choice,
  // so they go with each change of customer, also when he is removed.
  const change = (next: CustomerAccountDraft | null) => {
    setReceiving(null);
    setFormerCustomer(null);
    setAccount(next);
  };
  const choose = (customer: ChosenCustomer) => {
    // Kept as a function because it may have to wait for its turn; the account changes only when
    // it runs.
    const take = () => {
      change(accountOf(customer, searchedFor === "credit" && posPermissions.canCreditSale === true));
      chooseAnew(sale, "customerId");
      // A dealer switches the sale to wholesale if the cashier may sell so. Any other customer
      // leaves the wholesale setting as it is.
      if (!customer.dealer || !posPermissions.canWholesale) return;
      sale.set("wholesale", true);
      chooseAnew(sale, "wholesale");
    };
    // The bill that has stopped for a new customer goes on with him.
    const isAwaited = stopNow()?.reason === STILL_ADDED;
    // Normally a choice made while the till is busy waits. A bill that stopped for this very
    // customer can't go on without him, so then he is taken at once, and the stop is ended only
    // afterwards.
    if (isBusy() && !isAwaited) waitForTurn({ work: take, isPayer: true });
    else take();
    // The search closes at once, even if the choice itself still waits for its turn.
    searchFor(null);
    // A new customer who is still being stored isn't waited for any more.
    setAdding("");
    if (isAwaited) endStop({ way: TRY_AGAIN });
    else setChoices((count) => count + 1);
  };

  return (
    <div ref={panel} className="grid grid-cols-1 gap-2">
      {/* Otherwise it stands above the sale. */}
      {shop.blocked && !isPending && !account?.credit && shop.panel}
      {searchedFor ? (
        // Also over a customer whose bill has waited behind another one: the search is for the next.
        <CustomerSearch key={recoveries} shop={shop} onChoose={choose} onClose={() => searchFor(null)} />
      ) : account ? (
        <ChosenAccount
          {...{ account, setAccount, bill, moreOnCredit, broughtBack, cashier, focusSearch, settings, shop }}
          onRemove={() => {
            if (mayCustomerGo(sale)) change(null);
          }}
        />
      ) : formerCustomer ? (
        <FormerCustomerQuestion
          former={formerCustomer}
          onChoose={() => searchFor(formerCustomer.credit ? "credit" : "cash")}
          onCash={() => setFormerCustomer(null)}
        />
      ) : (
        <div className="control customer-choice">
          <button type="button" onClick={() => searchFor("cash")}>
            <User size={15} aria-hidden />
            Walk-in customer
          </button>
          {settings.creditSales && (
            <button type="button" onClick={() => searchFor("credit")}>
              Credit
            </button>
          )}
        </div>
      )}
    </div>
  );
}

interface FormerProps {
  former: FormerCustomer;
  /**
   * Opens the search for credit or cash, as the former bill was. The question itself is cleared
   * only once a customer is chosen, so closing the search brings it back.
   */
  onChoose(): void;
  onCash(): void;
}

/** The shop was brought back from a copy, and somebody else has this customer's number now. */
function FormerCustomerQuestion({ former: { name }, onChoose, onCash }: FormerProps) {
  return (
    <section aria-label="Who buys this?" className="grid gap-2 rounded-lg bg-warn-soft p-2.5">
      <p className="text-warn wrap-anywhere">{`This bill was for ${name}. Choose the customer again.`}</p>
      <div className="flex flex-wrap gap-2">
        <Button size="sm" onClick={onChoose}>
          Choose customer
        </Button>
        <Button size="sm" onClick={onCash}>
          Sell for cash
        </Button>
      </div>
    </section>
  );
}

interface ChosenProps
  extends Pick<Props, "setAccount" | "bill" | "moreOnCredit" | "broughtBack" | "cashier" | "focusSearch"> {
  account: CustomerAccountDraft;
  settings: CustomerSalesConfig;
  shop: Shop;
  onRemove(): void;
}

function ChosenAccount(props: ChosenProps) {
  const { account, setAccount, bill, moreOnCredit = 0, broughtBack = 0 } = props;
  const { cashier, focusSearch, settings, shop, onRemove } = props;
  const { user, isShared, posPermissions } = useAuth();
  const [receiving] = useSaleDraft("receiving");
  const [, setWholesale] = useSaleDraft("wholesale");
  // Above 0 the customer owes, below 0 he has paid in advance: -500 is shown as an advance of 500.
  // `ReceivePayment` gets 0 instead of a negative sum.
  const due = useLedger().balanceFor("customer", account.customerId);
  const dearer = moreOnCredit > 0 ? `, which makes the bill ${rupees(moreOnCredit)} more` : "";
  const mayCredit = posPermissions.canCreditSale === true;
  // On a till that isn't shared, whoever is there may receive payments; on a shared one it takes
  // an admin or the permission.
  const mayReceive = !isShared || user?.role === "admin" || posPermissions.canReceivePayment === true;

  const customers = useStoredList("pos_customers");
  const [goodsOf] = useSaleDraft("goodsOf");
  // As an effect event it reads the current account and goods, although the effect runs only on a
  // change of the customers.
  const renew = useEffectEvent(() => {
    // While the shop is copied anew, the number can be another customer's already.
    const here = goodsHere();
    if (here === "" || here !== goodsOf) return;
    const customer = customers.find(({ id }) => sameId(id, account.customerId));
    // A customer who isn't in the list leaves the account as it stands.
    if (!customer) return;
    const renewed = withDetails(account, customer);
    // Only the step from ordinary customer to dealer switches to wholesale. For one who was a
    // dealer already, a wholesale setting that was turned off by hand stays off.
    if (renewed.dealer && !account.dealer && posPermissions.canWholesale) setWholesale(true);
    // Compared by content, because `customers` also changes when somebody else was edited; the
    // draft is then not written again.
    if (JSON.stringify(renewed) !== JSON.stringify(account)) setAccount(renewed);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: when a customer was changed, here or on another screen.
  useEffect(renew, [customers]);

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
              <span className="text-good">{due < 0 ? `${rupees(-due)} advance` : "no dues"}</span>
            )}
          </p>
          {due < 0 && !account.credit && (
            <p className="text-sm text-warn">
              {`Not used for this bill${settings.creditSales && mayCredit ? `: tick Credit to pay with it${dearer}` : ""}.`}
            </p>
          )}
          {due < 0 && account.credit && !account.installment && moreOnCredit > 0 && (
            <p className="text-sm text-warn">{`At credit rates: ${rupees(moreOnCredit)} more than in cash.`}</p>
          )}
        </div>
        <IconButton icon={X} label="Remove customer" className="size-6" onClick={onRemove} />
      </div>
      {settings.creditSales && <CreditOptions {...{ account, setAccount, bill, due, broughtBack, mayCredit }} />}
      {(due > 0 || receiving?.amount) && mayReceive && (
        <ReceivePayment {...{ account, due: Math.max(0, due), cashier, shop, focusSearch }} />
      )}
    </div>
  );
}
