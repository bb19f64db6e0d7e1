import { createContext } from "react";
import type { CatalogueItem } from "../../../shared/catalogue/catalogueItem";
import type { Supplier } from "../../../shared/records/party";
import type { ProductHeader, Variant } from "../../../shared/records/product";
import type { StockEntry } from "../../../shared/records/purchase";
import { useProvided } from "../../core/providers/provider";

/** The shop's catalogue. */
export interface Products {
  /** All variants with what their products say of them, removed ones included, in stored order. */
  products: readonly CatalogueItem[];
  /** The stored products, removed ones included. */
  productList: readonly ProductHeader[];
  /** The stored variants, removed ones included. */
  variantList: readonly Variant[];
  /** Purchases that were imported from another shop program. */
  stockEntries: readonly StockEntry[];
  suppliers: readonly Supplier[];
  /** Until the first load has ended, well or badly. */
  loading: boolean;
  /** Why the last load failed, or the empty text. */
  error: string;
  reloadProducts(): void;
  /** The variants of a product that were not removed. */
  variantsOf(productId: number): Variant[];
}

export const ProductsContext = createContext<Products | null>(null);

export const useProducts = (): Products =>
  useProvided(ProductsContext, "useProducts must be used within a ProductsProvider");
