import type { CartLine } from "../../../shared/records/sale";

/** Whether a cart line holds the text anywhere in what it is known by. */
export function cartItemMatches(line: CartLine, filter: string): boolean {
  const wanted = filter.trim().toLowerCase();
  if (!wanted) return true;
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
  return texts.filter(Boolean).join(" ").toLowerCase().includes(wanted);
}
