/** What other areas use of purchases. */
export { savePurchase } from "./rules/savePurchase";
