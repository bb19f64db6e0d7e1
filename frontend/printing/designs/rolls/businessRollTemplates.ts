/*
 * Lists the roll designs for different trades, each made by handing plain settings to rollDesign,
 * which supplies the shared markup and base styles. The entries hold no rendering code: they
 * differ in texts, in the choice of count, in two optional flags and in the CSS added after the
 * base rules. The title reaches plain sales only, since returns and exchanges take their heading
 * from the labels. The id is what a shop's settings store, so changing one breaks the link to a
 * choice already saved.
 */
import type { ReceiptTemplate } from "../receiptTemplate";
import { rollDesign } from "./rollDesign";

/**
 * The added CSS wins over base rules of equal weight because it comes later: the pharmacy design
 * turns the centred header to the left, and the serif one makes the bold title normal. In each
 * border pair the shorthand has to stand first, for it resets the widths; a double border needs
 * 3px to show two lines. The rules are not scoped, and some style the body itself, so two of these
 * stylesheets on one page would mix. With count "Qty", a basket containing a line with a unit
 * still prints "Items" and the number of lines.
 */
export const businessRollTemplates: readonly ReceiptTemplate[] = [
  rollDesign({
    id: "garments-roll",
    name: "Boxed Exchange",
    description:
      "Boxed heading, item and quantity count, a black total bar and a dashed terms note. Suits clothing, fabric and any shop with an exchange policy.",
    title: "SALES RECEIPT",
    count: "Items",
    css: `
      .bz-title { border: 1px solid; padding: 2px 6px }
      .total { background: #000; color: #fff; padding: 3px 6px; margin: 3px 0 }
      .bz-notice { border: 1px dashed }`,
  }),
  rollDesign({
    id: "footwear-roll",
    name: "Double Rule",
    description:
      "Double-ruled heading, the size shown beside each item, a quantity count and ruled terms. Suits shoes, bags and sized goods.",
    title: "SALES RECEIPT",
    count: "Qty",
    css: `
      .bz-title { border: double; border-width: 3px 0; padding: 2px 0 }
      .total, .bz-notice { border: solid; border-width: 1px 0 }
      .total { padding: 2px 0; margin: 3px 0 }`,
  }),
  rollDesign({
    id: "pharmacy-roll",
    name: "Prescription Bill",
    description:
      "Heading on top, left-aligned details, patient and doctor lines when a prescription is recorded, and a boxed terms note. Suits medical stores and clinics.",
    title: "CASH BILL",
    count: "Items",
    titleFirst: true,
    css: `
      .bz-title { border-bottom: 2px solid; padding-bottom: 2px }
      .bz-head { text-align: left }
      .total { border: 2px solid; padding: 2px 6px; margin: 3px 0 }
      .bz-notice { border: 1px solid }`,
  }),
  rollDesign({
    id: "grocery-roll",
    name: "Dense Cash Memo",
    description:
      "Tight lines for long baskets, loose goods printed in kg or litres, an item count and a big total. Suits kiryana, marts and any busy counter.",
    title: "CASH MEMO",
    count: "Items",
    css: `
      body { line-height: 1.45 }
      .bz-title { background: #000; color: #fff; padding: 2px 6px }
      .total { border-top: 2px solid; margin-top: 3px; padding-top: 2px }
      .bz-notice { border-top: 1px dotted }`,
  }),
  rollDesign({
    id: "agri-roll",
    name: "Agri Cash Memo",
    description:
      "Cash memo for khaad, spray and beej: dealer licence numbers under the date, batch, expiry and registration no under each item, farmer CNIC and village, and a signature line.",
    title: "CASH MEMO",
    count: "Items",
    titleFirst: true,
    signature: true,
    css: `
      .bz-title, .total { border: solid; border-width: 2px 0; padding: 2px 0; margin: 3px 0 }
      .bz-notice { border: 1px solid }
      .bz-notice > .closing { unicode-bidi: plaintext }`,
  }),
  rollDesign({
    id: "electronics-roll",
    name: "Warranty Box",
    description:
      "Terms in a heavy box and a signature line; each unit shows its serial or IMEI and warranty date. Suits electronics, mobiles and appliances.",
    title: "SALES &amp; WARRANTY RECEIPT",
    count: "Items",
    signature: true,
    css: `
      .bz-title { border-bottom: 2px solid; padding-bottom: 2px }
      .total { border-top: 2px solid; margin-top: 3px; padding-top: 2px }
      .bz-notice { border: 2px solid }`,
  }),
  rollDesign({
    id: "cosmetics-roll",
    name: "Soft Serif",
    description:
      "Soft serif look with spaced capitals, thin rules and an italic terms line. Suits beauty, gifts and boutiques.",
    title: "SALES RECEIPT",
    count: "Items",
    css: `
      body { font-family: 'Receipt Urdu', Georgia, 'Times New Roman', serif }
      .bz-title, .total { border: solid; border-width: 1px 0; padding: 2px 0; margin: 3px 0 }
      .bz-title { font-weight: 400 }
      .bz-notice { font-style: italic }`,
  }),
  rollDesign({
    id: "tax-roll",
    name: "Tax Invoice (Roll)",
    description:
      "Sales tax invoice for a thermal roll: the shop NTN prints under the address, tax is shown apart and the FBR block fits underneath.",
    title: "SALES TAX INVOICE",
    count: "Items",
    titleFirst: true,
    css: `
      .bz-title { border: 2px solid; padding: 2px 6px }
      .total { border: solid; border-width: 2px 0; padding: 2px 0; margin: 3px 0 }
      .bz-notice { border-top: 1px dashed }`,
  }),
];
