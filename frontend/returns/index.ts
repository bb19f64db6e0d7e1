/** Goods that come back, and what they are worth. */
export {
  cancelExchange,
  type ExchangeCredit,
  exchangeRecords,
  pendingExchangeCredit,
  settleExchange,
} from "./rules/exchangeCredit";
export { ReturnModal } from "./workspace/ReturnModal";

// Scans, wherever the cursor stands.
