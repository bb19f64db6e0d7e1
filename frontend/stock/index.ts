/** The shop's stock, and how it is described. */
export { warrantyUntil } from "./rules/warranty";

// What changes it.

export { closeGodown } from "./rules/godownTransfers";

// The buttons that stand under a sale's receipt.

export { GodownSlipButton } from "./slips/GodownSlipButton";
export { WhatsAppReceiptButton } from "./slips/WhatsAppReceiptButton";
