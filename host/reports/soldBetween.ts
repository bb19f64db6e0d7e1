import { recordDay } from "../../shared/day/businessDay";
import { SALES_KEY } from "../../shared/day/salesWindow";
import type { Expense } from "../../shared/records/cash";
import type { SaleOrder } from "../../shared/records/sale";
import type { ShopDatabase } from "../database/engine/types";
import { pcOf } from "./countedDrawers";

/** A sale or an expense, as far as it tells whose drawer it belongs to. */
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

/** What they have entered as expenses for these dates. */
export function spentBetween(database: ShopDatabase, from: string, to: string): Sold[] {
  const nameOf = pcOf(database);
  const expenses: Expense[] = JSON.parse(database.get("pos_expenses") ?? "[]");
  return expenses
    .filter(({ date }) => date >= from && date <= to)
    .map((expense) => ({ pc: nameOf(expense), date: expense.date, time: Date.parse(expense.createdAt ?? "") }));
}
