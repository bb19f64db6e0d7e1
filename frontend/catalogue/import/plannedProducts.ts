import type { HeaderFields, VariantFields } from "../../../shared/catalogue/editedRecords";
import { namedBy } from "../../../shared/catalogue/import/batchIndex";
import { readMoney, readQuantity, readStatus } from "../../../shared/catalogue/import/newProducts";
import { fieldReader } from "../../../shared/catalogue/import/productFields";
import type { ImportContext, ProductGroup, ReadRow } from "../../../shared/catalogue/import/readRows";
import {
  deletedGoods,
  otherNames,
  type ReplacedProducts,
  replacedProducts,
} from "../../../shared/catalogue/import/replacedProducts";
import { type ProductCommand, productEditCommand } from "../../../shared/events/productCommand";
import type { ImportSheet } from "../../../shared/import/importSheet";
import type { Piecewise } from "../../../shared/piecewise";
import type { Complete } from "../../../shared/records/common";

const MOST_VARIANTS = 100;

/** The good rows of a sheet, and what is wrong with the others, by their places. */
interface CheckedRows {
  read: readonly ReadRow[];
  problems: ReadonlyMap<number, string>;
}

/** What a list brings to the shop server, and what of it stays out. */
export interface PlannedProducts extends CheckedRows, Pick<ImportContext, "products" | "variants"> {
  /** One for each new product, with ids of its own: sent again, it makes no second one. */
  commands: readonly ProductCommand[];
  /** What the file says anew of goods that the shop has. Their stock changes in no other way than by what is done with them. */
  replaced: ReplacedProducts;
}

/** Plans what becomes of the good rows of a sheet in a shop whose catalogue belongs to its server. */
export function* plannedProducts(
  { rows, rowNumbers }: Pick<ImportSheet, "rows" | "rowNumbers">,
  { read, problems }: CheckedRows,
  context: ImportContext,
): Piecewise<PlannedProducts> {
  const keptOut = new Map(problems);
  for (const { place, code, inShop } of otherNames(read, context)) {
    keptOut.set(place, `Barcode ${code} belongs to "${inShop}" in this shop`);
  }
  for (const { place, fields } of deletedGoods(read)) {
    keptOut.set(place, `"${fields.name}" was deleted in this shop. Add it in Products if it is sold again`);
  }
  const groups = new Map<ProductGroup, Group>();
  for (const row of read) {
    yield;
    if (row.saved || keptOut.has(row.place)) continue;
    const issue = joiningIssue(row);
    if (issue) keptOut.set(row.place, issue);
    else {
      const group = groups.get(row.group);
      if (group) group.push(row);
      else groups.set(row.group, [row]);
    }
  }

  // The file joins the sizes of a product: without one of them, it would be another product than its list says.
  const groupOf = fieldReader(context.mapping);
  const spoilt = new Map<string, number | undefined>();
  for (const place of [...keptOut.keys()].sort((one, other) => other - one)) {
    const { productGroup } = groupOf(rows[place] ?? {});
    if (productGroup) spoilt.set(productGroup, rowNumbers[place]);
  }

  const commands: ProductCommand[] = [];
  for (const group of groups.values()) {
    yield;
    const badRow = spoilt.get(group[0].fields.productGroup ?? "");
    const issue = badRow
      ? `A product comes in with all its rows, and row ${badRow} has a problem`
      : group.length > MOST_VARIANTS && `A product can't have more than ${MOST_VARIANTS} variants`;
    if (issue) for (const { place } of group) keptOut.set(place, issue);
    else commands.push(newProductCommand(group));
  }
  // The shop server gives goods without a code the next free one: by then, those of the file have to be taken.
  const lacksCode = ({ variants }: ProductCommand) => variants.some(({ record }) => !record.barcode);
  commands.sort((one, other) => Number(lacksCode(one)) - Number(lacksCode(other)));
  const { products, variants } = context;
  const left = read.filter(({ place }) => !keptOut.has(place));
  const { columns, ...replaced } = yield* replacedProducts(left, context);
  return {
    ...{ commands, read: left, problems: keptOut, products, variants },
    replaced: { ...replaced, columns: columns.filter(({ field }) => field !== "stock"), newStock: 0 },
  };
}

type Group = [ReadRow, ...ReadRow[]];

/** Why a new row can't come in where the shop has its product already. */
function joiningIssue({ fields, like, heir, group }: ReadRow): string {
  if (!like && !heir && group.productId === undefined) return "";
  return like || heir || namedBy(fields).length > 0
    ? `The shop has "${fields.name}". Enter its new batch or unit in Purchases, with what has come`
    : `The shop has "${fields.name}". Add its new size in Products`;
}

type NewPack = Complete<VariantFields> & { shopId: string; stock: number };

function newPack({ fields, attributes }: ReadRow): NewPack {
  return {
    shopId: crypto.randomUUID(),
    sku: fields.sku ?? "",
    barcode: fields.sku ?? "",
    price: readMoney(fields.price),
    cost: readMoney(fields.cost),
    discount: readMoney(fields.discount),
    stock: readQuantity(fields.stock),
    lowStockLimit: readQuantity(fields.lowStockLimit),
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
