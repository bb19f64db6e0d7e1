import { localDay } from "../day/businessDay";
import type { SaleOrder } from "../records/sale";

/** What registers read of a sale to say who has bought. */
export const BUYER = [
  "time",
  "status",
  "customerName",
  "customerCnic",
  "customerVillage",
  "customerPhone",
  "kissanCard",
] as const satisfies (keyof SaleOrder)[];

/** The buyer as registers name him: with a Kissan Card it is the card's holder. Empty texts where nothing is known. */
export function soldTo(sale: Pick<SaleOrder, "id" | (typeof BUYER)[number]>) {
  const { customerName, customerCnic, customerVillage, customerPhone, kissanCard } = sale;
  return {
    date: localDay(sale.time),
    invoice: String(sale.id),
    buyer: kissanCard?.name || customerName || "Walk-in",
    cnic: customerCnic || kissanCard?.cnic || "",
    village: customerVillage ?? "",
    phone: customerPhone ?? "",
  };
}
