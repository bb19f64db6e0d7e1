/*
 * Checks a product as it is typed on the form, before it becomes records. The main check runs
 * three groups in turn and stops at the first problem, which carries a message and, where known,
 * the rows and the control concerned. Both the form's strings and the business type's field
 * definitions go in, and nothing is changed. Two further checks stand apart from that chain: one
 * looks for a barcode shared with another product, the other words a notice about selling at a
 * loss.
 */
import { businessFieldError } from "../../../shared/catalogue/businessFieldError";
import { type BusinessType, isFieldRequired, isFieldShown } from "../../../shared/catalogue/businessTypes";
import type { CatalogueItem } from "../../../shared/catalogue/catalogueItem";
import { oneUnitProblem, otherThanImei } from "../../../shared/catalogue/oneUnit";
import type { Variant } from "../../../shared/records/product";
import { normalizeSearch } from "../../../shared/searchText";
import { rupees } from "../../core/text/rupees";
import type { FormProblem, TypedProduct, VariantRow } from "./formTypes";
import { isSoldLoose, productValues, variantValues } from "./looseSale";

/** The first thing that keeps the typed product from being saved; undefined when all is well. */
export function formProblem(typed: TypedProduct, type: BusinessType): FormProblem | undefined {
  // Each group runs only if the one before returned undefined, so a missing name hides a bad price
  // until it is filled in.
  return headerProblem(typed, type) ?? looseProblem(typed, type) ?? rowProblem(typed, type);
}

function headerProblem(typed: TypedProduct, type: BusinessType): FormProblem | undefined {
  const { header, rows } = typed;
  const values = productValues(typed);
  if (!header.name.trim()) return { message: "Enter a product name.", field: "name" };
  if (!header.category) return { message: "Choose a category.", field: "category" };

  for (const field of type.variantAttributes) {
    // A shown select must be chosen in every row, even where the field isn't marked as required;
    // other kinds may stay blank unless they are.
    const isNeeded = isFieldRequired(field, values) || field.kind === "select";
    if (!isNeeded || !isFieldShown(field, values)) continue;
    const blank = rows.filter((row) => !row.attrs[field.key]?.trim());
    if (blank.length > 0) return about(blank, `Choose ${field.label.toLowerCase()}.`, field.key);
  }

  const missing = type.productAttributes.find(
    (field) => isFieldShown(field, values) && isFieldRequired(field, values) && !values[field.key]?.trim(),
  );
  if (missing) return { message: `Enter ${missing.label.toLowerCase()}.`, field: missing.key };
  const message = businessFieldError(type.productAttributes, values);
  return message ? { message } : undefined;
}

function looseProblem({ header, extra, rows }: TypedProduct, type: BusinessType): FormProblem | undefined {
  if (!isSoldLoose(type, extra)) return undefined;
  if (!header.unit.trim()) {
    return { message: "Choose the unit it is sold by, for example Kg or Litre.", field: "unit" };
  }
  // Purchases give each expiry date a row of its own, also of loose goods.
  const areBatches = rows.every(({ id }) => id !== undefined) && new Set(rows.map(batchOf)).size === rows.length;
  // Several rows pass only if all are saved and no two share batch number and expiry date. One
  // unsaved row is enough to refuse them.
  if (rows.length > 1 && !areBatches) {
    const message =
      "A product sold loose has one row: its price is per unit. Untick Sold loose, or add the other rows as products of their own.";
    return { message };
  }
  if (extra.product_kind === "Spray") {
    return { message: "Spray (pesticide) is sold only in its sealed, labelled pack. Untick Sold loose." };
  }
  return undefined;
}

/** Another product whose packs a scan of this box barcode would sell as well. */
export function sharesBarcode(
  code: string | undefined,
  rows: readonly Pick<VariantRow, "id">[],
  products: readonly CatalogueItem[],
): CatalogueItem | undefined {
  const typed = normalizeSearch(code);
  if (!typed) return undefined;
  // An unsaved row's undefined id finds no product, so for a new product `own` stays undefined and
  // excludes none of the others.
  const own = products.find(({ id }) => rows.some((row) => row.id === id))?.headerId;
  return products.find(
    ({ headerId, deletedAt, gtin, barcode }) =>
      !deletedAt && headerId !== own && [gtin, barcode].some((each) => normalizeSearch(each) === typed),
  );
}

/**
 * A missing value joins as empty text, so two rows with neither batch nor expiry both give "|" and
 * count as the same batch.
 */
const batchOf = ({ attrs }: VariantRow) => [attrs.batch_no, attrs.expiry_date].map((each) => each?.trim()).join("|");

const FIGURES = ["price", "cost", "discount", "stock", "lowStock"] as const;

/** What is typed as a number; nothing typed is 0. */
export const numberOf = (typed: string): number => Number(typed.trim());
/** What no store can hold exactly, such as the digits of a code, could not even be corrected. */
const isAmount = (typed: string) => numberOf(typed) >= 0 && Number.isSafeInteger(Math.round(numberOf(typed) * 1000));

function rowProblem(typed: TypedProduct, type: BusinessType): FormProblem | undefined {
  const { header, rows } = typed;
  const values = productValues(typed);
  for (const row of rows) {
    // Values are checked after hidden fields are dropped and, for loose goods, pack size and
    // carton quantity are blanked, so leftovers in those can't block saving.
    const message = businessFieldError(type.variantAttributes, variantValues(row, type, values), values);
    if (message) return about([row], message);
  }

  // The negated comparison also catches text that is no number: NaN > 0 is false, whereas NaN <= 0
  // would let it through. A blank price reads as 0 and is refused too.
  const unpriced = rows.filter(({ price, status }) => status === "Active" && !(numberOf(price) > 0));
  if (unpriced.length > 0) {
    return about(unpriced, "Enter a selling price greater than zero, or save as Draft.", "price");
  }
  // The order of the figures decides which is reported first. An amount such as 12.5 passes as
  // 12500 thousandths; 1e13 fails, as 1e16 is beyond the safe integers.
  for (const figure of FIGURES) {
    // What a saved variant has in stock was not typed here, and may be below zero.
    const wrong = rows.filter((row) => !isAmount(row[figure]) && !(figure === "stock" && row.id !== undefined));
    if (wrong.length > 0) return about(wrong, "Prices and quantities must be valid positive numbers or zero.", figure);
  }
  const added = rows.filter(({ id }) => id === undefined);
  const numberIn = ({ attrs }: VariantRow) => attrs.serial_imei?.trim() ?? "";
  // The message is matched back to its row by its opening number. The space after it keeps 123
  // from matching a message about 1234.
  const other = otherThanImei(added.map(numberIn).filter(Boolean));
  if (other)
    return about(
      added.filter((row) => other.startsWith(`${numberIn(row)} `)),
      other,
      "serial_imei",
    );
  for (const row of added) {
    const attributes = variantValues(row, type, values);
    // The stock is a valid number here, since the loop over the figures has already refused
    // anything else in an added row.
    const tooMany = oneUnitProblem(undefined, { stock: numberOf(row.stock), attributes });
    if (tooMany) return about([row], tooMany, "stock");
  }
  // A blank tax reads as 0 and passes; `headerFields` later stores it as null.
  if (!isAmount(header.tax) || numberOf(header.tax) > 100) {
    return { message: "Tax must be between 0 and 100.", field: "tax" };
  }
  // A discount equal to the price is allowed. Inactive rows are compared as well, though they may
  // lack a price.
  const overDiscounted = rows.filter(({ price, discount }) => numberOf(discount) > numberOf(price));
  if (overDiscounted.length > 0) return about(overDiscounted, "Discount cannot exceed the selling price.", "discount");
  return undefined;
}

/** What is on sale for less than it costs, as far as it was typed just now: a digit is missing, or the two are swapped. */
export function lossText(rows: readonly VariantRow[], saved: readonly Variant[]): string | undefined {
  const sellsFor = (row: VariantRow) => numberOf(row.price) - numberOf(row.discount);
  const losing = rows.find((row) => {
    const before = saved.find(({ id }) => id === row.id);
    // An unsaved row has no `before`, so its figures always count as typed. With price 100,
    // discount 20 and cost 90 it sells for 80 and is reported.
    const isTyped = LOSS_FIGURES.some((figure) => numberOf(row[figure]) !== before?.[figure]);
    return isTyped && row.status === "Active" && numberOf(row.cost) > sellsFor(row);
  });
  if (!losing) return undefined;
  return `Saved, but it costs ${rupees(numberOf(losing.cost))} and sells for ${rupees(sellsFor(losing))}.`;
}

/**
 * A change of status or stock alone brings no notice, because only these figures are compared with
 * the saved variant.
 */
const LOSS_FIGURES = ["price", "cost", "discount"] as const;

/**
 * Rows are named by `key`, not `id`, because a row that was never saved has no id.
 */
function about(rows: readonly VariantRow[], message: string, field?: string): FormProblem {
  return { message, rows: rows.map(({ key }) => key), field };
}
