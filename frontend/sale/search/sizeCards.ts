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

/** How a typed text fits a card: not at all, as the beginning of what is written there, or as a whole word of it. */
type Fit = 0 | 1 | 2;

/** What is written on a card, each thing in all the ways in which it can begin: "500 Gram" also with "Gram". */
const writtenOn = ({ variant, label }: SizeCard): string[][] =>
  [...label.split(" · "), hasColor(variant) ? variant.color.name : ""].filter(Boolean).map((text) => {
    const words = normalizeSearch(text).split(" ");
    return [...new Set([words.join(""), ...words])];
  });

/** Behind a whole word the next thing can begin: 32b is a black 32. */
function fitOf(typed: string, written: readonly string[][]): Fit {
  const fits = written.flatMap((spellings, place) =>
    spellings.map((spelling, isPart): Fit => {
      if (spelling === typed) return isPart ? 1 : 2;
      if (spelling.startsWith(typed)) return 1;
      return typed.startsWith(spelling) ? fitOf(typed.slice(spelling.length), written.toSpliced(place, 1)) : 0;
    }),
  );
  return fits.includes(2) ? 2 : fits.includes(1) ? 1 : 0;
}

/**
 * The cards that a typed text fits, and the one that it means: the only one, or the only one on which it stands whole. Those
 * that are sold out count, too: who wants the one isn't sold the other.
 */
export function cardsByText({ cards, isNumbered }: Pick<SizeCards, "cards" | "isNumbered">, text: string) {
  const typed = normalizeSearch(text).replaceAll(" ", "");
  const isNumber = /^\d+$/.test(typed);
  const fits = cards.map((card, place): Fit => {
    const { serial } = card.variant;
    if (isNumber && isNumbered) return fitOf(typed, [[String(place + 1)]]);
    // Of a phone nobody reads the first digits, which all have in common.
    if (isNumber && serial) return normalizeSearch(serial).includes(typed) ? 1 : 0;
    return fitOf(typed, writtenOn(card));
  });
  const best = fits.includes(2) ? 2 : 1;
  const place = fits.indexOf(best);
  const isAlone = typed !== "" && place >= 0 && fits.lastIndexOf(best) === place && !cards[place]?.isDisabled;
  return {
    fitting: fits.map((fit) => typed === "" || fit > 0),
    meant: isAlone ? place : -1,
    /** No further digit could name another card: its number is complete. */
    isComplete: isAlone && isNumber && isNumbered && fits.filter((fit) => fit > 0).length === 1,
  };
}
