import { Users } from "lucide-react";
import { type ReactNode, useRef, useState } from "react";
import type { ExchangeCredit } from "../../../shared/events/exchange";
import { SPLIT_TENDERS } from "../../../shared/sale/splitPayments";
import { TENDERS } from "../../../shared/sale/tenders";
import { showToast } from "../../core/showToast";
import { rupees } from "../../core/text/rupees";
import { Button, ConfirmationCard } from "../../kit";
import { mayCustomerGo } from "../checkout/checkSale";
import { serveNext, stillChosen } from "../draft/emptiedCart";
import type { SaleNow } from "../draft/saleDraft";

interface Inputs {
  sale: SaleNow;
  /** The credit that pays for this sale. */
  exchange: ExchangeCredit | null;
  dismissUndo(): void;
  completeSale(): void;
}

export interface SameCustomer {
  /** Completes the sale, once it is clear whose it is. */
  completeSale(): void;
  close(): void;
  question: ReactNode;
}

/**
 * Asks whose goods these are when the last customer's turn ended without a bill, and would cost somebody money: that
 * account, those rates and payments are still on the sale.
 */
export function useSameCustomer({ sale, exchange, dismissUndo, completeSale }: Inputs): SameCustomer {
  const [isAsking, ask] = useState(false);
  const start = useRef<HTMLUListElement>(null);

  /** A name alone costs nobody anything: with it, the right article is scanned in the place of a wrong one every day. */
  const chosen = () => {
    const { account, wholesale, splitAmounts, kissanCard, usedExchange } = stillChosen(sale);
    const costly = [
      account?.credit && `Customer ${account.name}, on account`,
      wholesale && sale.get("cart").some((line) => line.wholesale) && "Wholesale rates",
      ...SPLIT_TENDERS.map((tender) => {
        const amount = Number(splitAmounts?.[tender]);
        return amount > 0 && `${TENDERS[tender].name} payment of ${rupees(amount)}`;
      }),
      kissanCard && `Kissan Card of ${kissanCard.name}`,
      usedExchange && exchange && `Exchange credit of ${rupees(exchange.amount)}`,
    ].filter((each) => typeof each === "string");
    const isNameAlone = account && !account.credit && costly.length > 0;
    return isNameAlone ? [`Customer ${account.name}`, ...costly] : costly;
  };
  const close = () => ask(false);
  // Undo answers it as well.
  const asked = isAsking ? chosen() : [];

  return {
    completeSale() {
      if (sale.get("cart").length > 0 && chosen().length > 0) ask(true);
      else completeSale();
    },
    close,
    question: asked.length > 0 && (
      <ConfirmationCard
        title="Still the same customer?"
        description="The bill still has:"
        icon={Users}
        focusRef={start}
        onCancel={close}
        actions={
          <>
            <Button
              onClick={() => {
                close();
                if (!mayCustomerGo(sale)) return;
                serveNext(sale);
                // The last customer's goods would come back without their customer.
                dismissUndo();
                showToast.info("Taken off the bill. Check the total, then complete the sale.");
              }}
            >
              Next customer
            </Button>
            <Button
              onClick={() => {
                close();
                sale.set("chosenBefore", null);
                completeSale();
              }}
            >
              Same customer
            </Button>
          </>
        }
      >
        {/* No button has the focus: a scanner types Enter, and so does habit. */}
        <ul ref={start} tabIndex={-1} className="grid gap-1 font-strong wrap-anywhere outline-none">
          {asked.map((each) => (
            <li key={each}>{each}</li>
          ))}
        </ul>
      </ConfirmationCard>
    ),
  };
}
