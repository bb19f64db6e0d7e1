/*
 * Lists the full-page invoice designs for different trades, all built by registerDesign on one of
 * three variants: register, wholesale or trade. The variant brings the shared look, and each entry
 * adds its title, description and a few rules of its own. Those rules are nested under a class
 * made from the design's id, so they apply only inside an element with that class and outweigh the
 * same selectors in the shared CSS.
 */
import type { ReceiptTemplate } from "../receiptTemplate";
import { type RegisterVariant, registerDesign } from "./registerDesign";

/**
 * For the register and trade variants; the shared CSS already shades the headings of wholesale.
 */
const SHADED_HEADINGS = ".invoice-grid th { background: #eee }";

/** The rules hold within this design alone. */
const scoped = (id: string, css: string) => `.design-${id} { ${css} }`;

/**
 * Uses one id for both the template and its CSS scope, so that the two can't drift apart.
 */
function sheet(
  id: string,
  name: string,
  variant: RegisterVariant,
  title: string,
  description: string,
  css: string,
): ReceiptTemplate {
  return registerDesign(id, name, variant, false, { title, description, css: scoped(id, css) });
}

/**
 * The Urdu memo calls registerDesign itself, because sheet passes a fixed false and has no place
 * for a second title. It therefore names its id twice, and both have to stay equal or its rules
 * match nothing. In the serif design, "&" stands for the scoped element itself, which sets the
 * font for everything inside. The grocery rows use !important so that their tight padding beats
 * ordinary rules, however specific those are.
 */
export const businessSheetTemplates: readonly ReceiptTemplate[] = [
  sheet(
    "garments-sheet",
    "Open Grid Invoice",
    "register",
    "SALES INVOICE",
    "Centred header, an open item grid with a shaded heading row, terms in the notes and two signatures. Suits clothing, fabric and any retail shop.",
    `${SHADED_HEADINGS} .invoice-heading { letter-spacing: .2em }`,
  ),
  sheet(
    "footwear-sheet",
    "Split Header Invoice",
    "wholesale",
    "SALES INVOICE",
    "Shop details on the left, invoice number on the right, a size and quantity grid and a shaded heading row. Suits shoes, bags and sized goods.",
    ".invoice-head { border-bottom-width: 2px } .invoice-total { border-style: double; border-width: 4px 0 }",
  ),
  sheet(
    "pharmacy-sheet",
    "Clinical Invoice",
    "register",
    "INVOICE",
    "Plain ruled invoice with a thick rule under the header, patient and doctor lines when a prescription is recorded, and room for the terms. Suits medical stores and clinics.",
    ".invoice-head { border-bottom-width: 3px } .invoice-grid th { border-top: 1px solid; font-weight: 700 }",
  ),
  sheet(
    "grocery-sheet",
    "Cash Memo Sheet",
    "wholesale",
    "CASH MEMO",
    "Dense rows for long baskets with loose goods in kg or litres, a split header and a bold total. Suits kiryana, marts and busy counters.",
    ".receipt-items td { padding-top: 2px !important; padding-bottom: 2px !important }",
  ),
  sheet(
    "agri-sheet",
    "Agri Cash Memo Sheet",
    "trade",
    "CASH MEMO",
    "Cash memo for khaad, spray and beej dealers: licence numbers, farmer CNIC and village, batch, expiry and registration no per item, and two signatures.",
    `${SHADED_HEADINGS} .invoice-meta { font-weight: 600 }`,
  ),
  registerDesign("urdu-agri", "Urdu Agri Cash Memo", "trade", true, {
    title: "CASH MEMO",
    urduTitle: "کیش میمو",
    description:
      "Urdu / English cash memo for khaad, spray and beej dealers: Urdu headings and columns, licence numbers, farmer CNIC and village, batch, expiry and registration no per item.",
    css: scoped(
      "urdu-agri",
      ".invoice-heading { line-height: 2; padding-top: 4px } .invoice-meta { font-weight: 600 }",
    ),
  }),
  sheet(
    "electronics-sheet",
    "Warranty Invoice",
    "trade",
    "SALES &amp; WARRANTY INVOICE",
    "Heavy-framed invoice with serial or IMEI and warranty date under each item, terms in a notes box and two signatures. Suits electronics, mobiles and appliances.",
    `${SHADED_HEADINGS} .invoice-notes { border: 1px solid; padding: 4px 6px }`,
  ),
  sheet(
    "cosmetics-sheet",
    "Serif Invoice",
    "register",
    "SALES INVOICE",
    "Soft serif invoice with spaced capitals and thin rules. Suits beauty, gifts and boutiques.",
    `& { font-family: 'Receipt Urdu', Georgia, 'Times New Roman', serif }
     .invoice-heading { font-weight: 400; letter-spacing: .3em }
     .invoice-identity .shop { font-weight: 400; letter-spacing: .15em }`,
  ),
  sheet(
    "tax-sheet",
    "Sales Tax Invoice",
    "trade",
    "SALES TAX INVOICE",
    "Sales tax invoice: the shop NTN prints under the address, tax is shown apart, with the FBR block, notes and two signatures.",
    ".invoice-heading { border: 2px solid; padding: 3px 6px }",
  ),
];
