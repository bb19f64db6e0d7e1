import { recordDay } from "../../shared/day/businessDay";
import { SALES_KEY } from "../../shared/day/salesWindow";
import type { SaleOrder } from "../../shared/records/sale";
import type { ShopDatabase } from "../database/engine/types";
import { pcOf } from "./countedDrawers";

/** A sale, as far as it tells whose drawer it belongs to. */
export interface Sold {
  pc: string;
  date: string;
  time: number;
}

/** What the PCs of a shop have sold on these business dates. */
export function soldBetween(database: ShopDatabase, businessFrom: string, businessTo: string): Sold[] {
  const nameOf = pcOf(database);
  const sales: SaleOrder[] = JSON.parse(database.querySales(SALES_KEY, { businessFrom, businessTo }));
  return sales.map((sale) => ({ pc: nameOf(sale), date: recordDay(sale), time: Date.parse(sale.time) }));
}
