import type { ReceiptOptions } from "../../../shared/records/receipt";
import {
  agriLicences,
  getFbrSettings,
  getInvoiceSettings,
  getPrinterSettings,
  getReceiptOptions,
  getReceiptTemplateId,
  getShopProfile,
} from "../../core/settings";
import { type Paper, paperWidthFromSetting } from "../designs/papers";
import { renderReceiptDocument } from "../document/renderReceiptDocument";
import type { ReceiptContext, ReceiptData, ReceiptShop } from "../receipt/receiptData";

/** What takes the place of the shop's own choices. */
export interface ReceiptOverrides {
  templateId?: string;
  options?: Partial<ReceiptOptions>;
  paper?: Paper;
  /** The page opens the print dialog by itself. */
  autoPrint?: boolean;
}

/** The shop as it stands at the head of its receipts. */
export function receiptShop(): ReceiptShop {
  const { name, address, phone, logo } = getShopProfile();
  return { name, address, phone, logo, ntn: getFbrSettings().sellerNTN };
}

const LICENCE_WORDS = ["Pesticide Lic.", "Fertilizer Reg.", "Seed Lic."];

/** The dealer's licences, as farm supplies must be sold with. */
export function agriLicenceLines(): string[] {
  return agriLicences().flatMap(({ number }, place) => (number ? [`${LICENCE_WORDS[place]} ${number}`] : []));
}

/** What every receipt says of the shop, as it is set at this moment. */
export function receiptContext(fbrHtml?: string): ReceiptContext {
  return { shop: receiptShop(), footer: getInvoiceSettings().footer, licences: agriLicenceLines(), fbrHtml };
}

/** The complete page of a receipt, in the design and on the paper that the shop has chosen. */
export function receiptHtml(data: ReceiptData, overrides: ReceiptOverrides = {}): string {
  return renderReceiptDocument({
    data,
    templateId: overrides.templateId ?? getReceiptTemplateId(),
    options: overrides.options ?? getReceiptOptions(),
    paper: overrides.paper ?? paperWidthFromSetting(getPrinterSettings().paperSize),
    autoPrint: overrides.autoPrint,
  });
}
