import { searchedOptions } from "../../../shared/catalogue/itemTitle";
import { type CatalogueItem, isSellableStatus } from "../../catalogue";
import { foundOrWithin } from "../../core/text/recordSearcher";
import { matchesAmountSearch, matchesRecordSearch, matchesTextPrefix } from "../../core/text/searchMatching";
import { groupByProduct, type ProductGroup, retailPrice } from "./productGroups";

/** The most products that the grid draws. */
export const GRID_LIMIT = 120;
export const ALL_CATEGORIES = "All";

export interface BrowseFilter {
  category: string;
  /** The beginning of a name or code, or else any part of one. */
  name: string;
  /** The first digits of a price, a range or a comparison. */
  price: string;
  size: string;
}

/** The products with a variant that fits all filters, in catalogue order. */
export function browseProducts(products: readonly CatalogueItem[], filter: BrowseFilter): ProductGroup[] {
  const { category, name, price, size } = filter;
  const chosen = products.filter(
    (item) =>
      !item.deletedAt &&
      isSellableStatus(item.status) &&
      (category === ALL_CATEGORIES || item.category === category) &&
      matchesAmountSearch(retailPrice(item), price) &&
      matchesTextPrefix(item.size, size),
  );
  const find = (text: string) =>
    chosen.filter((item) => {
      // Its size, colour and pack count beside a word of its name.
      const called = text.includes(" ") ? [item.name, ...searchedOptions(item)].join(" ") : undefined;
      return matchesRecordSearch(text, item.name, item.sku, item.barcode, called);
    });
  return groupByProduct(foundOrWithin(find, name));
}
