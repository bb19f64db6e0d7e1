/** The backdrop over the whole window that centres its popup. */
export const POPUP_OVERLAY = "popup-overlay";
/** The card of a popup. */
export const POPUP_SURFACE = "popup-surface";
export const POPUP_SECONDARY = "btn btn-popup";
export const POPUP_PRIMARY = "btn btn-popup btn-main";
export const POPUP_DANGER = "btn btn-popup btn-danger";
