/**
 * The kit's looks by their names, for what no piece of it covers. Screens take the pieces: `Button`, the fields, `Card`
 * and the tables look like this by themselves.
 */
import { classes } from "./classes";

/** The backdrop over the whole window that centres its popup. */
export const POPUP_OVERLAY = "popup-overlay";
/** The card of a popup. */
export const POPUP_SURFACE = "popup-surface";
export const POPUP_SECONDARY = "btn btn-popup";
export const POPUP_PRIMARY = "btn btn-popup btn-main";
export const POPUP_DANGER = "btn btn-popup btn-danger";

export const formFieldCls = (withIcon = true, error = false) =>
  classes("control", withIcon && "control-with-icon", error && "control-bad");
export const formFieldIconCls = "control-icon";
export const formLabelCls = "field-label";
export const formCancelBtnCls = POPUP_SECONDARY;
export const formPrimaryBtnCls = POPUP_PRIMARY;
export const formDangerBtnCls = POPUP_DANGER;

/** The looks that list screens share, one for each role. */
export const ds = {
  page: "page",

  card: "card",
  cardPadded: "card p-3.5",
  cardTableWrap: "card overflow-hidden",
  cardHeaderRow: "tinted-row flex items-center gap-2.5 px-3.5 py-2.5",

  filterBar: "card filter-bar",

  tableHeaderRow: "",
  tableTh: "list-head",
  tableThRight: "list-head text-right",
  tableBody: "",
  tableTr: "list-row",
  tableTd: "list-cell",
  tableTdRight: "list-cell text-right",
  tableTdMuted: "list-cell text-muted",
  tableEmpty: "px-6 py-12 text-center text-muted",

  pageTitle: "page-title",
  pageSubtitle: "page-subtitle",
  sectionTitle: "font-strong",
  label: "field-label",

  input: "control",
  inputSm: "control control-sm",
  select: "control",
  selectSm: "control control-sm",

  btnPrimary: "btn btn-main",
  btnSecondary: "btn",
  btnSecondarySm: "btn btn-sm",
  btnGhost: "icon-btn",
  btnWhatsApp: "btn btn-whatsapp",

  badgeSuccess: "badge badge-good",
  badgeWarning: "badge badge-warn",
  badgeDanger: "badge badge-bad",
  badgeBlue: "badge badge-accent",
  badgeNeutral: "badge badge-neutral",

  modalBackdrop: POPUP_OVERLAY,
  modal: `${POPUP_SURFACE} popup-height w-full overflow-y-auto`,
  modalHeader: "tinted-row flex items-center gap-3 px-4 py-3",
  modalBody: "p-4",
  modalFooter: "flex flex-wrap justify-end gap-2 border-t border-line px-4 py-3",
};
