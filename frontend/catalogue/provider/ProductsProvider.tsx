/*
 * Loads the stored catalogue, joins its variants with their products and colours, and shares both
 * the joined items and the raw lists with the screens inside. The join runs again only when the
 * products, variants or colours change, and it reuses unchanged items, so a screen can tell by
 * identity what is new.
 */
import { type ReactNode, useMemo, useState } from "react";
import { activeVariantsOf } from "../../../shared/catalogue/variants";
import { useLoaded } from "../../core/providers/useLoaded";
import { useBusinessType } from "../../core/settings/businessType";
import { useAttributes } from "./attributes";
import { catalogueJoin } from "./joinCatalogue";
import { CATALOGUE } from "./loadCatalogue";
import { type Products, ProductsContext } from "./products";

/** The shop's goods for all screens. It stands inside the option lists, which know the colours. */
export function ProductsProvider({ children }: { children: ReactNode }) {
  const { packName = "carton" } = useBusinessType();
  const { colors } = useAttributes();
  const { value, loading, error, reload } = useLoaded(CATALOGUE);
  const { productList, variantList, stockEntries, suppliers } = value;
  // The join remembers its last result, so one and the same must serve every draw. It also keeps
  // the first `packName`; another business type remounts this component through the key in
  // `AttributesProvider`.
  const [join] = useState(() => catalogueJoin(packName));
  const products = useMemo(() => join(productList, variantList, colors), [join, productList, variantList, colors]);

  const provided = useMemo<Products>(
    () => ({
      products,
      productList,
      variantList,
      stockEntries,
      suppliers,
      loading,
      error,
      reloadProducts: reload,
      variantsOf: (productId) => activeVariantsOf(variantList, productId),
    }),
    [products, productList, variantList, stockEntries, suppliers, loading, error, reload],
  );
  return <ProductsContext value={provided}>{children}</ProductsContext>;
}
