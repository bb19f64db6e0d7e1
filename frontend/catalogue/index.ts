/** The catalogue's records: what screens list, search and sell, and the rules to read it. */
export { clampGodown, dukaanOf, godownOf } from "../../shared/catalogue/godown";
export { daysToExpiry, expiryDate, expiryText, isExpired } from "../../shared/day/expiry";
export { businessFieldError } from "./records/businessFieldError";
export type { CatalogueItem } from "./records/catalogueItem";
export { EXPIRY_REPORT_DAYS, fefo, NEAR_EXPIRY_DAYS } from "./records/fefo";
export { itemOptions, itemTitle } from "./records/itemTitle";
export { type StockStatus, stockStatus } from "./records/stockStatus";
export { variantFields, word } from "./records/variantFields";
export { activeVariantsOf, getVariantStatus } from "./records/variants";

// The catalogue as the lines of a list, one for each product or each variant.

export { type ProductRow, productRows, totalStock } from "./list/productRows";

// Pictures of products.

export { ProductIcon, ProductImage } from "./ProductImage";

// Codes and serial numbers.

export { useGoodsSearch } from "./provider/useGoodsSearch";
export { batchesInBox } from "./records/boxCodes";
export { codesOf, generateProductBarcode, productBarcodeGenerator, UsedCodes } from "./records/productCodes";
export { newBarcode, parseSerials } from "./records/serials";

// The catalogue as it is stored, and how to change it.

export { AttributesProvider } from "./provider/AttributesProvider";
export { type Attributes, type OptionLists, useAttributes } from "./provider/attributes";
export { ProductsProvider } from "./provider/ProductsProvider";
export type { NewVariant, ProductChanges, VariantChanges } from "./provider/productOperations";
export { type Products, useProducts } from "./provider/products";

// Products from a spreadsheet.

export { importProducts, type ProductImport } from "./import/importProducts";
export { fieldsOf, productImportFields, type SheetRow } from "./import/productFields";
export { productRowIssue } from "./import/productRowIssue";
export { countExistingProducts, loadProductIndex } from "./import/savedVariants";
