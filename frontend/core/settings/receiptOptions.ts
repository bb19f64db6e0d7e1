/*
 * Turns the stored receipt layout into a complete one, and a chosen layout into what is stored.
 * Merging goes through the names of the defaults, so the result holds every option, and a stored
 * name that is not among them is dropped. Values are compared by kind and not by range. A chosen
 * layout carries a mark beside its discount switch; reading ignores a stored switch that lacks it.
 */
import type { ElementStyle, HeaderElement, ReceiptOptions } from "../../../shared/records/receipt";
import type { Stored } from "../../../shared/records/stored";
import { readJson } from "./values";

export const HEADER_ELEMENT_DEFAULT_ORDER: readonly HeaderElement[] = ["logo", "shopName", "address", "phone"];

export const ELEMENT_STYLE_DEFAULT: Readonly<ElementStyle> = {
  size: "normal",
  align: "default",
  offset: 0,
  variant: "plain",
  uppercase: false,
  underline: false,
};

export const RECEIPT_OPTION_DEFAULTS: Readonly<ReceiptOptions> = {
  showLogo: false,
  logoPosition: "center",
  logoSize: "medium",
  logoOffset: 0,
  logoVariant: "plain",
  showShopName: true,
  showAddress: true,
  showPhone: true,
  showNTN: false,
  showInvoiceNumber: true,
  headerOrder: HEADER_ELEMENT_DEFAULT_ORDER,
  showItemDiscount: true,
  showTaxSeparate: true,
  showCashier: false,
  showBarcode: false,
  itemTextSize: "normal",
  totalTextSize: "normal",
  shopNameStyle: ELEMENT_STYLE_DEFAULT,
  addressStyle: ELEMENT_STYLE_DEFAULT,
  phoneStyle: ELEMENT_STYLE_DEFAULT,
  invoiceNumberStyle: ELEMENT_STYLE_DEFAULT,
  footerStyle: ELEMENT_STYLE_DEFAULT,
  productAlign: "left",
  metaAlign: "center",
  barcodeAlign: "center",
  headingAlign: "center",
  rowPadding: 2,
  showSignatures: true,
  compactItems: false,
  itemColumns: [],
  autoFitAmounts: true,
};

/** Older layouts hold a discount switch that nobody chose: it counts only beside this mark. */
const ITEM_DISCOUNT_CHOSEN = "itemDiscountChosen";

/**
 * For a list, null and a record alike, `typeof` says "object". Telling them apart here makes a
 * stored `headerOrder` of {} fall back to the default list.
 */
const kindOf = (value: unknown) => (Array.isArray(value) ? "list" : value === null ? "nothing" : typeof value);

/** The layout of the shop's receipts. */
export function getReceiptOptions(): ReceiptOptions {
  const stored = readJson("invoice_layout", {}) as Record<string, unknown>;
  // Without the mark the switch comes from the defaults, so a stored false reads as true.
  const { showItemDiscount } = stored[ITEM_DISCOUNT_CHOSEN] === true ? stored : RECEIPT_OPTION_DEFAULTS;
  return mergeReceiptOptions({ ...stored, showItemDiscount });
}

/** A whole layout from one that was stored: what is missing in it, or of another form, takes its default. */
export function mergeReceiptOptions(stored: { readonly [Name in keyof ReceiptOptions]?: unknown }): ReceiptOptions {
  const options = Object.entries(RECEIPT_OPTION_DEFAULTS).map(([name, usual]) => {
    // A missing option is undefined here, a kind that no default has, so it takes the default.
    const value = stored[name as keyof ReceiptOptions];
    return [name, kindOf(value) === kindOf(usual) ? value : usual];
  });
  return Object.fromEntries(options) as ReceiptOptions;
}

export function chosenReceiptLayout(options: ReceiptOptions): Stored<"invoice_layout"> {
  return { ...options, [ITEM_DISCOUNT_CHOSEN]: true };
}
