import type { Identified } from "./common";

export type TextSize = "small" | "normal" | "large";
export type Alignment = "left" | "center" | "right";
export type HeaderElement = "logo" | "shopName" | "address" | "phone";
export type ItemField = "serial" | "product" | "barcode" | "price" | "quantity" | "discount" | "total";
/** Bare, in a pill with a thin border, on a light grey band, or in a box. */
export type ElementVariant = "plain" | "chip" | "band" | "box";

/** The look of one header or footer element. Measures are pixels. */
export interface ElementStyle {
  size: TextSize;
  align: Alignment | "default";
  offset: number;
  variant: ElementVariant;
  uppercase: boolean;
  underline: boolean;
  fontSize?: number;
  verticalOffset?: number;
  bold?: boolean;
  italic?: boolean;
}

/** Where and how one field of the bought items is printed. */
export interface ItemColumn {
  key: ItemField;
  label: string;
  placement: "column" | "inline" | "above" | "below" | "hidden";
  /** The column it goes with when it is none itself. */
  anchor: ItemField;
  width: number;
  align: Alignment;
  fontSize?: number;
  bold?: boolean;
}

/** How the shop's receipts are laid out, whatever design they print with (`invoice_layout`). */
export interface ReceiptOptions {
  showLogo: boolean;
  logoPosition: Alignment;
  logoSize: "small" | "medium" | "large";
  logoOffset: number;
  logoVariant: ElementVariant;
  showShopName: boolean;
  showAddress: boolean;
  showPhone: boolean;
  showNTN: boolean;
  showInvoiceNumber: boolean;
  headerOrder: readonly HeaderElement[];
  showItemDiscount: boolean;
  showTaxSeparate: boolean;
  showCashier: boolean;
  showBarcode: boolean;
  itemTextSize: TextSize;
  totalTextSize: TextSize;
  shopNameStyle: ElementStyle;
  addressStyle: ElementStyle;
  phoneStyle: ElementStyle;
  invoiceNumberStyle: ElementStyle;
  footerStyle: ElementStyle;
  productAlign: Alignment;
  metaAlign: Alignment;
  barcodeAlign: Alignment;
  headingAlign: Alignment;
  rowPadding: number;
  showSignatures: boolean;
  compactItems: boolean;
  /** Empty: the usual fields. */
  itemColumns: readonly ItemColumn[];
  autoFitAmounts: boolean;
}

/** A receipt design that the shop saved under its own name (`invoice_saved_presets`). */
export interface ReceiptPreset extends Identified {
  name: string;
  templateId: string;
  options: ReceiptOptions;
  footer: string;
  paper?: string;
  /** Milliseconds. */
  savedAt: number;
}
