/** Goods that come back, and what they are worth. */
export { type Exchanging, type UsedExchange, useExchange } from "./useExchange";
export { ReturnModal } from "./workspace/ReturnModal";
