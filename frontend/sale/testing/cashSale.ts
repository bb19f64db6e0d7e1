import type { CartLine } from "../../../shared/records/sale";
import type { CatalogueItem } from "../../catalogue";
import type { SaleToComplete } from "../checkout/saleToComplete";
import { EMPTY_SALE } from "../draft/saleDraft";

/** A sale as the screen hands it over when nothing but the goods was chosen; `more` is what else the cashier has done. */
export const cashSale = (
  cart: readonly CartLine[],
  products: readonly CatalogueItem[],
  more: Partial<SaleToComplete> = {},
): SaleToComplete => ({
  ...EMPTY_SALE,
  cart,
  products,
  hasTax: false,
  paymentMethod: "Cash",
  exchange: null,
  asHeld() {
    throw new Error("Only a sale on credit in a shop of several PCs is noted.");
  },
  ...more,
});
