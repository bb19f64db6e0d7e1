/*
 * Holds the look and the wording of the card for each kind of shop, keyed by the ids of the shared
 * catalogue. The record type demands exactly one entry per id, so a kind that is added to the
 * catalogue without a card here fails the type check. It is display data only: changing a text
 * here doesn't change what a type sets up, so the wording must be kept in line with that by hand.
 */
import { Cpu, Cross, Footprints, Gem, type LucideIcon, Shirt, ShoppingBasket, Sprout, Store } from "lucide-react";
import type { BusinessTypeId } from "../../../shared/catalogue/businessTypes";

/**
 * All four fields are required, so a card can be drawn without any fallback.
 */
interface TypeCard {
  /**
   * The component itself, not a drawn element; whoever renders the card chooses its size and
   * classes.
   */
  icon: LucideIcon;
  /**
   * A CSS colour, written as six hex digits in all the entries.
   */
  colour: string;
  /** What such a shop sells. */
  example: string;
  /** What the type sets up. */
  details: readonly string[];
}

/** How the setup shows the kinds of shop. */
export const TYPE_CARDS: Record<BusinessTypeId, TypeCard> = {
  garments: {
    icon: Shirt,
    colour: "#2563eb",
    example: "Shirts, trousers, fabric and clothing; size and color variants.",
    details: [
      "Size & color variants",
      "Barcode, price & stock per variant",
      "Men / Women / Kids",
      "Piece, Pair, Set, Dozen",
      "Size & color on labels",
    ],
  },
  footwear: {
    icon: Footprints,
    colour: "#c2410c",
    example: "Shoes, sandals and slippers; shoe sizes and pairs.",
    details: [
      "Shoe sizes 25–46",
      "Color variants",
      "Barcode, price & stock per variant",
      "Sold by pair",
      "Size & color on labels",
    ],
  },
  pharmacy: {
    icon: Cross,
    colour: "#0369a1",
    example: "Medicines and medical products; batch and expiry details.",
    details: ["Batch number", "Expiry date", "Formula / generic", "Strip or single unit", "Prescription marking"],
  },
  grocery: {
    icon: ShoppingBasket,
    colour: "#047857",
    example: "Kiryana, supermarket and general store; rice, milk and household goods.",
    details: [
      "Pack sizes (Kg, Litre, Packet)",
      "Loose by weight",
      "Carton quantity",
      "Wholesale price",
      "Optional expiry",
    ],
  },
  agri: {
    icon: Sprout,
    colour: "#466f0e",
    example: "Fertilizer, pesticide, seed and farm supplies; batch, expiry and farmer credit.",
    details: [
      "Fertilizer, Pesticide, Seed",
      "Batch / lot & expiry",
      "Dealer & credit price",
      "Crops & dose per acre",
      "Loose by Kg",
    ],
  },
  electronics: {
    icon: Cpu,
    colour: "#7c3aed",
    example: "Phones, computers and appliances; model and serial details.",
    details: ["Model & specs", "Serial / IMEI", "Warranty months", "Accessories"],
  },
  cosmetics: {
    icon: Gem,
    colour: "#cf1a42",
    example: "Makeup, skincare and perfumes; shades and beauty products.",
    details: ["Shades", "Sizes (ml / g)", "Batch & expiry", "Wholesale price"],
  },
  other: {
    icon: Store,
    colour: "#475569",
    example: "Retail products that do not fit the categories above.",
    details: ["Simple variants", "Wholesale price", "Optional expiry", "Loose by weight"],
  },
};
