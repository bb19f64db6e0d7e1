/** What other areas use of purchases. */
export { nextPurchaseInvoice, purchaseNumber } from "./rules/purchaseNumber";
export { savePurchase } from "./rules/savePurchase";
