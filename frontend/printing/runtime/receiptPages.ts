/*
 * Builds the receipt of a sale, of a return and of a made-up sale. A record goes to its data
 * builder together with the shop's settings as they are read at that moment, and the two functions
 * that answer a page hand the resulting data on to `receiptHtml`. A real sale or return is awaited
 * because stored details may have to be fetched first, while the sample comes at once.
 */
import { getInvoiceSettings, readList } from "../../core/settings";
import { findSaleAsync } from "../../core/store/storeClient";
import { fbrReceiptHtml } from "../designs/fbrReceiptHtml";
import { orderReceiptData } from "../receipt/orderReceiptData";
import type { PrintableOrder, PrintableReturn, ReceiptData } from "../receipt/receiptData";
import { returnReceiptData } from "../receipt/returnReceiptData";
import { sampleReceiptData } from "../receipt/sampleReceiptData";
import { agriLicenceLines, type ReceiptOverrides, receiptContext, receiptHtml, receiptShop } from "./receiptContext";

export interface SampleOverrides extends ReceiptOverrides {
  footer?: string;
  number?: string;
  itemCount?: number;
  /** The trade whose goods it shows. */
  business?: string;
}

/** The receipt of a sale as it stands now, less what came back since. */
export async function orderReceiptHtml(order: PrintableOrder, overrides?: ReceiptOverrides): Promise<string> {
  return receiptHtml(await currentOrderReceipt(order), overrides);
}

/** The receipt of a made-up sale. */
export function sampleReceiptHtml(overrides: SampleOverrides = {}): string {
  return receiptHtml(sampleReceipt(overrides), overrides);
}

/** What a sale's receipt says. An original one leaves out what came back since. */
export async function currentOrderReceipt(order: PrintableOrder, isOriginal = false): Promise<ReceiptData> {
  const stored = readList("pos_returns");
  const { exchange } = order;
  // Stored returns are searched only when the exchange doesn't carry its returned items itself.
  // Without a match `returned` is falsy and the order goes on as it came; with one, a copy gets
  // the items and the caller's order stays unchanged.
  const returned = exchange && !exchange.returnedItems && stored.find(({ id }) => id === exchange.returnId);
  const shown = returned ? { ...order, exchange: { ...exchange, returnedItems: returned.items } } : order;
  const fbrHtml = order.draft ? undefined : await fbrReceiptHtml(order.id);
  const returns = order.draft || isOriginal ? [] : stored;
  return orderReceiptData(shown, { ...receiptContext(fbrHtml), returns });
}

export async function returnReceipt(record: PrintableReturn): Promise<ReceiptData> {
  const { exchangeSettled, exchangeSaleTotal } = record;
  // `exchangeSettled` is either "cash-refund" or the id of the sale that replaced the goods. That
  // sale is looked up only when the record has no total for it, and if none is found the record
  // goes on without one.
  const isReplaced = exchangeSettled !== undefined && exchangeSettled !== "cash-refund";
  const replacement = isReplaced && exchangeSaleTotal === undefined ? await findSaleAsync(exchangeSettled) : null;
  const settled = replacement ? { ...record, exchangeSaleTotal: replacement.total } : record;
  return returnReceiptData(settled, receiptContext());
}

export function sampleReceipt({ footer, number, itemCount, business }: SampleOverrides): ReceiptData {
  const licences = agriLicenceLines();
  const data = sampleReceiptData(receiptShop(), footer ?? getInvoiceSettings().footer, number, itemCount, business);
  return licences.length > 0 ? { ...data, licences } : data;
}
