import type { HeaderFields, VariantFields } from "../../../shared/catalogue/editedRecords";
import { changesOf, PRICES } from "../../../shared/catalogue/import/changes";
import { mixedPacks } from "../../../shared/catalogue/import/mixedPacks";
import { namesakes, otherArticles, unpricedGoods } from "../../../shared/catalogue/import/newGoodsNotes";
import { readStatus } from "../../../shared/catalogue/import/newProducts";
import { openPrice } from "../../../shared/catalogue/import/openPrice";
import { fieldsOf } from "../../../shared/catalogue/import/productFields";
import {
  checkRows,
  type ImportContext,
  type ProductGroup,
  type ReadRow,
} from "../../../shared/catalogue/import/readRows";
import { deletedGoods, otherNames } from "../../../shared/catalogue/import/replacedProducts";
import { separateSizes } from "../../../shared/catalogue/import/separateSizes";
import { type ProductCommand, productEditCommand } from "../../../shared/events/productCommand";
import type { ImportSheet } from "../../../shared/import/importSheet";
import { readNumber } from "../../../shared/import/numberText";
import { unfilledNotes } from "../../../shared/import/unfilledNotes";
import { howMany } from "../../../shared/money/grouped";
import type { Piecewise } from "../../../shared/piecewise";
import type { Complete } from "../../../shared/records/common";
import { Refusal } from "../../../shared/refusal";

const MOST_VARIANTS = 100;

/** A product on its way into the shop server's catalogue. */
export interface PlannedProduct {
  command: ProductCommand;
  /** How many rows it has. */
  count: number;
  /** Whether the catalogue has it already. */
  isKnown: boolean;
}

/** What a file brings to the shop server. */
export interface ShopImport {
  products: PlannedProduct[];
  /** What is wrong with rows, each by its number in the file. A product is left out with all its sizes. */
  problems: string[];
  /** What to know before anything is sent. */
  notes: string[];
}

/** Plans the products of a sheet: those that can be sent whole, and the rows that keep others back. */
export function* plannedProducts(sheet: ImportSheet, context: ImportContext): Piecewise<ShopImport> {
  const { read, problems } = yield* checkRows(sheet.rows, { ...context, hasDecimalCommas: sheet.hasDecimalCommas });
  const spoilt = new Set(
    [...problems.keys()].flatMap((place) => fieldsOf(sheet.rows[place] ?? {}, context.mapping).productGroup || []),
  );

  const others = otherNames(read, context);
  const deleted = new Set(deletedGoods(read));
  const groups = new Map<ProductGroup, Group>();
  for (const row of read) {
    if (deleted.has(row)) continue;
    const group = groups.get(row.group);
    if (group) group.push(row);
    else groups.set(row.group, [row]);
  }

  const products: PlannedProduct[] = [];
  for (const group of groups.values()) {
    yield;
    if (spoilt.has(group[0].fields.productGroup ?? "")) continue;
    const planned = plannedProduct(group);
    if ("command" in planned) products.push(planned);
    else problems.set(planned.place, planned.issue);
  }
  return {
    products,
    problems: [...problems]
      .sort(([one], [other]) => one - other)
      .map(([place, issue]) => `Row ${sheet.rowNumbers[place]}: ${issue.replace(/\.$/, "")}.`),
    notes: [
      ...unfilledNotes("Products", context.mapping),
      ...openPrice(context.mapping, sheet),
      ...unpricedGoods(read, context.mapping),
      ...separateSizes(read),
      ...mixedPacks(read, context.mapping, sheet),
      ...namesakes(read, { barcodes: "take them out of the file", numbers: WITHOUT_NUMBERS }),
      ...keptPrices(read),
      ...otherArticles(others, WITHOUT_NUMBERS),
      ...others.map(
        ({ place, code, inFile, inShop }) =>
          `Row ${sheet.rowNumbers[place]}: barcode ${code} is "${inShop}" here, and "${inFile}" in the file. It stays out.`,
      ),
      ...Array.from(
        deleted,
        ({ place, fields }) => `Row ${sheet.rowNumbers[place]}: this "${fields.name}" was deleted here. It stays out.`,
      ),
    ],
  };
}

const WITHOUT_NUMBERS = "take the column with these numbers out of the file";

/** What to know of a price list: what the shop has already is left as it is. */
function keptPrices(rows: readonly ReadRow[]): string[] {
  const hasNewPrice = (row: ReadRow) =>
    changesOf(row, undefined).some(({ field }) => field !== "cost" && PRICES.has(field));
  const count = rows.filter((row) => !row.isOtherName && hasNewPrice(row)).length;
  if (count === 0) return [];
  return [
    `${howMany(count, "product")} that the shop has already ${count === 1 ? "keeps its price" : "keep their prices"}: with several PCs, a file brings new products alone. Change prices in Products.`,
  ];
}

type Group = [ReadRow, ...ReadRow[]];

function plannedProduct(group: Group): PlannedProduct | { place: number; issue: string } {
  const [{ place }] = group;
  const joining = group.find(({ like }) => like);
  if (joining) {
    const issue = `The shop has "${joining.fields.name}". Enter its new batch or unit in Purchases, with what has come`;
    return { place: joining.place, issue };
  }
  if (group.length > MOST_VARIANTS) {
    return { place, issue: `A product has more than ${MOST_VARIANTS} variants. Review it before shop-server import.` };
  }
  const known = group.filter(({ saved, heir }) => saved ?? heir).length;
  if (known > 0 && known < group.length) {
    return { place, issue: "Some variants of this product already exist. Review the existing product first." };
  }
  try {
    return { command: newProductCommand(group), count: group.length, isKnown: known > 0 };
  } catch (failure) {
    if (!(failure instanceof Refusal)) throw failure;
    return { place: group.find((row) => isRefused([row]))?.place ?? place, issue: failure.message };
  }
}

/** Each row by itself tells which one it is. */
function isRefused(group: Group): boolean {
  try {
    newProductCommand(group);
    return false;
  } catch {
    return true;
  }
}

type NewPack = Complete<VariantFields> & { shopId: string; stock: number };

function newPack({ fields, attributes }: ReadRow): NewPack {
  return {
    shopId: crypto.randomUUID(),
    sku: fields.sku ?? "",
    barcode: fields.sku ?? "",
    price: readNumber(fields.price),
    cost: readNumber(fields.cost),
    discount: readNumber(fields.discount),
    stock: readNumber(fields.stock),
    lowStockLimit: readNumber(fields.lowStockLimit),
    status: readStatus(fields.status),
    attributes: attributes.variant,
  };
}

function newProductCommand(group: Group): ProductCommand {
  const [{ fields, attributes }] = group;
  const rows = group.map(newPack);
  return productEditCommand({
    product: null,
    header: {
      name: fields.name ?? "",
      category: fields.category || "General",
      brand: fields.brand ?? "",
      description: "",
      image: "",
      supplierId: null,
      taxRate: null,
      attributes: attributes.product,
      status: rows.some(({ status }) => status === "Active") ? "Active" : "Inactive",
    } satisfies Complete<HeaderFields>,
    rows,
    variants: [],
    variantOnly: false,
    detachedId: crypto.randomUUID(),
    requestId: crypto.randomUUID(),
  });
}
