import { Refusal } from "../../../shared/refusal";
import { desktopMessage } from "../../core/desktopMessage";
import { getInvoiceSettings, getShopProfile } from "../../core/settings";
import { showToast } from "../../core/showToast";
import { orderReceiptHtml, type PrintableOrder, receiptPixelWidth } from "../../printing";
import { receiptMessage } from "./messages";

const NOT_OPENED = "WhatsApp could not be opened.";
const RECEIPT_READY =
  "Receipt copied. Paste requested in the opened chat — press Enter to send (or Ctrl+V if it is not there).";

/** Puts a sale's receipt into the chat of a number from `whatsappNumber`, and says how that went. */
export async function sendReceiptOnWhatsApp(order: PrintableOrder, number: string, templateId?: string): Promise<void> {
  const openWhatsApp = window.posDesktop?.openWhatsApp;
  if (!openWhatsApp) {
    openChatLink(number, receiptMessage(order, getShopProfile().name, getInvoiceSettings().footer));
    return;
  }
  const notice = showToast.working("Opening WhatsApp…");
  try {
    const html = await orderReceiptHtml(order, { templateId });
    const { ok, reason } = await openWhatsApp({ number, html, widthPx: receiptPixelWidth(html) });
    if (!ok) throw new Refusal(reason || NOT_OPENED);
    notice.success(RECEIPT_READY, 8_000);
  } catch (failure) {
    notice.error(desktopMessage(failure, NOT_OPENED));
  }
}

/** Puts a text into the chat of a number from `whatsappNumber`. Answers whether that opened; why not has been said. */
export async function sendTextOnWhatsApp(number: string, text: string): Promise<boolean> {
  const openWhatsApp = window.posDesktop?.openWhatsApp;
  if (!openWhatsApp) {
    if (openChatLink(number, text)) return true;
    showToast.error("Allow pop-ups to open WhatsApp.");
    return false;
  }
  const { ok, reason } = await openWhatsApp({ number, text }).catch((failure) => {
    console.error(NOT_OPENED, failure);
    return { ok: false, reason: undefined };
  });
  if (!ok) showToast.error(reason || NOT_OPENED);
  return ok;
}

/** Without the host the browser goes there. False when it opened no window. */
function openChatLink(number: string, text: string): boolean {
  return window.open(whatsappLink(number, text), "_blank") !== null;
}

const whatsappLink = (number: string, text: string): string =>
  `https://wa.me/${number}?text=${encodeURIComponent(text)}`;
