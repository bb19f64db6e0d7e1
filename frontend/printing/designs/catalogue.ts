/*
 * Lists the ready-made templates and keeps the trades, paper kind and starting footer of each in a
 * table by template id. Lookups go through `receiptTemplate`, which answers an unknown id with the
 * stars design, so callers get a template whatever they pass. `receiptTemplateInfo` resolves the
 * id that way before it reads the table, and `startingFooter` builds on its answer.
 */
import { type InvoiceConfig, USUAL_RECEIPT_FOOTER } from "../../core/settings/invoices";
import type { SampleBusiness } from "../receipt/sampleProducts";
import { boldTemplate } from "./classic/boldTemplate";
import { columnsTemplate } from "./classic/columnsTemplate";
import { compactTemplate } from "./classic/compactTemplate";
import { feedbackTemplate } from "./classic/feedbackTemplate";
import { groceryTemplate } from "./classic/groceryTemplate";
import { ledgerTemplate } from "./classic/ledgerTemplate";
import { savingsTemplate } from "./classic/savingsTemplate";
import { simpleTemplate } from "./classic/simpleTemplate";
import { starsTemplate } from "./classic/starsTemplate";
import type { ReceiptTemplate } from "./receiptTemplate";
import { businessRollTemplates } from "./rolls/businessRollTemplates";
import { businessSheetTemplates } from "./sheets/businessSheetTemplates";
import { registerTemplates } from "./sheets/registerTemplates";

/** The ready-made receipt designs, in the order in which they are offered. */
export const RECEIPT_TEMPLATES: readonly ReceiptTemplate[] = [
  starsTemplate,
  columnsTemplate,
  simpleTemplate,
  boldTemplate,
  feedbackTemplate,
  savingsTemplate,
  ledgerTemplate,
  compactTemplate,
  ...registerTemplates,
  groceryTemplate,
  ...businessRollTemplates,
  ...businessSheetTemplates,
];

/** The design with this id; what names none prints in the default design. */
export function receiptTemplate(id: string | null | undefined): ReceiptTemplate {
  // `null`, `undefined` and the id of a design that is no longer in the list match nothing and end
  // at the default, so the result is never undefined.
  return RECEIPT_TEMPLATES.find((template) => template.id === id) ?? starsTemplate;
}

/** The trades that a design can suit, in the order in which they are offered. */
export const RECEIPT_BUSINESS_LABELS: Readonly<Record<SampleBusiness, string>> = {
  general: "General",
  garments: "Garments",
  footwear: "Footwear",
  pharmacy: "Pharmacy",
  grocery: "Grocery",
  agri: "Agriculture",
  electronics: "Electronics",
  cosmetics: "Cosmetics",
  wholesale: "Wholesale & Trade",
};

/** The trade whose goods the samples of a shop show. */
export function receiptBusiness(type: string | null | undefined): SampleBusiness {
  // `Object.hasOwn` keeps inherited names out: "toString" would pass an `in` test, but here it
  // becomes "general", as do `null` and an empty text.
  return type && Object.hasOwn(RECEIPT_BUSINESS_LABELS, type) ? (type as SampleBusiness) : "general";
}

/** What the designer tells about a design. */
export interface ReceiptTemplateInfo {
  /** The most suited first. */
  businesses: readonly SampleBusiness[];
  paperKind: "roll" | "sheet" | "any";
  /** The terms of its trade, as a footer to start from. */
  footer?: string;
}

/**
 * `startingFooter` recognises these terms by exact equality. After a change of wording, a shop
 * footer that still holds the old text counts as the shop's own, unless a preset is active.
 */
const EXCHANGE =
  "Exchange within 7 days with this receipt and the price tag. Sale items cannot be exchanged or returned.";
const SIZES = "Please check size and pair before leaving. Exchange within 7 days; worn items cannot be exchanged.";
const MEDICINE =
  "Medicines once sold cannot be returned or exchanged. Check expiry before use. Keep out of reach of children.";
const GOODS = "Please check goods and change before leaving. Fresh and perishable items cannot be returned.";
const WARRANTY =
  "Warranty covers manufacturing defects only. Keep this receipt and the box. Burnt, broken or tampered items are not covered.";
const OPENED = "Opened or used products cannot be returned. Please check shade and expiry before leaving.";
const TAX = "This is a computer generated sales tax invoice. Thank you for your business.";
const AGRI = "Please check bags, bottles, batch and expiry before leaving. Opened or leaked packs cannot be returned.";

/**
 * Without a `footer` the field stays undefined, which is what lets `startingFooter` go on to the
 * shop's words.
 */
const info = (
  businesses: readonly SampleBusiness[],
  paperKind: ReceiptTemplateInfo["paperKind"],
  footer?: string,
): ReceiptTemplateInfo => ({ businesses, paperKind, footer });

const OF_DEFAULT = info(["general"], "any");

/**
 * The keys must equal the templates' ids. They are plain strings to the type checker, so a
 * misspelt or forgotten one goes unnoticed and its design gets `OF_DEFAULT`. The order of the
 * trades counts too: "garments-roll" suits garments before general.
 */
const RECEIPT_TEMPLATE_INFO: Readonly<Record<string, ReceiptTemplateInfo>> = {
  stars: OF_DEFAULT,
  columns: info(["general"], "any"),
  simple: info(["general"], "roll"),
  bold: info(["general", "garments"], "any"),
  feedback: info(["general", "garments", "cosmetics"], "roll"),
  savings: info(["general", "grocery", "cosmetics"], "any"),
  ledger: info(["general", "wholesale"], "any"),
  compact: info(["general", "grocery"], "roll"),
  register: info(["wholesale", "general"], "sheet"),
  wholesale: info(["wholesale", "grocery"], "sheet"),
  trade: info(["wholesale"], "sheet"),
  "urdu-register": info(["wholesale", "general"], "sheet"),
  "urdu-wholesale": info(["wholesale", "grocery"], "sheet"),
  "urdu-trade": info(["wholesale"], "sheet"),
  grocery: info(["grocery"], "any"),
  "garments-roll": info(["garments", "general"], "roll", EXCHANGE),
  "footwear-roll": info(["footwear", "garments"], "roll", SIZES),
  "pharmacy-roll": info(["pharmacy"], "roll", MEDICINE),
  "grocery-roll": info(["grocery"], "roll", GOODS),
  "agri-roll": info(["agri"], "roll", AGRI),
  "electronics-roll": info(["electronics"], "roll", WARRANTY),
  "cosmetics-roll": info(["cosmetics"], "roll", OPENED),
  "tax-roll": info(["general", "wholesale"], "roll", TAX),
  "garments-sheet": info(["garments", "general"], "sheet", EXCHANGE),
  "footwear-sheet": info(["footwear", "garments"], "sheet", SIZES),
  "pharmacy-sheet": info(["pharmacy"], "sheet", MEDICINE),
  "grocery-sheet": info(["grocery"], "sheet", GOODS),
  "agri-sheet": info(["agri"], "sheet", AGRI),
  "urdu-agri": info(["agri"], "sheet", AGRI),
  "electronics-sheet": info(["electronics"], "sheet", WARRANTY),
  "cosmetics-sheet": info(["cosmetics"], "sheet", OPENED),
  "tax-sheet": info(["general", "wholesale"], "sheet", TAX),
};

/**
 * The footer that a ready-made design starts with: the terms of its trade, else the shop's own words. What another
 * design has brought, a ready-made or a saved one, doesn't stay.
 */
export function startingFooter(
  templateId: string,
  shop: Readonly<Pick<InvoiceConfig, "footer" | "activePresetId">>,
): string {
  // Two signs show that the footer came with a design: a preset is active, or the text equals one
  // of the terms in the table.
  const isBrought =
    shop.activePresetId !== null || Object.values(RECEIPT_TEMPLATE_INFO).some(({ footer }) => footer === shop.footer);
  // "tax-roll" gives `TAX` whatever the shop has. "stars" has no terms: a shop footer equal to
  // `EXCHANGE` gives `USUAL_RECEIPT_FOOTER`, while "See you soon" with no active preset is kept.
  return receiptTemplateInfo(templateId).footer ?? (isBrought ? USUAL_RECEIPT_FOOTER : shop.footer);
}

export function receiptTemplateInfo(id: string | null | undefined): ReceiptTemplateInfo {
  // An unknown id reads the entry of "stars"; the fallback serves a listed template that has no
  // entry of its own.
  return RECEIPT_TEMPLATE_INFO[receiptTemplate(id).id] ?? OF_DEFAULT;
}
