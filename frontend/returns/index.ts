/** Goods that come back, and what they are worth. */
export { pendingExchangeCredit } from "./pendingExchangeCredit";
export { ReturnModal } from "./workspace/ReturnModal";
