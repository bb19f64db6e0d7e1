import { localDay } from "../../../shared/day/businessDay";
import { isPendingExchange } from "../../../shared/events/exchange";
import type { StoredRecord } from "../../../shared/records/common";
import type { SaleReturn } from "../../../shared/records/saleReturn";
import { sharedKeys } from "../../../shared/records/storageKeys";

/** The lists that plans ask for whole: the server holds them in its memory. */
export const HELD_LISTS: readonly string[] = sharedKeys("first");

/** Lists that every counter needs before it can sell; the others are the shop's history. */
export const isHistory = (list: string, id: string): boolean =>
  id !== "" && !HELD_LISTS.includes(list) && !isOpenDay(list);

/** The only single value of which each counter has its own. */
export const isOpenDay = (list: string): boolean => list === "pos_business_day";

/** What a record can be looked up by. */
export interface LookupColumns {
  party: string | null;
  bill: string | null;
  day: string | null;
  pending: boolean;
}

export const partyKey = (party: string, partyId: unknown): string => `${party}:${partyId}`;

export function lookupColumns(list: string, record: StoredRecord): LookupColumns {
  return {
    party: list === "pos_ledger_txns" ? partyKey(String(record.party), record.partyId) : null,
    bill: list === "pos_returns" ? text(record.originalOrderId) : null,
    day: lastDay(record),
    pending: list === "pos_returns" && isPendingExchange(record as unknown as SaleReturn),
  };
}

/** PostgreSQL takes every character but this one. */
const text = (value: unknown): string | null => (value ? String(value).replaceAll("\0", "") : null);

/** The newest day on which the record can count. */
function lastDay({ businessDate, date, time, createdAt, exchangeSettledDate }: StoredRecord): string | null {
  const days = [businessDate, date, exchangeSettledDate, dayOf(time), dayOf(createdAt)]
    .filter((day): day is string => typeof day === "string" && /^\d{4}-\d\d-\d\d/.test(day))
    .map((day) => day.slice(0, 10));
  return days.sort().at(-1) ?? null;
}

const dayOf = (time: unknown) =>
  typeof time === "string" && !Number.isNaN(Date.parse(time)) ? localDay(new Date(time)) : undefined;
