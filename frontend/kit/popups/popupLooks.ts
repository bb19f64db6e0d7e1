/** The backdrop over the whole window that centres its popup. */
export const POPUP_OVERLAY = "popup-overlay";
/** The card of a popup. */
export const POPUP_SURFACE = "popup-surface";
