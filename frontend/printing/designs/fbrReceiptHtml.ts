/*
 * Turns a sale's entry in the reporting queue into a block for the receipt. An entry that was
 * sent, verified and given a number prints that number, the seller's details and a QR picture; any
 * other state prints one line of status. The picture is awaited, so the markup is complete when
 * the promise resolves.
 */
import type { FbrQueueEntry } from "../../../shared/bridge/fbrChannel";
import { escapeHtml } from "../../../shared/escapeHtml";
import { isFbrEnabled, readFbrQueue } from "../../core/settings/fbr";

const QR = { side: 96, quietModules: 4 };

/** What the tax authority knows of a sale, as markup; nothing for a shop that doesn't report its sales. */
export async function fbrReceiptHtml(invoiceNumber: string): Promise<string | undefined> {
  const entry = (await readFbrQueue()).find(({ id }) => id === invoiceNumber);
  // An entry still prints after reporting was switched off; with reporting on, a sale without an
  // entry reads "Pending".
  if (!entry && !isFbrEnabled()) return undefined;
  const test = entry?.environment === "sandbox" ? " (Sandbox test)" : "";
  if (entry?.status !== "sent" || !entry.verified || !entry.fbrInvoiceNumber) {
    return `<div><b>FBR:</b> ${statusText(entry)}${test}</div>`;
  }
  const seller = `NTN: ${escapeHtml(entry.sellerNTN)}`;
  const register = entry.protocol === "di" ? "" : ` · POS Reg: ${escapeHtml(entry.posRegistrationNumber)}`;
  return [
    `<div><b>FBR Invoice No:</b> ${escapeHtml(entry.fbrInvoiceNumber)}${test}</div>`,
    `<div class="small">${seller}${register}</div>`,
    `<div style="margin-top:4px">${await renderFbrQr(fbrQrPayload(entry.fbrInvoiceNumber))}</div>`,
  ].join("");
}

function statusText(entry: FbrQueueEntry | undefined): string {
  switch (entry?.status) {
    case "failed":
      return "Rejected";
    case "unknown":
      return "Outcome needs review";
    // Reached only when the entry is unverified or has no number, as the caller handles complete
    // ones.
    case "sent":
      return "Legacy record - verification required";
    default:
      return "Pending";
  }
}

/** What the code says to a scanner. */
function fbrQrPayload(fbrInvoiceNumber: string): string {
  return fbrInvoiceNumber;
}

async function renderFbrQr(payload: string): Promise<string> {
  // Loaded on demand, so receipts without a code don't need the library.
  const { toDataURL } = await import("qrcode");
  // The margin counts in modules of the code, not in pixels, and lies within the width.
  const picture = await toDataURL(payload, { width: QR.side, margin: QR.quietModules });
  return `<img src="${picture}" width="${QR.side}" height="${QR.side}" alt="FBR QR">`;
}
