/*
 * Builds the templates of the ruled invoices for sheets. registerDesign fixes language, class
 * names and style when it is called, and returns an object whose render turns one bill into a
 * single section of markup: head, meta row, item grid, notes with totals, payment and signatures.
 * Within the markup the variant changes only a class name, on which rules of registerCss hang.
 * paginateReceiptDocument later finds the section by the text invoice- in its class and the item
 * box by invoice-grid, so these names have to stay in step with it.
 */
import type { ReceiptData } from "../../receipt/receiptData";
import { barcodeBlock, fbrBlock } from "../closing";
import { headerElementsHtml, invoiceNumberLine, metaLines } from "../header";
import { isReturn, labels, paidHow, saleHeading } from "../labels";
import { footerBlock, paymentBlock, summaryBlock, totalBlock } from "../pieces";
import { receiptItemsTable } from "../receiptItemsTable";
import type { PrintedOptions, ReceiptTemplate } from "../receiptTemplate";
import { textHtml } from "../texts";

/** How the head is arranged, and how heavy the rules are. */
export type RegisterVariant = "register" | "wholesale" | "trade";

/**
 * What a single design may change without a variant of its own. A field that is left out falls
 * back to a default.
 */
interface Extras {
  /** The heading of a plain sale, as markup. */
  title?: string;
  /**
   * Plain text, unlike title: it goes through textHtml. It shows on cash sales only, and is not
   * read at all without the urdu flag.
   */
  urduTitle?: string;
  description?: string;
  /**
   * Added behind registerCss, so a rule of equal specificity wins over the shared one.
   */
  css?: string;
}

/**
 * Both languages need the same keys, since one of the two objects is picked and then read by name.
 * Apart from thanks, which goes to footerBlock, the values enter the markup unescaped.
 */
const WORDS = {
  english: {
    customer: "Customer",
    notes: "Notes",
    thanks: "Thank you for your purchase.",
    customerSignature: "Customer signature",
    shopSignature: "Authorized signature",
  },
  urdu: {
    customer: "گاہک",
    notes: "نوٹ",
    thanks: "خریداری کا شکریہ",
    customerSignature: "گاہک کے دستخط",
    shopSignature: "دکاندار کے دستخط",
  },
};

/**
 * Number, description, rate, quantity, total: the same order as STANDARD in fitReceiptColumns,
 * which knows the usual columns by their position.
 */
const URDU_HEADINGS = ["نمبر", "تفصیل", "ریٹ", "مقدار", "کل رقم"];

/** A ruled invoice for sheets of paper, in English or in Urdu with English. */
export function registerDesign(
  id: string,
  name: string,
  variant: RegisterVariant,
  urdu = false,
  extra: Extras = {},
): ReceiptTemplate {
  const words = urdu ? WORDS.urdu : WORDS.english;
  const language = urdu ? "Urdu / English" : "English";
  // The filter drops the false that a design without Urdu leaves in the list. The id urdu-trade
  // gives "invoice invoice-trade invoice-urdu design-urdu-trade". Pagination copies the whole
  // string onto each sheet, so the rules hold there too.
  const classes = ["invoice", `invoice-${variant}`, urdu && "invoice-urdu", `design-${id}`].filter(Boolean).join(" ");
  return {
    id,
    name,
    description:
      extra.description ??
      `${language} ruled ${variant} invoice with product codes, totals and notes. For A5, A4 and Letter paper.`,
    css: registerCss + (extra.css ?? ""),
    // Pagination cuts this section at the item table: what stands above it is repeated on each
    // sheet, and what stands below it closes the last one. Moving a block across the grid
    // therefore changes how often it is printed.
    render: (data, options, paper) => `<section class="${classes}" dir="${urdu ? "rtl" : "ltr"}">
    <div class="invoice-head">
      <div class="invoice-identity">${headerElementsHtml(data, options)}</div>
      <div class="invoice-title">
        <div class="invoice-heading">${urdu ? `${textHtml(urduHeading(data, extra.urduTitle))}<br>` : ""}${heading(data, extra.title)}</div>
        ${invoiceNumberLine(data, options)}
      </div>
    </div>
    ${metaRow(data, options, words.customer)}
    <div class="invoice-grid">${receiptItemsTable(data.lines, options, urdu ? URDU_HEADINGS : [])}</div>
    <div class="invoice-bottom">
      <div class="invoice-notes"><b>${words.notes}</b>${footerBlock(data, options, 1, words.thanks)}</div>
      <div class="invoice-totals">
        ${summaryBlock(data, options)}
        <div class="invoice-total">${totalBlock(data, options, 1)}</div>
      </div>
    </div>
    <div class="invoice-payment">${paymentBlock(data, options)}${fbrBlock(data)}${barcodeBlock(data, options, paper)}</div>
    <div class="invoice-sign"><span>${words.customerSignature}</span><span>${words.shopSignature}</span></div>
  </section>`,
  };
}

function heading(data: ReceiptData, title: string | undefined): string {
  const isPlainSale = !isReturn(data) && !data.exchange;
  // A title of the design's own gives way on returns and exchanges, which keep the title from
  // labels.
  return isPlainSale && title ? saleHeading(data, title) : labels(data).title;
}

const URDU_RECEIPT = "فروخت کی رسید";

function urduHeading(data: ReceiptData, cashTitle = URDU_RECEIPT): string {
  // Asked before isReturn, so a bill that is both gets the heading of an exchange.
  if (data.exchange) return "واپسی اور تبدیلی";
  if (isReturn(data)) return "واپسی رسید";
  // Only a cash sale takes the design's own title; a credit bill keeps its heading whatever
  // cashTitle says.
  return { cash: cashTitle, credit: "ادھار بل", other: URDU_RECEIPT }[paidHow(data)];
}

function metaRow(data: ReceiptData, options: PrintedOptions, customer: string): string {
  const lines = metaLines(data, options);
  // Adds to the very array that metaLines returned, so that has to be a new one on each call. The
  // name is escaped here; the other lines are placed as the markup they already are.
  if (data.customer) lines.push(`${customer}: ${textHtml(data.customer)}`);
  // A bdi of its own keeps an Urdu name from reordering the figures and punctuation of the
  // neighbouring lines.
  return `<div class="invoice-meta">${lines.map((line) => `<bdi>${line}</bdi>`).join("")}</div>`;
}

/** The look that all ruled invoices share. The frame around them is drawn on each page. */
const registerCss = `
  .invoice { font-family: 'Receipt Urdu', 'Segoe UI', Arial, sans-serif }
  .invoice-head { border-bottom: 1px solid; padding-bottom: 4px; margin-bottom: 4px }
  .invoice-identity .shop, .invoice-heading { font-weight: 700 }
  .invoice-title { margin-top: 4px }
  .invoice-meta { display: flex; flex-wrap: wrap; gap: 0 18px; font-size: .9em; margin-bottom: 4px }
  .invoice-grid { border: 1px solid }
  .invoice-grid .receipt-items { margin: 0 }
  .invoice-grid .receipt-items :is(td, th) { padding-left: 3px; padding-right: 3px }
  .invoice-grid :is(th, td) + :is(th, td) { border-left: 1px solid }
  .invoice-grid thead tr:last-child th { border-bottom: 1px solid }
  .invoice-bottom { display: flex; gap: 12px; margin-top: 6px; break-inside: avoid }
  .invoice-notes { flex: 1; min-width: 0; unicode-bidi: plaintext }
  .invoice-notes > b { display: block }
  .invoice-notes > .closing { unicode-bidi: plaintext }
  .invoice-totals { flex: 0 0 44%; min-width: 180px }
  .invoice-total { border: solid; border-width: 2px 0; padding: 2px 0 }
  .invoice-payment { margin-top: 4px }
  .invoice-sign { display: flex; justify-content: space-between; gap: 12px; font-size: .85em }
  .invoice-sign > span { border-top: 1px solid; min-width: 25%; padding-top: 2px; text-align: center }

  .invoice-wholesale .invoice-head { display: flex; gap: 12px }
  .invoice-wholesale .invoice-head > div { flex: 1; min-width: 0; margin-top: 0 }
  .invoice-wholesale .invoice-grid th { background: #eee }
  :is(.invoice-wholesale, .invoice-trade) .invoice-grid td { border-bottom: 1px dotted #999 }
  .invoice-trade .invoice-head { border-bottom-width: 3px }

  .invoice-urdu, .invoice-urdu ~ [data-receipt-returned-items] { font-size: 1.15em }
  .invoice-urdu { font-family: 'Receipt Urdu', 'Segoe UI', Arial, sans-serif }
  .invoice-urdu thead tr:not(:last-child) th { border-bottom: 0 }
  .invoice-urdu th .urdu { white-space: nowrap }
  .invoice-urdu :is(.invoice-identity, .invoice-title) { direction: ltr }
  .invoice-urdu td:nth-child(2) { overflow-wrap: normal; word-break: normal }
`;
