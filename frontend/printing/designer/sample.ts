import { getBusinessTypeId, getInvoiceSettings } from "../../core/settings";
import { receiptBusiness } from "../designs/catalogue";

/** What the made-up receipts of the designer have in common. */
export interface Sample {
  number: string;
  business: string;
}

/** The next receipts are numbered like this, and sell goods of this trade. */
export function shopSample(): Sample {
  const { prefix, startNumber } = getInvoiceSettings();
  const first = Math.max(1, Number.parseInt(startNumber, 10) || 1);
  return { number: `${prefix}${first}`, business: receiptBusiness(getBusinessTypeId()) };
}
