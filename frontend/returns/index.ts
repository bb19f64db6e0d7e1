/** Goods that come back, and what they are worth. */
export { mayCancelBills } from "./mayCancelBills";
export { UnstockedNotes } from "./UnstockedNotes";
export { type Exchanging, type UsedExchange, useExchange } from "./useExchange";
export { ReturnModal } from "./workspace/ReturnModal";
export { RETURN_SAVED_NAME } from "./workspace/ReturnSaved";
