import { getBusinessTypeId } from "../core/settings";
import { useStored } from "../core/store/useStored";

interface CartLayout {
  /** The layout mark of the cart panel. */
  mode: string;
  label: string;
  /** What the variants of such a shop are told apart by. */
  variant: string;
  image: boolean;
}

const OTHER: CartLayout = { mode: "compact", label: "Retail", variant: "Option", image: false };

const CART_LAYOUTS: Readonly<Record<string, CartLayout>> = {
  garments: { mode: "detailed", label: "Garments", variant: "Size / Color", image: true },
  footwear: { mode: "footwear", label: "Footwear", variant: "Shoe size / Color", image: true },
  grocery: { mode: "table", label: "Grocery", variant: "Pack / Expiry", image: false },
  pharmacy: { mode: "pharmacy", label: "Pharmacy", variant: "Batch", image: false },
  agri: { mode: "agri", label: "Agriculture", variant: "Pack", image: false },
  electronics: { mode: "electronics", label: "Electronics", variant: "Specification", image: true },
  cosmetics: { mode: "cosmetics", label: "Cosmetics", variant: "Shade / Size / Batch", image: true },
  other: OTHER,
};

export function businessCartLayout(type: string | null | undefined): CartLayout {
  return type && Object.hasOwn(CART_LAYOUTS, type) ? (CART_LAYOUTS[type] ?? OTHER) : OTHER;
}

/** The shop's business type as it is stored; garments until one is. */
export function useCartBusiness(): string {
  return useStored(getBusinessTypeId) ?? "garments";
}
