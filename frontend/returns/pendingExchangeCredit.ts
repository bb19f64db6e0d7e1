import { type ExchangeCredit, exchangeCreditOf, isPendingExchange } from "../../shared/events/exchange";
import { readList } from "../core/settings";

/** The exchange that waits for its new sale, also after a restart. */
export function pendingExchangeCredit(): ExchangeCredit | null {
  const record = readList("pos_returns").find(isPendingExchange);
  return record ? exchangeCreditOf(record) : null;
}
