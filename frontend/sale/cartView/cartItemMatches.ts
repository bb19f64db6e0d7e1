import type { CartLine } from "../../../shared/records/sale";
import { normalizeSearch } from "../../../shared/searchText";
import { batchesWithCode, type CatalogueItem } from "../../catalogue";

/** Whether a cart line holds the text anywhere in what it is known by, or is of a pack with this barcode. */
export function cartItemMatches(line: CartLine, filter: string, products: readonly CatalogueItem[]): boolean {
  const wanted = normalizeSearch(filter);
  if (!wanted || batchesWithCode(products, wanted).some(({ id }) => id === line.productId)) return true;
  const { kind, registrationNo } = line.agri ?? {};
  const texts = [
    line.name,
    line.sku,
    line.barcode,
    line.size,
    line.serial,
    line.expiry,
    line.unit,
    line.batch,
    line.formula,
    kind,
    registrationNo,
    ...(line.colors ?? []).map(({ name }) => name),
  ];
  return normalizeSearch(texts.filter(Boolean).join(" ")).includes(wanted);
}
