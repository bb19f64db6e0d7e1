import type { SaleOrder } from "../../../shared/records/sale";
import { Refusal } from "../../../shared/refusal";
import type { TimedSale } from "../../core/providers/orders";
import { validDate } from "../../core/text/recordTime";
import { validateOrderDiscount } from "../screen/billFigures";
import { checkSale } from "./checkSale";
import { nextInvoiceNumberAsync } from "./invoiceNumber";
import { accountRows, saleRecord } from "./saleRecord";
import type { SaleToComplete, Seller, ShopLink } from "./saleToComplete";
import { findSaved, saveSale, UnconfirmedSale } from "./saveSale";
import { saleFigures, settleSale } from "./settleSale";

/** The sale of which nobody knows yet whether it was saved. One for the window: it outlives a visit to another screen. */
let unconfirmed: { invoice: string; sale: string } | undefined;

/** By which a sale is recognised that the cashier has not changed since. */
const asText = ({ products: _products, ...sale }: SaleToComplete): string => JSON.stringify(sale);

/**
 * Turns the cart into a saved bill and answers it. Fails with the sentence for the cashier, with a `Question` when
 * another press is to confirm; the sale on the screen stays as it is then.
 */
export async function completeSale(sale: SaleToComplete, seller: Seller): Promise<TimedSale> {
  const figures = saleFigures(sale);
  validateOrderDiscount(sale.discountInput, figures.subtotal);
  const saved = await findUnconfirmed(sale);
  if (saved) return saved;

  const checked = await checkSale(sale, seller);
  const settled = settleSale(sale, figures, seller);
  // A number that may have been used goes to no other sale: should it be there after all, the store refuses this one.
  const invoice = unconfirmed?.invoice ?? (await nextInvoiceNumberAsync());
  unconfirmed = undefined;

  const now = new Date();
  const order = saleRecord(invoice, sale, seller.cashier, checked, settled, now);
  if (seller.shop && order.khata) return sellThroughShop(order, sale, seller.shop);
  const exchange = sale.exchange && { returnId: sale.exchange.returnId, saleTotal: order.total };
  try {
    await saveSale(order, sale.cart, accountRows(order, settled.due, now), exchange ?? undefined);
  } catch (error) {
    if (error instanceof UnconfirmedSale) unconfirmed = { invoice, sale: asText(sale) };
    throw error;
  }
  return { ...order, time: now };
}

/** The sale of the last try, when it was saved after all. */
async function findUnconfirmed(sale: SaleToComplete): Promise<TimedSale | undefined> {
  if (!unconfirmed) return undefined;
  const saved = await findSaved(unconfirmed.invoice);
  if (!saved) return undefined;
  const isSame = unconfirmed.sale === asText(sale);
  unconfirmed = undefined;
  if (isSame) return { ...saved, time: validDate(saved.time) };
  throw new Refusal(
    `Sale ${saved.id} was saved before this bill was changed. Compare it in Orders, and sell only what it lacks.`,
  );
}

/** On an account of the shop server, which keeps the customers' accounts, a sale on credit is saved there. */
async function sellThroughShop(order: SaleOrder, sale: SaleToComplete, shop: ShopLink): Promise<TimedSale> {
  if (!shop.taxPolicy) {
    throw new Refusal("Ask the server administrator to save Tax & GST settings, then refresh shared records.");
  }
  const { hasTax: taxEnabled, wholesale } = sale;
  const pricing = { policyRevision: shop.taxPolicy.revision, taxEnabled, wholesale };
  const { order: saved } = await shop.submit({ kind: "credit", order, pricing });
  if (!saved) throw new Refusal("Credit sale needs recovery.");
  return saved;
}
