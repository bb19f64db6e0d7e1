/** The shop's customers and what they owe. */
export { ownersOf } from "./list/customerFields";
export { useDeletedOwner } from "./list/useDeletedOwner";
export { WhatsAppReceiptButton } from "./whatsapp/WhatsAppReceiptButton";

// Accounts, which suppliers have as well.

export { AccountActions } from "./account/AccountActions";
export { AccountEntryDialog } from "./account/AccountEntryDialog";
export { AccountHistory } from "./account/AccountHistory";
export { useAccount } from "./account/useAccount";
export { earlierDrawerText, useIsCashierAtCounter, usePaymentNotice } from "./account/usePaymentNotice";
