import { localDay } from "../../../shared/day/businessDay";
import { normalizeSearch } from "../../../shared/searchText";
import { type CatalogueItem, isExpired } from "../../catalogue";
import { optionLabel } from "./optionLabels";
import { hasColor, type ProductGroup, retailPrice } from "./productGroups";

export interface SizeCard {
  variant: CatalogueItem;
  label: string;
  isExpired: boolean;
  /** Sold out or expired. */
  isDisabled: boolean;
  isLow: boolean;
}

export interface SizeCards {
  /** Colour by colour; the first card has the number 1. */
  cards: SizeCard[];
  /** A digit means the card with this number. Where digits are written on the cards, they mean what they say. */
  isNumbered: boolean;
  /** Long labels need wider cards. */
  isWide: boolean;
  hasPrices: boolean;
  hasColors: boolean;
}

/** What the customer can choose from. A phone that was sold is no choice. */
export function sizeCards({ first, variants }: ProductGroup, day = localDay(new Date())): SizeCards {
  const choices = variants.filter(({ serial, stock }) => !serial || stock > 0);
  const hasUnits = choices.some(({ serial }) => serial);
  const colors = [...new Set(choices.map(({ color }) => color.name))];
  const cards = colors
    .flatMap((name) => choices.filter(({ color }) => color.name === name))
    .map((variant) => {
      const expired = isExpired(variant.expiry, day);
      const isDisabled = variant.stock <= 0 || expired;
      const isLow = !isDisabled && variant.stock <= variant.lowStockLimit;
      const isUnnamed = hasUnits && !variant.size && !variant.variantLabel;
      const label = isUnnamed ? "Without a number" : optionLabel(variant);
      return { variant, label, isExpired: expired, isDisabled, isLow };
    });
  const isWide = cards.some(({ label }) => label.length > 6);
  return {
    cards,
    isNumbered: !choices.some(({ size, variantLabel }) => /\d/.test(size + variantLabel)),
    isWide,
    hasPrices: isWide || choices.some((variant) => retailPrice(variant) !== retailPrice(first)),
    hasColors: colors.length > 1 || hasColor(first),
  };
}

/** How well a typed text fits a card: as a beginning, as a whole word (7 of "UK 7"), or as all of what is written there. */
const NOT = 0;
const BEGINS = 1;
const IS_WORD = 2;
const IS_ALL = 3;

/** What is written on a card, each thing in all the ways in which it can begin: "500 Gram" also with "Gram". */
const writtenOn = ({ variant, label }: SizeCard): string[][] =>
  [...label.split(" · "), hasColor(variant) ? variant.color.name : ""].filter(Boolean).map((text) => {
    const words = normalizeSearch(text).split(" ");
    return [...new Set([words.join(""), ...words])];
  });

/** Behind a whole word the next thing can begin: 32b is a black 32. It fits as well as the worst of them. */
function fitOf(typed: string, written: readonly string[][]): number {
  const fits = written.flatMap((spellings, place) =>
    spellings.map((spelling, isPart) => {
      const whole = isPart ? IS_WORD : IS_ALL;
      if (spelling === typed) return whole;
      if (spelling.startsWith(typed)) return BEGINS;
      if (!typed.startsWith(spelling)) return NOT;
      return Math.min(whole, fitOf(typed.slice(spelling.length), written.toSpliced(place, 1)));
    }),
  );
  return Math.max(NOT, ...fits);
}

/**
 * The cards that a typed text fits, and the one that it means: the only one, or the only one that it fits best. Those
 * that are sold out count, too: who wants the one isn't sold the other.
 */
export function cardsByText({ cards, isNumbered }: Pick<SizeCards, "cards" | "isNumbered">, text: string) {
  const typed = normalizeSearch(text).replaceAll(" ", "");
  const isNumber = /^\d+$/.test(typed);
  const fits = cards.map((card, place) => {
    const { serial } = card.variant;
    if (isNumber && isNumbered) return fitOf(typed, [[String(place + 1)]]);
    // Of a phone nobody reads the first digits, which all have in common.
    if (serial && normalizeSearch(serial).includes(typed)) return BEGINS;
    if (serial && isNumber) return NOT;
    // As in the search, "50" can be the pack for 50 rupees.
    const isPrice = isNumber && Number(typed) === retailPrice(card.variant);
    return Math.max(isPrice ? IS_WORD : NOT, fitOf(typed, writtenOn(card)));
  });
  const best = Math.max(...fits);
  const place = fits.indexOf(best);
  const isAlone = typed !== "" && best > NOT && fits.lastIndexOf(best) === place && !cards[place]?.isDisabled;
  return {
    fitting: fits.map((fit) => typed === "" || fit > NOT),
    meant: isAlone ? place : -1,
    /** No further digit could name another card: its number is complete. */
    isComplete: isAlone && isNumber && isNumbered && fits.filter((fit) => fit > NOT).length === 1,
  };
}
