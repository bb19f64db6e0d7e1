import type { ChosenBefore } from "../../../shared/records/heldOrder";
import type { CartLine } from "../../../shared/records/sale";
import { splitSum } from "../../../shared/sale/billFigures";
import { SPLIT_TENDERS } from "../../../shared/sale/splitPayments";
import { isBorrowed } from "../held/fromHold";
import { EMPTY_SALE, type SaleDraft, type SaleNow } from "./saleDraft";

/** Agreed or typed for the goods that were on the bill, and which held order they are. */
const OF_GOODS = ["discountInput", "cartTaxEnabled", "prescription", "heldId"] as const;

/**
 * Whether the last of the sale's goods were taken off, since the cart was as `before`. Where a held order was looked at,
 * they are its own: whatever came on top can be the next customer's.
 */
export function areGoodsGone(sale: SaleNow, before: readonly CartLine[]): boolean {
  const cart = sale.get("cart");
  const held = isBorrowed(sale) ? sale.get("borrowed")?.items : undefined;
  const isHeld = ({ cartId }: CartLine) => held?.some((line) => line.cartId === cartId) === true;
  return cart.length === 0 || (before.some(isHeld) && !cart.some(isHeld));
}

/**
 * The last line was taken off: for the right article, or because the customer has left. What was agreed for the goods goes
 * with them. Answers what the sale had before.
 */
export function endGoods(sale: SaleNow): Partial<SaleDraft> {
  const before: Partial<SaleDraft> = { chosenBefore: sale.get("chosenBefore") };
  for (const key of OF_GOODS) {
    if (sale.get(key) === EMPTY_SALE[key]) continue;
    Object.assign(before, { [key]: sale.get(key) });
    sale.set(key, EMPTY_SALE[key]);
  }
  endTurn(sale);
  return before;
}

/**
 * The goods are on the bill again, and it is their customer's, whatever else has come on it. What was agreed for them
 * counts as before, unless somebody has agreed on something else since.
 */
export function resumeGoods({ get, set }: SaleNow, before: Partial<SaleDraft>): void {
  set("chosenBefore", before.chosenBefore ?? null);
  for (const key of OF_GOODS) {
    const agreed = before[key];
    // As a held order they must not be sold twice.
    if (agreed !== undefined && (key === "heldId" || get(key) === EMPTY_SALE[key])) set(key, agreed);
  }
}

/**
 * The customer may have left, without a bill. Who buys and how stays, so that nobody has to choose it again, but is noted:
 * before the next goods are sold, somebody says whose they are.
 */
export function endTurn({ get, set }: SaleNow): void {
  const splitAmounts = get("splitAmounts");
  set("chosenBefore", {
    customerId: get("account")?.customerId,
    cnic: get("kissanCard")?.cnic,
    returnId: get("usedExchange")?.returnId,
    ...(get("wholesale") && { wholesale: true }),
    ...(splitSum(splitAmounts) > 0 && { splitAmounts }),
  });
}

/** Somebody has chosen this for the goods to come: it needs no question any more. */
export function chooseAnew({ set }: SaleNow, chosen: keyof ChosenBefore): void {
  set("chosenBefore", (before) => before && { ...before, [chosen]: undefined });
}

/** What of the sale was chosen before the customer's turn ended, and by nobody since. */
export function stillChosen({ get }: SaleNow) {
  const { customerId, cnic, returnId, wholesale, splitAmounts: typed }: ChosenBefore = get("chosenBefore") ?? {};
  const [account, kissanCard, usedExchange] = [get("account"), get("kissanCard"), get("usedExchange")];
  const splitAmounts = get("splitAmounts");
  const isAsTyped = typed && SPLIT_TENDERS.every((tender) => splitAmounts[tender] === typed[tender]);
  return {
    account: customerId && account?.customerId === customerId ? account : null,
    wholesale: wholesale === true && get("wholesale"),
    splitAmounts: isAsTyped ? splitAmounts : null,
    kissanCard: cnic && kissanCard?.cnic === cnic ? kissanCard : null,
    usedExchange: returnId && usedExchange?.returnId === returnId ? usedExchange : null,
  };
}

/** The goods are the next customer's: nothing of the one before stays on the bill. */
export function serveNext(sale: SaleNow): void {
  const left = stillChosen(sale);
  for (const key of Object.keys(left) as (keyof typeof left)[]) if (left[key]) sale.set(key, EMPTY_SALE[key]);
  if (left.account) sale.set("receiving", null);
  if (left.splitAmounts) sale.set("showSplit", false);
  sale.set("dropped", null);
  sale.set("chosenBefore", null);
}
