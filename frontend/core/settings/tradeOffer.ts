import { useStored } from "../store/useStored";
import { getSetting } from "./values";

const isOffered = () => getSetting("pos_trade_discount_enabled");
const enteredIn = () => getSetting("pos_trade_discount_mode");

/** Whether lines can have a trade offer, kept up to date. */
export const useTradeOffers = () => useStored(isOffered);

/** In what a trade offer is entered, kept up to date. */
export const useTradeOfferMode = () => useStored(enteredIn);
