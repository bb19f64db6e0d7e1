import { useLocation } from "react-router";

/** Whether a purchase has led to the form, for goods that come with it: it brings their stock, which is nowhere else yet. */
export const useIsPurchased = (): boolean => useLocation().state?.isPurchased === true;
