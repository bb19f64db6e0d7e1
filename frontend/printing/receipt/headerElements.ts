import type { HeaderElement } from "../../../shared/records/receipt";

/** The names that the designer shows. */
export const HEADER_ELEMENT_LABELS: Readonly<Record<HeaderElement, string>> = {
  logo: "Logo",
  shopName: "Shop Name",
  address: "Address",
  phone: "Phone Number",
};

/** The elements that a design asks for, in the shop's order; those that the shop's order lacks come last. */
export function sortByHeaderOrder(order: readonly HeaderElement[], keys: readonly HeaderElement[]): HeaderElement[] {
  const place = (key: HeaderElement) => (order.includes(key) ? order.indexOf(key) : order.length);
  return keys.toSorted((a, b) => place(a) - place(b));
}
