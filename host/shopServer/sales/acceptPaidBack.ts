import { cancelExchange } from "../../../shared/events/exchange";
import type { Done } from "../../../shared/shopServer/operations";
import type { ShopTurn } from "../commands/shopTurn";
import { countedOn } from "./countedOn";

/** Takes an exchange credit that a counter has paid back by itself: the cash has left its drawer. */
export async function acceptPaidBack(shop: ShopTurn, paid: Extract<Done, { kind: "paidBack" }>): Promise<void> {
  const before = await shop.record("pos_returns", paid.returnId);
  const at = new Date(paid.at);
  await shop.perform(cancelExchange, paid, { at });
  // Sent again, it was counted already, perhaps by a day close.
  if (before?.exchangeSettled) return;
  const done = { id: paid.returnId, day: paid.businessDate, time: at.getTime() };
  const exchangeSettledDate = paid.isCounted ? paid.businessDate : await countedOn(shop, done);
  await shop.amend("pos_returns", paid.returnId, { exchangeSettledDate });
}
