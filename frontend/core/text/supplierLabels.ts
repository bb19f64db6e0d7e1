import type { Supplier } from "../../../shared/records/party";
import { formatPhone } from "./phones";

type Named = Pick<Supplier, "name" | "company" | "phone"> & { id: unknown };

/** What these suppliers are called in a list to choose from: those who share a name also by company or phone. */
export function supplierLabels(suppliers: readonly Named[]): string[] {
  const bearers = new Map<string, number>();
  for (const { name } of suppliers) bearers.set(name, (bearers.get(name) ?? 0) + 1);
  const taken = new Set<string>();
  return suppliers.map(({ id, name, company, phone }) => {
    if (bearers.get(name) === 1) return name;
    const labels = [company, formatPhone(phone), `No. ${id}`].flatMap((mark) => (mark ? `${name} · ${mark}` : []));
    const label = labels.find((each) => !taken.has(each)) ?? name;
    taken.add(label);
    return label;
  });
}
