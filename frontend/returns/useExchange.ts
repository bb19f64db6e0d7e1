import type { ExchangeCredit } from "../../shared/events/exchange";
import { hasSaleLines, useDrafts, usePosDraftState } from "../core/posDrafts";
import { useBusinessDays } from "../core/providers/businessDayClient";
import { showToast } from "../core/showToast";
import { pendingExchangeCredit } from "./pendingExchangeCredit";

/** The exchange credit that pays for a sale, and the business day on which somebody said so. */
export interface UsedExchange {
  returnId: string;
  day: string;
}

/** The exchange that waits for its new sale, and whether that is the one in progress. */
export function useExchange() {
  const [waiting, wait] = usePosDraftState<ExchangeCredit | null>("exchangeCredit", pendingExchangeCredit);
  const [ticked, tick] = usePosDraftState<UsedExchange | null>("usedExchange", null);
  const sale = useDrafts("usedExchange");
  const { open, today } = useBusinessDays();
  // A Day Close ends it, and so does the night in a shop that closes no days.
  const day = `${open} ${today}`;
  const use = (returnId: string | undefined) => tick(returnId ? { returnId, day } : null);
  // An exchange of the evening pays nobody's first bill in the morning.
  const isUsed = ticked?.returnId === waiting?.returnId && ticked?.day === day;
  return {
    waiting,
    /** The credit that waits, if it pays for the sale in progress. */
    used: isUsed ? waiting : null,
    /** Pays for the sale in progress with the credit of this return, should it still wait. */
    use,
    /** The customer takes other goods at once. What is in the cart already can be somebody else's: then a person says so. */
    begin(credit: ExchangeCredit) {
      wait(credit);
      const isForCart = !hasSaleLines(sale);
      use(isForCart ? credit.returnId : undefined);
      if (!isForCart) showToast.info('Tick "Use for this sale" if the goods in the cart are taken in exchange.');
    },
    /** After something that can have used the credit, or left a new one. */
    refresh: () => wait(pendingExchangeCredit()),
  };
}

export type Exchanging = ReturnType<typeof useExchange>;
