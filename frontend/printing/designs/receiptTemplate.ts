import type { ReceiptOptions } from "../../../shared/records/receipt";
import type { ReceiptData } from "../receipt/receiptData";
import type { Paper } from "./papers";

/** The shop's layout as it is printed on one paper. */
export interface PrintedOptions extends ReceiptOptions {
  /** On the narrow roll: no discounts with the items, one line with all savings instead. */
  hideItemDiscountDetails?: boolean;
}

export interface PaperLayout {
  width: Paper;
  /** The 58 mm roll. */
  narrow: boolean;
}

/** One receipt design. It decides the order of the pieces and what surrounds them. */
export interface ReceiptTemplate {
  /** What the shop's settings and its saved designs hold. */
  id: string;
  name: string;
  description: string;
  css: string;
  /** The markup of the receipt itself, without its page. */
  render(data: ReceiptData, options: PrintedOptions, paper: PaperLayout): string;
}
