import type { SaleOrder } from "../../records/sale";
import type { SaleReturn } from "../../records/saleReturn";
import { wentAlong } from "../../returns/markupBack";
import type { ReportFilters } from "../reportFile";
import {
  cashierOf,
  type FigureRecords,
  type ReadSale,
  type ReturnedSale,
  reportDay,
  reportInRange,
} from "./reportRecords";

type CashierFilter = Pick<ReportFilters, "cashier">;

/** The sales of the period, of one cashier alone where the filters name one. */
export function salesOf<Field extends keyof SaleOrder>(
  records: FigureRecords,
  { cashier }: CashierFilter,
  fields: readonly Field[],
): Iterable<ReadSale<Field, never>> {
  return cashier ? soldByCashier(records, cashier, fields) : records.sales(fields);
}

function* soldByCashier<Field extends keyof SaleOrder>(
  records: FigureRecords,
  cashier: string,
  fields: readonly Field[],
): Generator<ReadSale<Field, never>> {
  for (const sale of records.sales([...fields, "cashier"])) if (cashierOf(sale) === cashier) yield sale;
}

/** The day on which the money went back: what an exchange leaves is paid when it is settled. */
export const paidBackOn = (record: SaleReturn): string => record.exchangeSettledDate || reportDay(record);

/** The day on which the markup of instalments came off the account. */
export const markupBackOn = (record: SaleReturn): string =>
  wentAlong(record) ? paidBackOn(record) : reportDay(record);

/** What came back in the period, with the sale that it came back of. `dayOf` can place the returns by another day. */
export function periodReturns(
  records: FigureRecords,
  { cashier }: CashierFilter = {},
  dayOf: (record: SaleReturn) => string = reportDay,
): { record: SaleReturn; sale: ReturnedSale | undefined; day: string }[] {
  return records.returns.flatMap((record) => {
    const day = dayOf(record);
    if (!reportInRange(day, records)) return [];
    const sale = records.saleOf(record);
    return !cashier || cashierOf(sale) === cashier ? { record, sale, day } : [];
  });
}
