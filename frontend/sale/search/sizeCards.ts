import { localDay } from "../../../shared/day/businessDay";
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
  /** Long labels need wider cards. */
  isWide: boolean;
  hasPrices: boolean;
  hasColors: boolean;
}

/** What the customer can choose from. */
export function sizeCards({ first, variants }: ProductGroup, day = localDay(new Date())): SizeCards {
  const colors = [...new Set(variants.map(({ color }) => color.name))];
  const cards = colors
    .flatMap((name) => variants.filter(({ color }) => color.name === name))
    .map((variant) => {
      const expired = isExpired(variant.expiry, day);
      const isDisabled = variant.stock <= 0 || expired;
      const isLow = !isDisabled && variant.stock <= variant.lowStockLimit;
      return { variant, label: optionLabel(variant), isExpired: expired, isDisabled, isLow };
    });
  const isWide = cards.some(({ label }) => label.length > 6);
  return {
    cards,
    isWide,
    hasPrices: isWide || variants.some((variant) => retailPrice(variant) !== retailPrice(first)),
    hasColors: colors.length > 1 || hasColor(first),
  };
}

/** The card that typed letters lead to: the one with this label, else the first that begins with them. */
export function cardByLetters(cards: readonly SizeCard[], typed: string): number {
  const open = (fits: (label: string) => boolean) =>
    cards.findIndex((card) => !card.isDisabled && fits(card.label.toLowerCase()));
  const same = open((label) => label === typed);
  return same >= 0 ? same : open((label) => label.startsWith(typed));
}
