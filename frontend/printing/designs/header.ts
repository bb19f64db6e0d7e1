/*
 * Makes the top of a receipt: the logo, the shop's elements, the number line and the lines about
 * the receipt's origin. Each piece is built as a finished string, and one that is switched off or
 * has no data becomes empty, so joining the pieces leaves no gaps. Looks come from the shop's
 * styles through elementAttrs, while the design passes the base sizes and the elements it wants.
 * metaLines returns bare lines without a wrapper, so its caller lays them out.
 */
import { escapeHtml } from "../../../shared/escapeHtml";
import type { ElementVariant, HeaderElement } from "../../../shared/records/receipt";
import { pictureAddress } from "../../core/pictures/images";
import { HEADER_ELEMENT_DEFAULT_ORDER } from "../../core/settings/receiptOptions";
import { sortByHeaderOrder } from "../receipt/headerElements";
import type { ReceiptData } from "../receipt/receiptData";
import { returnNumber } from "../receipt/returnTexts";
import { alignmentOf, elementAttrs, MARGINS, pixels } from "./elementStyles";
import { isReturn, labels } from "./labels";
import type { PrintedOptions } from "./receiptTemplate";
import { dateTimeText, textHtml } from "./texts";

/**
 * In pixels; a size that isn't listed here falls back to medium.
 */
const LOGO_SIDES: Readonly<Record<string, number>> = { small: 36, medium: 52, large: 72 };

const LOGO_VARIANTS: Readonly<Record<ElementVariant, string>> = {
  plain: "",
  chip: "border:1px solid currentColor;border-radius:50%;object-fit:cover",
  band: "background:rgba(0,0,0,.06);padding:4px",
  box: "border:1.5px solid currentColor;padding:2px",
};

/** The shop's logo in its square, or nothing. */
export function logo({ shop }: ReceiptData, options: PrintedOptions): string {
  if (!options.showLogo || !shop.logo) return "";
  const side = LOGO_SIDES[options.logoSize] ?? LOGO_SIDES.medium;
  // A stored offset that is no finite number counts as 0, which leaves the positioning out; a
  // negative one moves the logo left.
  const right = pixels(options.logoOffset);
  const rules = [
    `width:${side}px;height:${side}px`,
    `margin-bottom:4px;${MARGINS[alignmentOf(options.logoPosition)]}`,
    right !== 0 && `position:relative;left:${right}px`,
    LOGO_VARIANTS[options.logoVariant],
  ];
  const address = escapeHtml(pictureAddress(shop.logo));
  return `<img class="logo" src="${address}" alt="" style="${rules.filter(Boolean).join(";")}">`;
}

interface HeaderSettings {
  /** The elements wanted; all of them when missing. */
  keys?: readonly HeaderElement[];
  /** The sizes that the shop's own styles start from. */
  shopNameBaseEm?: number;
  /**
   * In em, like the other base sizes. It matters only while the shop's style sets no valid font
   * size in pixels.
   */
  addressBaseEm?: number;
  phoneBaseEm?: number;
  phoneLabel?: string;
}

/** The elements of the shop's header that a design asks for, in the shop's order. */
export function headerElementsHtml(data: ReceiptData, options: PrintedOptions, settings: HeaderSettings = {}): string {
  // The address size needs its default here because the tax number's style uses it directly;
  // elementAttrs itself takes 1 for the other two when they are missing.
  const { keys = HEADER_ELEMENT_DEFAULT_ORDER, shopNameBaseEm, addressBaseEm = 1, phoneBaseEm } = settings;
  const { shop } = data;
  const address = options.showAddress && shop.address ? textHtml(shop.address) : "";
  // The label goes in as it is, so it has to be markup already; only the phone number passes
  // through textHtml.
  const phone = options.showPhone && shop.phone ? (settings.phoneLabel ?? "") + textHtml(shop.phone) : "";
  const taxNumber = options.showNTN && shop.ntn ? `NTN: ${textHtml(shop.ntn)}` : "";
  // The tax number belongs to the address element: it prints even when the address is hidden, but
  // leaving "address" out of the keys drops both. It follows the address's alignment, not its
  // bold, colour band or nudge.
  const elements: Record<HeaderElement, string> = {
    logo: logo(data, options),
    shopName: options.showShopName
      ? `<div class="shop"${elementAttrs(options.shopNameStyle, shopNameBaseEm)}>${textHtml(shop.name)}</div>`
      : "",
    address:
      block(address, elementAttrs(options.addressStyle, addressBaseEm)) +
      block(taxNumber, ` style="font-size:${addressBaseEm}em;text-align:${alignmentOf(options.addressStyle.align)}"`),
    phone: block(phone, elementAttrs(options.phoneStyle, phoneBaseEm)),
  };
  return sortByHeaderOrder(options.headerOrder, keys)
    .map((key) => elements[key])
    .join("");
}

/**
 * Empty content gives an empty string, not an empty div that could still take up space through its
 * padding.
 */
const block = (html: string, attributes: string) => html && `<div${attributes}>${html}</div>`;

export function invoiceNumberLine(data: ReceiptData, options: PrintedOptions, baseEm?: number): string {
  const text = `${labels(data).number}: ${textHtml(returnNumber(data.number))}`;
  return options.showInvoiceNumber ? block(text, elementAttrs(options.invoiceNumberStyle, baseEm)) : "";
}

/** What else says where the receipt comes from: the bill returned against, the date, the cashier, the licences. */
export function metaLines(data: ReceiptData, options: PrintedOptions): string[] {
  // False when the option is off, which the filter at the end removes along with missing values
  // and empty strings.
  const cashier = options.showCashier && data.cashier;
  const lines = [
    isReturn(data) && data.reference && `Invoice: ${textHtml(data.reference)}`,
    data.oldNumber && `Old invoice no: ${textHtml(data.oldNumber)}`,
    dateTimeText(data.time, data.businessDate),
    cashier && `${isReturn(data) ? "By" : "Cashier"}: ${textHtml(cashier)}`,
    ...(isReturn(data) ? [] : (data.licences ?? []).map(textHtml)),
  ];
  return lines.filter((line) => typeof line === "string" && line !== "") as string[];
}
