import type { HeaderElement, ItemColumn, ItemField, ReceiptOptions } from "../../../shared/records/receipt";
import type { Paper } from "../designs/papers";
import { defaultItemColumns, itemColumns } from "../receipt/itemColumns";
import { receiptPaperOptions } from "../receipt/receiptPaperOptions";

const isAlwaysLeft = ({ key }: ItemColumn) => key === "product" || key === "barcode";

/** The item fields as they are printed on this paper. */
export function shownItemFields(options: ReceiptOptions, paper: Paper): readonly ItemColumn[] {
  return leftAligned(itemColumns(receiptPaperOptions(options, paper)));
}

/** Product and barcode texts always begin at the left. */
export function leftAligned(fields: readonly ItemColumn[]): readonly ItemColumn[] {
  return fields.map((field) => (isAlwaysLeft(field) ? { ...field, align: "left" } : field));
}

/** The dragged field comes to stand where the other one stood. */
export function dropField(fields: readonly ItemColumn[], dragged: ItemField, target: ItemField): readonly ItemColumn[] {
  const place = fields.findIndex(({ key }) => key === target);
  return fields
    .filter(({ key }) => key !== dragged)
    .toSpliced(place, 0, ...fields.filter(({ key }) => key === dragged));
}

/** The usual arrangement of a field. What was made bold or given a size of its own stays so. */
export function resetField(field: ItemColumn): ItemColumn {
  const usual = defaultItemColumns().find(({ key }) => key === field.key) ?? field;
  return { ...field, ...usual, fontSize: usual.fontSize ?? field.fontSize, bold: field.bold };
}

/** The dragged element comes to stand before the other one. */
export function moveHeaderElement(
  order: readonly HeaderElement[],
  dragged: HeaderElement,
  target: HeaderElement,
): readonly HeaderElement[] {
  if (dragged === target) return order;
  const others = order.filter((key) => key !== dragged);
  return others.toSpliced(others.indexOf(target), 0, dragged);
}
