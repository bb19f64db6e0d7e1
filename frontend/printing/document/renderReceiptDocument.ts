import { escapeHtml } from "../../../shared/escapeHtml";
import { randomCharacters } from "../../../shared/ids";
import type { ReceiptOptions } from "../../../shared/records/receipt";
import { mergeReceiptOptions } from "../../core/settings/receiptOptions";
import { receiptTemplate } from "../designs/catalogue";
import { dashes } from "../designs/closing";
import { isReturn } from "../designs/labels";
import { isSheet, type Paper, resolveReceiptPaper } from "../designs/papers";
import { receiptItemsTable } from "../designs/receiptItemsTable";
import type { PrintedOptions } from "../designs/receiptTemplate";
import type { ReceiptData } from "../receipt/receiptData";
import { receiptPaperOptions } from "../receipt/receiptPaperOptions";
import { urduFontCssFor } from "../urduFont";
import { AUTO_PRINT_SCRIPT, layoutScript } from "./layoutScript";
import { receiptStyle } from "./receiptStyle";

interface ReceiptDocumentInput {
  data: ReceiptData;
  templateId?: string;
  options: Partial<ReceiptOptions>;
  /** A paper that the design can't use gives way to the design's first one. */
  paper?: Paper;
  /** The page opens the print dialog by itself. */
  autoPrint?: boolean;
}

/** Only scripts with this key run in a receipt's page: nothing that was ever stored can know it. */
const SCRIPT_KEY = randomCharacters(24);
const PAGE_RULES = [
  "default-src 'none'",
  `script-src 'nonce-${SCRIPT_KEY}'`,
  "style-src 'unsafe-inline'",
  "font-src data:",
  "img-src 'self' data: blob:",
].join("; ");

const DRAFT_NOTICE = `<div data-receipt-draft style="border:2px solid #000;padding:6px;margin-bottom:8px;text-align:center;font-weight:800">DRAFT — Sale Not Completed<br><span style="font-size:.85em">Not a payment receipt</span></div>`;

/** A receipt as one complete page, which lays itself out where it is opened. */
export function renderReceiptDocument(input: ReceiptDocumentInput): string {
  const { data, autoPrint = false } = input;
  const template = receiptTemplate(input.templateId);
  const paper = resolveReceiptPaper(template.id, input.paper ?? "80mm");
  const options = receiptPaperOptions(mergeReceiptOptions(input.options), paper);
  const content = [
    data.draft ? DRAFT_NOTICE : "",
    template.render(data, options, { width: paper, narrow: paper === "58mm" }),
    returnedItems(data, options),
  ].join("");
  const scripts = [layoutScript(paper, options.autoFitAmounts), autoPrint && AUTO_PRINT_SCRIPT].filter(Boolean);
  return `<!doctype html>
<html>
<head>
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="${PAGE_RULES}">
<title>${escapeHtml(`${kindOf(data)} ${data.number}`)}</title>
<style data-receipt-fonts>${urduFontCssFor(content)}</style>
<style>${receiptStyle(template, options, paper)}</style>
</head>
<body data-template="${template.id}" data-paper="${paper}" data-sheet="${isSheet(paper)}" data-fit-columns="${options.autoFitAmounts}">
${isSheet(paper) ? `<div data-receipt-sheet-source>${content}</div>` : content}
${scripts.map((script) => `<script nonce="${SCRIPT_KEY}">${script}</script>`).join("\n")}
</body>
</html>`;
}

function kindOf(data: ReceiptData): string {
  if (data.exchange) return "Return & Exchange";
  return isReturn(data) ? "Return" : "Receipt";
}

/** What came back in an exchange, on the bill of what replaces it. */
function returnedItems({ exchange }: ReceiptData, options: PrintedOptions): string {
  const lines = exchange?.returnedLines ?? [];
  if (lines.length === 0) return "";
  const table = receiptItemsTable(lines, options);
  return `<div data-receipt-returned-items>${dashes()}<div class="b">Returned items</div>${table}</div>`;
}
