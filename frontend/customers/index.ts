/** The shop's customers and what they owe. */
export { createCustomerWithOpening } from "./rules/createCustomer";
export { addMonths, buildInstallmentPlan, markupRow } from "./rules/installments";
export { sendReceiptOnWhatsApp } from "./whatsapp/send";
export { whatsappNumber } from "./whatsapp/whatsappNumber";

// Accounts, which suppliers have as well.

export { AccountActions } from "./account/AccountActions";
export { AccountEntryDialog } from "./account/AccountEntryDialog";
export { AccountHistory } from "./account/AccountHistory";
export { type EntryFields, entryAmount } from "./account/entryFields";
export { useAccount } from "./account/useAccount";
