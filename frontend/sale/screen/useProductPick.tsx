import { type ReactNode, useState } from "react";
import { isLoose } from "../../../shared/money/quantities";
import type { CatalogueItem } from "../../catalogue";
import { showToast } from "../../core/showToast";
import { cannotSell } from "../cart/cannotSell";
import { autoBatch } from "../scan/autoBatch";
import { groupStock, type ProductGroup, whyNoneIsSold } from "../search/productGroups";
import { QtyPrompt } from "../search/QtyPrompt";
import { SizePicker } from "../search/SizePicker";
import type { LoosePrice } from "../search/weighedQuantity";

interface Inputs {
  canEditCart: boolean;
  addToCart(item: CatalogueItem, qty: number, isEntered?: boolean): void;
  /** What an item costs on this bill. */
  priceOf(item: CatalogueItem): LoosePrice;
  focusSearch(): void;
}

export interface ProductPick {
  /** Takes a product that was found. With a quantity typed before its name none is asked for. */
  pickProduct(group: ProductGroup, qty?: number): void;
  /** A size or a quantity is being asked for. */
  isPicking: boolean;
  question: ReactNode;
}

/** From a product to the variant and quantity that are sold, asking for what is open. */
export function useProductPick({ canEditCart, addToCart, priceOf, focusSearch }: Inputs): ProductPick {
  const [group, setGroup] = useState<ProductGroup | null>(null);
  const [weighed, setWeighed] = useState<CatalogueItem | null>(null);

  const close = () => {
    setGroup(null);
    setWeighed(null);
    focusSearch();
  };
  const take = (variant: CatalogueItem, qty?: number) => {
    // Nobody weighs what can't be sold, or is on the bill already: the cart says why.
    const isWeighed = isLoose(variant) && qty === undefined && !cannotSell(variant);
    if (isWeighed && priceOf(variant).stock > 0) return setWeighed(variant);
    addToCart(variant, qty ?? 1);
    focusSearch();
  };

  return {
    pickProduct(picked, qty) {
      if (!canEditCart) return;
      const { first, variants } = picked;
      if (groupStock(picked) === 0) return showToast.error(whyNoneIsSold(picked).sentence);
      const only = variants.length === 1 ? first : autoBatch(variants);
      if (only) take(only, qty);
      else setGroup(picked);
    },
    isPicking: group !== null || weighed !== null,
    question: (
      <>
        {group && (
          <SizePicker
            group={group}
            onClose={close}
            onPick={(variant) => {
              setGroup(null);
              take(variant);
            }}
          />
        )}
        {weighed && (
          <QtyPrompt
            product={weighed}
            price={priceOf(weighed)}
            onClose={close}
            onAdd={(quantity) => {
              close();
              addToCart(weighed, quantity, true);
            }}
          />
        )}
      </>
    ),
  };
}
