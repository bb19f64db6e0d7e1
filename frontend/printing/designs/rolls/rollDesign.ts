/*
 * Turns the few settings of a trade into a full receipt design for the roll. The returned render
 * calls the shared block builders in print order, from heading and header down to the barcode, and
 * joins their markup. Whether the receipt is a plain sale decides the heading, the savings line
 * and the signature; returns and exchanges get the heading from labels and neither of the other
 * two.
 */
import { barcodeBlock, dashes, fbrBlock } from "../closing";
import { headerElementsHtml, invoiceNumberLine } from "../header";
import { isReturn, labels, saleHeading } from "../labels";
import { footerBlock, metaInOneLine, paymentBlock, summaryBlock, totalBlock } from "../pieces";
import { receiptItemsTable } from "../receiptItemsTable";
import type { ReceiptTemplate } from "../receiptTemplate";
import { money } from "../texts";
import { countText } from "./countText";

interface RollDesign extends Pick<ReceiptTemplate, "id" | "name" | "description" | "css"> {
  /** Of a plain sale, as markup. */
  title: string;
  /**
   * Passed to countText, which ignores it once a line has a unit.
   */
  count: "Items" | "Qty";
  /** The title stands above the shop's header. */
  titleFirst?: boolean;
  /** Plain sales have a line for the customer's signature. */
  signature?: boolean;
}

const BASE_CSS = `
  .bz-title { font-weight: 700; margin: 3px 0 }
  .bz-head { text-align: center }
  .shop { font-weight: 700 }
  .receipt-meta-text, .bz-count { font-size: .85em }
  .bz-count, .bz-saved { text-align: center }
  .bz-saved { font-weight: 700; margin-top: 2px }
  .bz-notice { line-height: 1.35; margin-top: 6px; padding: 4px 6px }
  .bz-sign { border-top: 1px solid; font-size: .8em; text-align: center; margin: 30px 20px 0 }
`;

/** A design for the 80 mm roll that suits one trade. */
export function rollDesign({ id, name, description, css, ...design }: RollDesign): ReceiptTemplate {
  return {
    id,
    name,
    description,
    css: BASE_CSS + css,
    // The closing words from labels are only the fallback for a receipt without a footer text. The
    // sizes 1.2 and 0.82 are the design's own, which the shop's text settings build on.
    render(data, options, paper) {
      const isPlainSale = !isReturn(data) && !data.exchange;
      const { title, thanks } = labels(data);
      const heading = `<div class="bz-title receipt-heading">${isPlainSale ? saleHeading(data, design.title) : title}</div>`;
      const header = `<div class="bz-head">${headerElementsHtml(data, options)}</div>`;
      return `
    ${design.titleFirst ? heading + header : header + heading}
    ${invoiceNumberLine(data, options)}
    ${metaInOneLine(data, options)}
    ${dashes()}${receiptItemsTable(data.lines, options)}${dashes()}
    ${summaryBlock(data, options)}${totalBlock(data, options, 1.2)}
    ${paymentBlock(data, options)}
    <div class="bz-count">${countText(data, design.count)}</div>
    ${isPlainSale && data.saved > 0 ? `<div class="bz-saved">YOU SAVED ${money(data.saved)}</div>` : ""}
    ${fbrBlock(data)}
    <div class="bz-notice">${footerBlock(data, options, 0.82, thanks)}</div>
    ${isPlainSale && design.signature ? '<div class="bz-sign">Customer signature</div>' : ""}
    ${barcodeBlock(data, options, paper)}`;
    },
  };
}
