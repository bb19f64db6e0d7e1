/** The catalogue's records: what screens list, search and sell, and the rules to read it. */
export { dukaanOf, godownOf } from "../../shared/catalogue/godown";
export { daysToExpiry, expiryText, isExpired } from "../../shared/day/expiry";
export type { CatalogueItem } from "./records/catalogueItem";
export { EXPIRY_REPORT_DAYS, fefo, NEAR_EXPIRY_DAYS } from "./records/fefo";
export { itemOptions, itemTitle } from "./records/itemTitle";
export { type StockStatus, stockStatus } from "./records/stockStatus";
export { STOCK_INKS, STOCK_TONES } from "./stockLooks";

// The catalogue as the lines of a list, one for each product or each variant.

export { type ProductRow, productRows, totalStock } from "./list/productRows";

// Pictures of products.

export { ProductIcon, ProductImage } from "./ProductImage";

// Codes and serial numbers.

export { useGoodsSearch } from "./provider/useGoodsSearch";
export { batchesInBox } from "./records/boxCodes";
export { generateProductBarcode, UsedCodes } from "./records/productCodes";
export { newBarcode, parseSerials } from "./records/serials";

// The catalogue as it is stored, and how to change it.

export { AttributesProvider } from "./provider/AttributesProvider";
export { type OptionLists, useAttributes } from "./provider/attributes";
export { ProductsProvider } from "./provider/ProductsProvider";
export type { NewVariant } from "./provider/productOperations";
export { useProducts } from "./provider/products";
export { useLinkedItem } from "./provider/useLinkedItem";

// Products from a spreadsheet.

export { importProducts } from "./import/importProducts";
export { productImportFields } from "./import/productFields";
