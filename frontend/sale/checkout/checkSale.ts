import { endOfDay, localDay, startOfDay } from "../../../shared/day/businessDay";
import { isOfCounter } from "../../../shared/day/openPeriod";
import { creditOnAccount } from "../../../shared/events/exchange";
import { sameId } from "../../../shared/ids";
import type { NotifiedOverride, SaleOrder } from "../../../shared/records/sale";
import { Refusal } from "../../../shared/refusal";
import { keptLines } from "../../../shared/sale/keptLines";
import {
  aboveNotifiedPrice,
  bagLimitProblem,
  formatCnic,
  limitedBags,
  limitedCategories,
  notifiedMessage,
} from "../../agri";
import { clockQuestion, confirmClock } from "../../core/clock";
import { getAgriSettings, getCustomerSalesSettings } from "../../core/settings";
import { askShop } from "../../core/shopServer/shopLink";
import { showToast } from "../../core/showToast";
import { findSaleAsync, sharedRows } from "../../core/store/storeClient";
import { formatDateTime } from "../../core/text/format";
import { rupees } from "../../core/text/rupees";
import { pressReceive } from "../customer/pressReceive";
import type { BillEditing, SaleNow } from "../draft/saleDraft";
import { type Answered, ask, at, Question, refuseAt, TRY_AGAIN, type WayOn } from "./question";
import type { SaleToComplete, Seller } from "./saleToComplete";
import { validateCheckoutCatalogue } from "./validateCheckoutCatalogue";

/** What the checks add to the saved bill. */
export interface CheckedSale {
  notifiedOverride?: NotifiedOverride;
  kissanCard?: SaleOrder["kissanCard"];
}

/** Everything that must hold before a sale may be paid, in the order in which the cashier is told. */
export async function checkSale(sale: SaleToComplete, seller: Seller, answered: Answered): Promise<CheckedSale> {
  checkClock(answered);
  checkAdded(sale);
  at("customer", () => checkDebtor(sale));
  at("receive", () => checkReceived(sale));
  checkCustomer(sale, seller);
  await checkExchange(sale);
  validateCheckoutCatalogue(sale.cart, sale.products);
  const notifiedOverride = checkNotifiedPrice(sale, seller.cashier, answered);
  const kissanCard = checkKissanCard(sale);
  await checkBagLimit(sale, kissanCard?.cnic || sale.account?.cnic, seller);
  return { notifiedOverride, kissanCard };
}

function checkClock(answered: Answered): void {
  const lastBill = clockQuestion();
  if (lastBill === undefined) return;
  ask(
    answered,
    `This PC's date looks wrong: the last bill was saved on ${formatDateTime(lastBill)}. Fix the Windows date.`,
  );
  confirmClock();
}

export const STILL_ADDED = "The new customer is still being saved.";

/** Without its customer, a sale on credit would be one for cash. */
export function checkAdded({ addingCustomer }: Pick<SaleToComplete, "addingCustomer">): void {
  if (addingCustomer) throw new Question(STILL_ADDED, [TRY_AGAIN]);
}

/** Who is still being looked for to buy on credit would owe nothing. */
function checkDebtor({ searchedFor, formerCustomer, account }: SaleToComplete): void {
  if (formerCustomer && !account && getCustomerSalesSettings().customerSelection) {
    throw new Refusal(`This bill was for ${formerCustomer.name}. Choose the customer again, or press “Sell for cash”.`);
  }
  if (searchedFor !== "credit" || account) return;
  throw new Refusal("Choose who buys on credit, or close the customer search to sell for cash.");
}

const RECEIVE: WayOn = { label: "Receive it, and sell", take: pressReceive, looksAnew: true };

const NO_NUMBER = "An amount beside the customer is no number. Correct it, or empty the field.";

/** Money that was counted and typed, but not taken, would be forgotten with this customer. */
export function checkReceived({ account, receiving }: Pick<SaleToComplete, "account" | "receiving">): void {
  if (!account) return;
  // Where money is received for what is owed from before, it would be taken for that.
  if (Number.isNaN(Number(account.paid))) refuseAt("paid", NO_NUMBER);
  const problem = unreceived(receiving);
  if (problem) throw new Question(problem, [receiving?.hasLeft ? TRY_AGAIN : RECEIVE]);
}

function unreceived(receiving: SaleToComplete["receiving"]): string | undefined {
  const amount = Number(receiving?.amount ?? "");
  if (Number.isNaN(amount)) return NO_NUMBER;
  if (amount <= 0) return undefined;
  if (receiving?.hasLeft) {
    return `${rupees(amount)} under "Receive" waits for its answer. Press “Recover change” if it is there, try again in a moment, or empty the field.`;
  }
  return `${rupees(amount)} stands under "Receive". Press Receive to take it, or empty the field.`;
}

/** Whether the customer can go from the screen, now that no sale is completed. The cashier is told why not. */
export function mayCustomerGo({ get }: SaleNow): boolean {
  const problem = get("account") ? unreceived(get("receiving")) : undefined;
  if (problem) showToast.error(problem);
  return !problem;
}

function checkCustomer({ account }: SaleToComplete, { canCreditSale }: Seller): void {
  if (!account) return;
  const { customerSelection, creditSales } = getCustomerSalesSettings();
  if (!customerSelection || (account.credit && !creditSales)) {
    throw new Refusal("Customer or credit sales settings changed. Review the sale and try again.");
  }
  if (account.credit && !canCreditSale) {
    throw new Refusal("Your role cannot sell on credit. Ask an administrator to update your permissions.");
  }
  const customer = sharedRows("pos_customers").find(({ id }) => sameId(id, account.customerId));
  if (!customer || customer.deletedAt) throw new Refusal("Customer not found.");
}

/** Goods that one customer owes must not pay for another's: brought back, they would lower the wrong account. */
async function checkExchange({ exchange, account }: SaleToComplete): Promise<void> {
  const exchanged = exchange && sharedRows("pos_returns").find(({ id }) => id === exchange.returnId);
  if (!exchanged || !account?.credit) return;
  const owed = creditOnAccount(exchanged, (await findSaleAsync(exchange.orderId)) ?? undefined);
  if (!owed || sameId(owed.customerId, account.customerId)) return;
  const debtor = sharedRows("pos_customers").find(({ id }) => sameId(id, owed.customerId))?.name ?? "another customer";
  const amount = rupees(owed.amount);
  throw new Refusal(
    `${amount} of this exchange stand on the account of ${debtor}. Take the difference in cash, put the bill on the ` +
      `account of ${debtor}, or press × beside the exchange first, which takes the ${amount} off it.`,
  );
}

function checkNotifiedPrice({ cart }: SaleToComplete, by: string, answered: Answered): NotifiedOverride | undefined {
  const above = aboveNotifiedPrice(cart);
  if (above.length === 0) return undefined;
  const problem = `Above the notified rate — ${notifiedMessage(above)}.`;
  if (getAgriSettings().notifiedPrice === "block") throw new Refusal(`${problem} Lower the price to sell.`);

  ask(answered, `${problem} If you sell at it, that is recorded with this sale.`);
  const quantities = new Map(cart.map(({ cartId, quantity }) => [cartId, quantity]));
  const lines = above.map(({ cartId, ...line }) => ({ ...line, quantity: quantities.get(cartId) ?? 1 }));
  return { by, lines };
}

function checkKissanCard({ kissanCard, showSplit, account }: SaleToComplete): SaleOrder["kissanCard"] {
  if (!kissanCard) return undefined;
  const name = kissanCard.name.trim();
  const reference = kissanCard.reference.trim();
  const cnic = formatCnic(kissanCard.cnic);
  if (!name) throw new Refusal("Enter the farmer name for the Kissan Card payment.");
  if (!cnic) throw new Refusal("Enter the farmer CNIC (13 digits) for the Kissan Card payment.");
  if (showSplit || account?.credit) {
    throw new Refusal("Kissan Card pays the whole bill. Turn off Split or Credit.");
  }
  return { name, cnic, ...(reference && { reference }) };
}

type Counted = Pick<SaleToComplete, "cart">;

/** What an edit adds to a bill counts like a sale; a bill that gets no more bags is left alone. */
export async function checkAddedBags({ order, returned }: BillEditing, sale: Counted, shop: Seller["shop"]) {
  const scope = limitedCategories(getAgriSettings().bagLimitCategories);
  if (limitedBags(sale.cart, scope) <= limitedBags(keptLines(order.items, returned), scope)) return;
  await checkBagLimit(sale, order.customerCnic, { shop }, order.id);
}

/** The cart may take the place of a bill that was sold already. */
async function checkBagLimit(
  { cart }: Counted,
  cnic: string | undefined,
  { shop }: Pick<Seller, "shop">,
  replaced?: SaleOrder["id"],
): Promise<void> {
  const { bagLimit: limit, bagLimitCategories: categories } = getAgriSettings();
  if (limit <= 0 || limitedBags(cart, limitedCategories(categories)) === 0) return;
  const problem = bagLimitProblem({
    cart,
    cnic,
    limit,
    categories,
    // The shop server counts what the other counters have sold.
    sales: () =>
      sharedRows("pos_completed_orders").filter(
        (sale) => sale.id !== replaced && (!shop || isOfCounter(sale, shop.counterId)),
      ),
    returns: () => sharedRows("pos_returns"),
    otherBags: shop && cnic ? await bagsAtOtherCounters(cnic) : 0,
  });
  if (problem) throw new Refusal(problem);
}

/** A customer stands at the till: a shop server that needs longer counts as one that can't be reached. */
const LONGEST_WAIT_MS = 2_000;

async function bagsAtOtherCounters(cnic: string): Promise<number> {
  const today = localDay(new Date());
  const [from, to] = [startOfDay(today), endOfDay(today) + 1].map((time) => new Date(time).toISOString());
  const asked = askShop<{ agriBags?: unknown }>("customer", { op: "agriBags", cnic, from, to });
  const late = new Promise<undefined>((end) => setTimeout(end, LONGEST_WAIT_MS));
  const agriBags = (await Promise.race([asked, late]).catch(() => undefined))?.agriBags;
  if (typeof agriBags === "number" && agriBags >= 0) return agriBags;
  showToast.warning(
    "Other counters could not be checked for the bag limit (shop server not reachable); " +
      "only this counter was counted.",
  );
  return 0;
}
