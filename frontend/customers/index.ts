/** The shop's customers and what they owe. */
export { type AccountLine, type AccountView, accountView } from "./ledger/accountView";
export { type EntryFields, type EntryType, entryProblems, entryRow, TXN_TYPES } from "./ledger/manualEntry";
export { useCalendarDay } from "./ledger/useCalendarDay";
export { customerSalesTotals } from "./list/customerSalesTotals";
export {
  type CustomerDetails,
  createCustomerWithOpening,
  NO_OPENING,
  type OpeningBalance,
} from "./rules/createCustomer";
export {
  addMonths,
  buildInstallmentPlan,
  type InstallmentRow,
  type InstallmentSummary,
  installmentRows,
  MAX_INSTALLMENT_MONTHS,
  markupRow,
  summarizeInstallments,
} from "./rules/installments";
export { rupees } from "./rupees";
export { sendReceiptOnWhatsApp, sendTextOnWhatsApp } from "./whatsapp/send";
export { whatsappNumber } from "./whatsapp/whatsappNumber";
