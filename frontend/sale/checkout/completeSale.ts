import { isUnderWay } from "../../../shared/bridge/shopCommands";
import { withTime } from "../../../shared/day/recordTime";
import {
  endSentBill,
  type Holding,
  holdSentBill,
  sellHeldOrder,
  settleSentBill,
  takeSentBillBack,
} from "../../../shared/events/heldOrders";
import { sell } from "../../../shared/events/sale";
import type { SaleOrder } from "../../../shared/records/sale";
import { Refusal } from "../../../shared/refusal";
import { type BillFigures, billFigures, validateOrderDiscount } from "../../../shared/sale/billFigures";
import { checkoutFingerprint } from "../../../shared/sale/checkoutFingerprint";
import { saleRecord } from "../../../shared/sale/saleRecord";
import { settleSale } from "../../../shared/sale/settleSale";
import { dateOfSale } from "../../core/dateQuestion";
import type { TimedSale } from "../../core/providers/orders";
import { getGodownSettings, getTaxRatePercent, isFbrEnabled } from "../../core/settings";
import { performEvent, Unconfirmed } from "../../core/store/performEvent";
import { findSaleAsync, sharedRows } from "../../core/store/storeClient";
import { whyUnread } from "../../kit";
import { checkSale } from "./checkSale";
import { nextInvoiceNumberAsync } from "./invoiceNumber";
import { type Answered, at, Question, refuseAt } from "./question";
import type { SaleToComplete, Seller, ShopLink } from "./saleToComplete";

/** The sale of which nobody knows yet whether it was saved. One for the window: it outlives a visit to another screen. */
let unconfirmed: { invoice: string; sale: string } | undefined;

/** On hold, it could be sold a second time. */
export class MaybeSaved extends Question {
  constructor() {
    super("The sale may have been saved, but the shop's data did not answer.", [{ label: "Make sure" }]);
  }
}

/** By which a sale is recognised that the cashier has not changed since. Had it been saved, there would be less in stock. */
export const saleAsText = ({ products: _products, searchedFor: _searchedFor, ...sale }: SaleToComplete): string =>
  JSON.stringify(sale, (name, value) => (/^(?:stock|dukaanStock|godownStock)$/.test(name) ? undefined : value));

/** What a sale comes to; without tax its rate is 0. */
export function saleFigures(sale: SaleToComplete): BillFigures & { taxRate: number } {
  const taxRate = sale.hasTax ? getTaxRatePercent() : 0;
  return { ...billFigures({ ...sale, taxPercent: taxRate, exchangeAmount: sale.exchange?.amount ?? 0 }), taxRate };
}

interface Meanwhile {
  answered: Answered;
  /** Asked when nothing else stands in the sale's way. */
  lastQuestion(): void;
  /** Whether the cashier serves the next customer already. */
  hasGoneOn(): boolean;
}

const NOTHING: Meanwhile = { answered: new Set(), lastQuestion: () => undefined, hasGoneOn: () => false };

/** Whether the shop server has to save it: it keeps the customers' accounts of a shop with several PCs. */
export const isOnAccount = ({ account }: SaleToComplete, { shop }: Seller): boolean =>
  shop !== undefined && account?.credit === true;

/**
 * Turns the cart into a saved bill and answers it. Fails with the sentence for the cashier, with a `Question` that wasn't
 * `answered` yet, or with a `DateQuestion`; the sale on the screen stays as it is then.
 */
export async function completeSale(
  sale: SaleToComplete,
  seller: Seller,
  { answered, lastQuestion, hasGoneOn } = NOTHING,
): Promise<TimedSale> {
  const { taxRate, ...figures } = saleFigures(sale);
  const { discountInput } = sale;
  const why = whyUnread(discountInput);
  if (why) refuseAt("discount", `Order discount: ${discountInput} is no number. ${why}`);
  at("discount", () => validateOrderDiscount(discountInput, figures.subtotal));
  // For cash the shop sells on while its server can't be reached; a sale on credit is saved where the accounts are. It is
  // noted as it stands now: who is chosen from here on can be the next customer.
  const asHeld = isOnAccount(sale, seller) ? sale.asHeld() : undefined;
  const found = await findUnconfirmed(sale);
  if (found) return found;

  const businessDate = dateOfSale();
  const checked = await checkSale(sale, seller, answered);
  const variants = sharedRows("pos_variants");
  const payment = settleSale(sale, figures, {
    variants,
    godown: getGodownSettings(),
    customers: sharedRows("pos_customers"),
    ledger: sharedRows("pos_ledger_txns"),
    isShared: seller.shop !== undefined,
  });
  lastQuestion();
  // A number that may have been used goes to no other sale: should it be there after all, the store refuses this one.
  const invoice = unconfirmed?.invoice ?? (await nextInvoiceNumberAsync());
  unconfirmed = undefined;

  const order = saleRecord(
    {
      invoice,
      sale,
      cashier: seller.cashier,
      figures,
      taxRate,
      payment,
      variants,
      businessDate,
      isFiscal: isFbrEnabled(),
      returnedItems: sharedRows("pos_returns").find(({ id }) => id === sale.exchange?.returnId)?.items,
      ...checked,
    },
    new Date(),
  );
  const bill = { ...order, checkoutFingerprint: await checkoutFingerprint(order) };
  const { shop } = seller;
  const saved = await (shop && asHeld ? sellInShop(bill, sale, shop, { asHeld, hasGoneOn }) : sellHere(bill, sale));
  return withTime(saved);
}

async function sellHere(order: SaleOrder, sale: SaleToComplete): Promise<SaleOrder> {
  const { fromHold: from } = sale;
  try {
    return await (from ? performEvent(sellHeldOrder, { order, from }) : performEvent(sell, { order }));
  } catch (error) {
    if (!(error instanceof Unconfirmed)) throw error;
    unconfirmed = { invoice: order.id, sale: saleAsText(sale) };
    throw new MaybeSaved();
  }
}

/** The sale is on hold from the moment its bill is sent. What becomes of it there is settled later where it fails here. */
async function sellInShop(
  order: SaleOrder,
  { hasTax: taxEnabled, wholesale }: SaleToComplete,
  { perform, taxPolicy }: ShopLink,
  { asHeld, hasGoneOn }: { asHeld: Holding } & Pick<Meanwhile, "hasGoneOn">,
): Promise<SaleOrder> {
  const pricing = taxPolicy ? { policyRevision: taxPolicy.revision, taxEnabled, wholesale } : undefined;
  const sent = { id: asHeld.bill.id, sentWith: order.id };
  await performEvent(holdSentBill, { ...asHeld, sentWith: order.id });
  try {
    const sold = await perform(sell, { order, pricing });
    await performEvent(endSentBill, sent).catch(() => undefined);
    return sold;
  } catch (error) {
    if (isUnderWay(error)) throw error;
    // On the screen, it would be the next customer's by now. Else it is still there.
    await (hasGoneOn()
      ? performEvent(settleSentBill, { ...sent, staysOnHold: true })
      : performEvent(takeSentBillBack, sent)
    ).catch(() => undefined);
    throw error;
  }
}

/** The sale of the last try, when it was saved after all. */
async function findUnconfirmed(sale: SaleToComplete): Promise<TimedSale | undefined> {
  if (!unconfirmed) return undefined;
  const saved = await findSaleAsync(unconfirmed.invoice).catch(() => {
    throw new MaybeSaved();
  });
  if (!saved) return undefined;
  const isSame = unconfirmed.sale === saleAsText(sale);
  unconfirmed = undefined;
  if (isSame) return withTime(saved);
  throw new Refusal(
    `Sale ${saved.id} was saved before this bill was changed. Compare it in Orders, and sell only what it lacks.`,
  );
}
