import { POPUP_OVERLAY, POPUP_SURFACE } from "./popupLooks";

/** The looks that list screens share, one for each role. */
export const ds = {
  page: "page",

  card: "card",
  cardPadded: "card p-3.5",
  cardTableWrap: "card overflow-hidden",
  cardHeaderRow: "tinted-row flex items-center gap-2.5 px-3.5 py-2.5",

  filterBar: "card flex flex-wrap items-center gap-2 p-2",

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
