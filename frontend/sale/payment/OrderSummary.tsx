/*
 * Lays out the bill beside the cart: a header, the panels a sale may need, the totals and the
 * footer with the main button. Figures, permissions and actions come from the sale screen's
 * context, and what was typed or chosen lives in the sale's draft, so the parts share state
 * without passing it to each other. The one direct link is the ref to the main button, which lets
 * the split payment hand the keyboard on to it.
 */
import { useRef } from "react";
import { cancelExchange, exchangeLeft } from "../../../shared/events/exchange";
import { itemCount } from "../../../shared/money/quantities";
import { showToast } from "../../core/showToast";
import { performEvent } from "../../core/store/performEvent";
import { howMany } from "../../core/text/format";
import { Button, useAction } from "../../kit";
import { CustomerAccountPanel } from "../customer/CustomerAccountPanel";
import { useMoreOnCredit } from "../customer/useMoreOnCredit";
import { chooseAnew } from "../draft/emptiedCart";
import { useSaleScreen } from "../draft/SaleScreenContext";
import { useIsSaleBegun, useSaleDraft, useSaleNow } from "../draft/saleDraft";
import { ExchangeBanner, refundedText } from "../exchange/ExchangeBanner";
import { DroppedNote } from "../held/DroppedNote";
import { RxPanel } from "../prescription/RxPanel";
import { FbrBadge } from "./FbrBadge";
import { KissanCardPanel } from "./KissanCardPanel";
import { SummaryFooter } from "./SummaryFooter";
import { TotalsBlock } from "./TotalsBlock";
import { WholesaleToggle } from "./WholesaleToggle";
import "./payment.css";

/** The running bill, and everything about how it is paid. */
export function OrderSummary() {
  const { permissions, clearSale } = useSaleScreen();
  const [cart] = useSaleDraft("cart");
  const isBegun = useIsSaleBegun();
  // SummaryFooter puts this ref on its button. TotalsBlock gets a callback that focuses it, so
  // Enter in a split amount leads there without completing the sale.
  const mainButton = useRef<HTMLButtonElement>(null);
  // Clear depends on the sale being begun and not on the number of lines, unlike the item count,
  // which needs a line in the cart.
  return (
    <section aria-label="Order summary" className="card order-summary">
      <header className="flex min-h-13 items-center gap-2 px-3.5 pt-1">
        <h2 className="min-w-0 flex-1 truncate text-muted">
          <span className="text-[0.875rem] font-strong text-ink">Order Summary</span>
          {cart.length > 0 && <span className="hidden lg:inline">{` · ${howMany(itemCount(cart), "item")}`}</span>}
        </h2>
        <FbrBadge />
        {isBegun && permissions.canClearCart && (
          <Button size="sm" variant="quiet" onClick={clearSale}>
            Clear
          </Button>
        )}
      </header>
      <div className="order-summary-middle">
        <SalePanels />
        <TotalsBlock onPaymentsTyped={() => mainButton.current?.focus()} />
      </div>
      <SummaryFooter mainButton={mainButton} />
    </section>
  );
}

/** What a sale can need besides its lines: each shows only when it does. */
function SalePanels() {
  // While a bill is edited, the exchange credit can't be put to use, and the wholesale, account
  // and card panels are left out. The dropped note and the prescription panel stay.
  const { figures, customer, exchanging, isEditing, cashier, clearSale, focusSearch } = useSaleScreen();
  const { waiting } = exchanging;
  const [cart, setCart] = useSaleDraft("cart");
  const [, setAccount] = useSaleDraft("account");
  const sale = useSaleNow();
  const [wholesale, setWholesale] = useSaleDraft("wholesale");
  const moreOnCredit = useMoreOnCredit();
  // Without lines the panels are given 0 in place of the figures, so nothing is reckoned against
  // an empty bill.
  const hasLines = cart.length > 0;
  // The switch also stays when no line has a wholesale price but the sale is set to wholesale, as
  // otherwise it could not be turned off here.
  const hasWholesale = wholesale || cart.some((line) => line.wholesalePrice);

  const refund = useAction("Refund failed.", showToast.error);
  // When the prescription panel hands back an empty cart, the whole sale is cleared instead of
  // leaving a draft with no lines.
  return (
    <div className="sale-panels">
      {waiting && (
        <ExchangeBanner
          credit={waiting}
          isUsed={exchanging.used !== null}
          onUse={isEditing ? undefined : (isUsed) => exchanging.use(isUsed ? waiting.returnId : undefined)}
          total={hasLines ? figures.total : 0}
          onCancel={() =>
            refund.run(async () => {
              // The refund has to be through first: if it is rejected, neither the refresh nor the
              // success message below is reached.
              const markup = await performEvent(cancelExchange, waiting);
              exchanging.refresh();
              showToast.success(refundedText(waiting, markup));
            })
          }
        />
      )}
      <DroppedNote />
      {!isEditing && hasWholesale && (
        <WholesaleToggle
          wholesale={wholesale}
          setWholesale={(isOn) => {
            // The choice goes into the draft before chooseAnew is called with that same sale.
            setWholesale(isOn);
            chooseAnew(sale, "wholesale");
          }}
        />
      )}
      <RxPanel
        cart={cart}
        setCart={(next) => (next.length > 0 ? setCart(next) : clearSale())}
        customer={customer}
        focusSearch={focusSearch}
      />
      {!isEditing && (
        <>
          <CustomerAccountPanel
            account={customer}
            setAccount={setAccount}
            bill={hasLines ? figures.due : 0}
            moreOnCredit={moreOnCredit}
            broughtBack={hasLines && exchanging.used ? exchangeLeft(exchanging.used, figures.total).khata : 0}
            cashier={cashier}
            focusSearch={focusSearch}
          />
          <KissanCardPanel />
        </>
      )}
    </div>
  );
}
