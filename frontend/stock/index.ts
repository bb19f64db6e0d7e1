/** Stands under a sale's receipt. */
export { GodownSlipButton } from "./slips/GodownSlipButton";
