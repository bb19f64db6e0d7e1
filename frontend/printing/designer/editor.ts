import type { HeaderElement, ReceiptOptions } from "../../../shared/records/receipt";
import type { Paper } from "../designs/papers";
import { HEADER_ELEMENT_LABELS } from "../receipt/headerElements";

/** The elements that have settings of their own. */
export type ElementKey = HeaderElement | "invoiceNumber" | "footer";

/** What the panels show, and how they change it. */
export interface ReceiptEditor {
  options: ReceiptOptions;
  paper: Paper;
  footer: string;
  /** Lays the fields over the options; the others stay as they are. */
  change(fields: Partial<ReceiptOptions>): void;
  changeFooter(text: string): void;
  /** The element whose settings are open. */
  open: ElementKey | undefined;
  toggleOpen(key: ElementKey): void;
  /** The font size, in pixels, at which the canvas draws the shop's name. */
  drawnShopNameSize(): number | undefined;
}

export const elementName = (key: ElementKey): string =>
  key === "invoiceNumber" || key === "footer" ? key : HEADER_ELEMENT_LABELS[key];
