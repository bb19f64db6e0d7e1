/** The catalogue's records: what screens list, search and sell, and the rules to read it. */

export { articleTitle, limitsOf, orderedArticles } from "../../shared/catalogue/articles";
export type { CatalogueItem } from "../../shared/catalogue/catalogueItem";
export { fefo, firstToExpire, NEAR_EXPIRY_DAYS } from "../../shared/catalogue/fefo";
export { dukaanOf, godownOf } from "../../shared/catalogue/godown";
export { isSellableStatus } from "../../shared/catalogue/isSellableStatus";
export { itemOptions, itemTitle } from "../../shared/catalogue/itemTitle";
export { type StockStatus, stockStatus } from "../../shared/catalogue/stockStatus";
export { daysToExpiry, EXPIRY_REPORT_DAYS, expiryText, isExpired } from "../../shared/day/expiry";
export { STOCK_INKS, STOCK_TONES } from "./stockLooks";

// How goods of the shop's trade are shown and told apart.

export { businessCartLayout, useCartBusiness } from "./cartLayouts";

// The catalogue as the lines of a list, one for each product or each variant.

export { type ProductRow, productRows, totalStock } from "./list/productRows";
export { goodsSearcher } from "./list/productSearch";

// Pictures of products.

export { ProductIcon, ProductImage } from "./ProductImage";

// Codes and serial numbers.

export {
  batchesWithCode,
  codeIndex,
  isKnownCode,
  itemOfId,
  itemsOfProduct,
  listedCode,
} from "./codes/codeIndex";
export {
  type CodeMeaning,
  codeMeaning,
  isUnitUnsaid,
  LOOK_AT_DATE,
  type ScaleLabel,
} from "./codes/codeMeaning";
export { scanItsNumber, withOthersInBox } from "./codes/modelInBox";
export { ItemCodes } from "./ItemCodes";
export { useGoodsSearch } from "./provider/useGoodsSearch";
export { batchesInBox } from "./records/boxCodes";
export { newBarcode, parseSerials } from "./records/serials";

// The catalogue as it is stored, and how to change it.

export { AttributesProvider } from "./provider/AttributesProvider";
export { useAttributes } from "./provider/attributes";
export { ProductsProvider } from "./provider/ProductsProvider";
export { useProducts } from "./provider/products";
export { useCategoryNames } from "./provider/useCategoryNames";
export { useLinkedItem } from "./provider/useLinkedItem";

// Products from a spreadsheet.

export { productImportFields } from "../../shared/catalogue/import/productFields";
export { importProducts } from "./import/importProducts";
export type { ShopImport } from "./import/importShopProducts";
export type { PlannedProducts } from "./import/plannedProducts";
