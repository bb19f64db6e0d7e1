/*
 * Turns the rows of a file into new products and sends them in pieces. plannedProducts groups the
 * rows, looks for problems and builds the commands; importShopProducts sets the known ones aside
 * and works through the rest from the front of a queue. sendPiece carries one piece over and
 * repeats it once if no answer came. Failures are not thrown to the caller but returned together
 * with the counts reached so far.
 */
import type { HeaderFields, VariantFields } from "../../../shared/catalogue/editedRecords";
import { codesOf } from "../../../shared/catalogue/productCodes";
import { type ProductCommand, productEditCommand } from "../../../shared/events/productCommand";
import type { Complete } from "../../../shared/records/common";
import type { Variant } from "../../../shared/records/product";
import { Refusal } from "../../../shared/refusal";
import { stableEditJson } from "../../../shared/stableJson";
import { sendNewProducts, withPicture } from "../../core/shopServer/catalogueEdits";
import { Unconfirmed } from "../../core/store/performEvent";
import type { ShopImportRow } from "./shopProductCsv";

/**
 * A product of exactly 100 variants still passes.
 */
const MOST_VARIANTS = 100;

/** How far an import came, in rows. */
export interface ShopImportOutcome {
  imported: number;
  /** Were in the catalogue already. */
  skipped: number;
  /** What stopped it; what was imported before stays. */
  failure?: unknown;
}

/** So many products are on their way together: sales go between them, and the progress is seen. */
const PIECE = 25;

/**
 * Sends new products to the shop server, one after another. All of them are checked before the first one is sent.
 * `onProgress` hears how many rows are done.
 */
export async function importShopProducts(
  rows: readonly ShopImportRow[],
  variants: readonly Variant[],
  onProgress?: (done: number) => void,
): Promise<ShopImportOutcome> {
  // Stands outside the try block so that the counts survive a failure.
  const outcome: ShopImportOutcome = { imported: 0, skipped: 0 };
  try {
    const planned = plannedProducts(rows, variants);
    outcome.skipped = rowsOf(planned.filter(({ isKnown }) => isKnown));
    const left = planned.filter(({ isKnown }) => !isKnown);
    while (left.length > 0) {
      const { saved, refused } = await sendPiece(left.slice(0, PIECE));
      // The server takes products from the front, so the first "saved" ones leave the queue and
      // their rows are counted. If 10 of 25 were saved, the eleventh is now left[0].
      outcome.imported += rowsOf(left.splice(0, saved));
      // What was refused is now left[0]. A used barcode is passed over only for a product of one
      // row; with several rows the others might be new, so the import stops. The loop then goes on
      // behind the skipped product.
      if (refused) {
        // The only variant turned out to be in the catalogue already.
        if (left[0]?.count !== 1 || refused.code !== "BARCODE_IN_USE") throw new Refusal(refused.error, refused.code);
        outcome.skipped += 1;
        left.shift();
      }
      onProgress?.(outcome.imported + outcome.skipped);
    }
    return outcome;
  } catch (failure) {
    return { ...outcome, failure };
  }
}

type PlannedProduct = ReturnType<typeof plannedProducts>[number];

const rowsOf = (products: readonly PlannedProduct[]) => products.reduce((sum, { count }) => sum + count, 0);

async function sendPiece(products: readonly PlannedProduct[]) {
  // Prepared once, before the first attempt, so that a repeat sends exactly the same edits.
  const edits = await Promise.all(products.map(({ command }) => withPicture(command)));
  return sendNewProducts(edits).catch((failure: unknown) => {
    // Nobody knows what arrived: the same products again are taken once.
    if (failure instanceof Unconfirmed) return sendNewProducts(edits);
    // Only a missing answer is worth a repeat. Other failures, and a failure of the repeat itself,
    // end the import.
    throw failure;
  });
}

function plannedProducts(rows: readonly ShopImportRow[], variants: readonly Variant[]) {
  const used = codesOf(variants);
  return Array.from(groupedRows(rows), (group) => {
    // The code is put in lower case before the lookup, so "a1" in the file finds "A1" in the
    // catalogue.
    const known = group.filter(({ sku }) => used.has(sku.toLowerCase())).length;
    const problem = groupProblem(group, known);
    if (problem) throw new Refusal(`Row ${problem.row}: ${problem.sentence}`);
    // One known row is enough here, because groupProblem has refused groups that are known only in
    // part. The command is built for known groups as well, so a wrong value in a row that would be
    // skipped still stops the file.
    return { command: newProductCommand(group), count: group.length, isKnown: known > 0 };
  });
}

/**
 * The type promises at least one row, so the first can be taken without a check.
 */
type Group = [ShopImportRow, ...ShopImportRow[]];

function groupedRows(rows: readonly ShopImportRow[]): Iterable<Group> {
  const groups = new Map<string | ShopImportRow, Group>();
  for (const row of rows) {
    // A row without a group is its own key and becomes a product by itself. Rows of one group need
    // not stand together, and the Map keeps the products in the order of their first rows.
    const key = row.productGroup || row;
    const group = groups.get(key);
    if (group) group.push(row);
    else groups.set(key, [row]);
  }
  return groups.values();
}

/**
 * What all rows of a group must agree on. Price, stock and status are left out, since variants may
 * differ in them.
 */
const productDetails = ({ name, category, brand, productAttributes }: ShopImportRow) =>
  stableEditJson([name, category, brand, productAttributes]);

/**
 * Gives the first problem found, or undefined. A conflict names the row that differs from the
 * first one; the other two problems name the first row of the group.
 */
function groupProblem(group: Group, known: number): { row: number; sentence: string } | undefined {
  const [{ row }] = group;
  if (group.length > MOST_VARIANTS) {
    const sentence = `A product has more than ${MOST_VARIANTS} variants. Review this product before shop-server import.`;
    return { row, sentence };
  }
  const other = group.find((each) => productDetails(each) !== productDetails(group[0]));
  if (other) return { row: other.row, sentence: "Product Group ID has conflicting product details." };
  // Entirely new or entirely known is fine; 1 known of 2 is not.
  if (known === 0 || known === group.length) return undefined;
  const sentence =
    "Some variants of this product already exist. Import into an empty catalogue or review the existing product first.";
  return { row, sentence };
}

type NewPack = Complete<VariantFields> & { shopId: string; stock: number };

function newProductCommand(group: Group): ProductCommand {
  const [{ row, name, category, brand, productAttributes }] = group;
  // One active row puts the whole product up for sale; each variant still keeps its own status.
  const isForSale = group.some(({ status }) => status === "Active");
  try {
    // The requestId is drawn here, once for each command, so a repeat carries the same one. In the
    // rows, the barcode is set from sku after the row's own fields are copied.
    return productEditCommand({
      product: null,
      header: {
        name,
        category,
        brand,
        description: "",
        image: "",
        supplierId: null,
        taxRate: null,
        attributes: productAttributes,
        status: isForSale ? "Active" : "Inactive",
      } satisfies Complete<HeaderFields>,
      rows: group.map((each): NewPack => ({ ...each, shopId: crypto.randomUUID(), barcode: each.sku })),
      variants: [],
      variantOnly: false,
      detachedId: crypto.randomUUID(),
      requestId: crypto.randomUUID(),
    });
  } catch (failure) {
    // Each row by itself tells which one it is.
    if (group.length > 1) for (const each of group) newProductCommand([each]);
    // For a group, this is reached only when every row passes by itself; then the first row is
    // named.
    throw failure instanceof Refusal ? new Refusal(`Row ${row}: ${failure.message}`) : failure;
  }
}
