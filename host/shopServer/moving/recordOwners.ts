import { nextBusinessDate, recordDay, validBusinessDate } from "../../../shared/day/businessDay";
import { RECEIPT_ID } from "../../../shared/events/customerPayment";
import type { StoredRecord } from "../../../shared/records/common";
import { sharedKeys } from "../../../shared/records/storageKeys";
import type { ListKey } from "../../../shared/records/stored";
import { withoutBookKeeping } from "../../../shared/shopServer/bookKeeping";
import { parseOrNull, recordsOf } from "../../database/engine/jsonValues";
import type { OwnedRecord } from "../database/recordWriter";
import type { ShopFile } from "./shopFile";

/** Lists in which a counter keeps records of its own beside the shop's, which alone are marked. */
const BESIDE_ITS_OWN: readonly string[] = sharedKeys("later, beside its own", "server PC only");

/** Whether a record is one of the shop that moves. */
export const isOfShop = ({ shop }: Pick<ShopFile, "shop">, list: string, { counterId }: StoredRecord): boolean =>
  !shop?.counter || counterId !== undefined || !BESIDE_ITS_OWN.includes(list);

/** How many records of a list would move. */
export function countMoving(source: ShopFile, list: ListKey): number {
  if (!source.shop?.counter || !BESIDE_ITS_OWN.includes(list)) return source.count(list);
  let count = 0;
  for (const records of source.records(list))
    count += records.filter((record) => isOfShop(source, list, record)).length;
  return count;
}

/**
 * Whose the records of a shop are. Those of a shared shop stay with the counters that have made them, and each counter goes
 * on with its open day: its drawer counts them. All others belong to the one that is given. `known` are the names that the
 * shop server has already, which differ from others by more than their letters' case.
 */
export function recordOwners(source: ShopFile, given: string, known: readonly string[]) {
  const names = new Map(known.map((name) => [name.toLowerCase(), name]));
  const nameOf = (counter: unknown) => names.get(String(counter).toLowerCase()) ?? String(counter);
  const maker = source.shop?.counter && nameOf(source.shop.counter);
  const takenAt = maker ? receiptCounters(source) : new Map<unknown, string>();
  /** By the counters of the shop. One that has sold nothing has no first day. */
  const firstDays = new Map<string, string>();

  return {
    owned(list: string, record: StoredRecord): OwnedRecord {
      const plain = withoutBookKeeping(record);
      if (!maker) return { record: plain, counter: given };
      const counter = nameOf(record.counterId ?? takenAt.get(record.id) ?? maker);
      const first = firstDays.get(counter) ?? "";
      const day = list === "pos_completed_orders" ? recordDay(record) : "";
      firstDays.set(counter, validBusinessDate(day) && (!first || day < first) ? day : first);
      return { record: plain, counter };
    },

    /**
     * The counters of the shop, each with the day that it has open; without one where it has never sold. Of the closes of
     * others, a counter knows no more than a summary.
     */
    openDays(): ReadonlyMap<string, string> {
      if (!maker) return new Map();
      const closed = new Map<string, string>();
      for (const { counterId, date } of recordsOf(parseOrNull(source.text("mc_counter_day_closes")))) {
        const [counter, day] = [nameOf(counterId), validBusinessDate(date) ? date : ""];
        if (day > (closed.get(counter) ?? "")) closed.set(counter, day);
      }
      const days = new Map(firstDays);
      for (const [counter, day] of closed) days.set(counter, nextBusinessDate(day));
      const own = parseOrNull(source.text("pos_business_day"));
      if (validBusinessDate(own)) days.set(maker, own);
      return days;
    },
  };
}

/** A payment stands on the account under the id that it has in the cash book, where its counter is known. */
function receiptCounters(source: ShopFile): Map<unknown, string> {
  const counters = new Map<unknown, string>();
  for (const records of source.records("pos_cash_txns")) {
    for (const { id, counterId } of records) {
      if (String(id).startsWith(RECEIPT_ID) && counterId) counters.set(id, String(counterId));
    }
  }
  return counters;
}
