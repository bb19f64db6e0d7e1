import { flushSync } from "react-dom";
import { itemCount } from "../../../shared/money/quantities";
import { Refusal } from "../../../shared/refusal";
import { soldName } from "../../../shared/sale/soldVariant";
import { SPLIT_TENDERS } from "../../../shared/sale/splitPayments";
import { TENDERS } from "../../../shared/sale/tenders";
import { howMany } from "../../core/text/format";
import { rupees } from "../../core/text/rupees";
import { checkReceived } from "../checkout/checkSale";
import { saleFigures } from "../checkout/completeSale";
import { type Answered, ask, at, Question } from "../checkout/question";
import type { SaleToComplete, Seller } from "../checkout/saleToComplete";
import { mostLetOff, paidBeyondBill, typedUnderSplit } from "../checkout/unclearPayment";
import { serveNext, stillChosen } from "../draft/emptiedCart";
import type { SaleNow } from "../draft/saleDraft";
import { droppedNames, lostPayments } from "../held/droppedTerms";
import { forgetSettled, refusedNames } from "../scan/refusedGoods";

/** Complete Sale was pressed over the card of the bill before: it can have been the answer to that one alone. */
export function askWhetherComplete(sale: SaleToComplete, answered: Answered): void {
  const goods = sale.cart.map((line) =>
    line.quantity === 1 ? soldName(line) : `${line.quantity} × ${soldName(line)}`,
  );
  const sum = `${howMany(itemCount(sale.cart), "item")}, ${rupees(saleFigures(sale).due)}`;
  const { name = "Walk-in customer", credit = false } = sale.account ?? {};
  const details = [sum, goods.join(", "), credit ? `${name}, on account` : name];
  ask(answered, "Is this bill complete, too?", [{ label: "Complete Sale" }], details);
}

/** A name alone costs nobody anything: with it, the right article is scanned in the place of a wrong one every day. */
function chosenBefore(draft: SaleNow, exchange: SaleToComplete["exchange"]): string[] {
  const { account, wholesale, splitAmounts, kissanCard, usedExchange } = stillChosen(draft);
  const costly = [
    account?.credit && `Customer ${account.name}, on account`,
    wholesale && draft.get("cart").some((line) => line.wholesale) && "Wholesale rates",
    ...SPLIT_TENDERS.map((tender) => {
      const amount = Number(splitAmounts?.[tender]);
      return amount > 0 && `${TENDERS[tender].name} payment of ${rupees(amount)}`;
    }),
    kissanCard && `Kissan Card of ${kissanCard.name}`,
    usedExchange && exchange && `Exchange credit of ${rupees(exchange.amount)}`,
  ].filter((each) => typeof each === "string");
  const isNameAlone = account && !account.credit && costly.length > 0;
  return isNameAlone ? [`Customer ${account.name}`, ...costly] : costly;
}

interface Turn {
  saleNow(): SaleToComplete;
  dismissUndo(): void;
}

/**
 * Asks whose goods these are when the last customer's turn ended without a bill, and would cost somebody money: that
 * account, those rates and payments are still on the sale.
 */
export function askWhoseGoods(draft: SaleNow, { saleNow, dismissUndo }: Turn): void {
  const left = chosenBefore(draft, saleNow().exchange);
  if (left.length === 0) return;
  const goOn = () => {
    checkReceived({ account: draft.get("account"), receiving: draft.get("receiving") });
    serveNext(draft);
    // The last customer's goods would come back without their customer.
    dismissUndo();
    // The goods get their own prices again.
    flushSync(() => undefined);
    const total = rupees(saleFigures(saleNow()).due);
    throw new Question(`Taken off the bill. It comes to ${total} now.`, [{ label: "Complete Sale" }]);
  };
  const ways = [
    { label: "Next customer", take: goOn },
    { label: "Same customer", take: () => draft.set("chosenBefore", null) },
  ];
  throw new Question("Still the same customer?", ways, left);
}

const lostTerms = (draft: SaleNow) => [...droppedNames(draft), ...lostPayments(draft)];

/** Says once what the bill lacks. */
function askWithout(draft: SaleNow): never {
  const missing = [lostTerms(draft).join(", "), ...refusedNames(draft)].filter(Boolean).join(". ");
  draft.set("dropped", (dropped) => dropped && { ...dropped, isAsked: true });
  draft.set("refused", (all) => all.map((each) => ({ ...each, isAsked: true })));
  throw new Question(`Not on this bill: ${missing}.`, [{ label: "Sell without it" }]);
}

/** Asked when nothing else stands in the sale's way. */
export function askForGoods(draft: SaleNow): void {
  if (refusedNames(draft).length > 0 && draft.get("refused").some(({ isAsked }) => !isAsked)) askWithout(draft);
}

interface Paid {
  sale: SaleToComplete;
  seller: Seller;
  draft: SaleNow;
  maySplit: boolean;
  answered: Answered;
}

/** What has to be clear before anything else is looked at. */
export function askAboutPayment({ sale, seller, draft, maySplit, answered }: Paid): void {
  if (isHeldByShopServer(sale, seller)) {
    throw new Refusal("Refresh or recover customer accounts before credit checkout.");
  }
  const hidden = maySplit ? typedUnderSplit(sale) : [];
  if (hidden.length > 0) {
    sale.showSplit = true;
    draft.set("showSplit", true);
    at("split", () => ask(answered, `${hidden.join(", ")} was typed under "Split".`, [{ label: "Sell so" }]));
  }
  forgetSettled(draft);
  if (lostTerms(draft).length > 0 && !draft.get("dropped")?.isAsked) askWithout(draft);
  const extra = seller.shop ? 0 : paidBeyondBill(sale);
  if (extra > 0) {
    const why = `Paid now is ${rupees(extra)} more than the bill. Give it back, or receive it as a payment.`;
    at("receive", () => ask(answered, why, [{ label: "Given back" }]));
  }
  const gift = mostLetOff(sale);
  if (gift) at("discount", () => ask(answered, `${rupees(gift.off)} off: ${rupees(gift.left)} is left to pay.`));
}

/** While the outcome of a change is unknown, another sale could sell the same credit or stock twice. */
function isHeldByShopServer({ account }: SaleToComplete, { shop }: Seller): boolean {
  if (!shop) return false;
  const isPending = shop.pending?.kind === "credit" || shop.pending?.kind === "billEdit";
  return isPending || (account?.credit === true && shop.blocked);
}
