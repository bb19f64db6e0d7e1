import { type AuditScope, placeDifference, placesOf } from "../../../../shared/events/stockAuditEntries";
import { roundQty } from "../../../../shared/money/quantities";
import type { CountedRow } from "../counting/countProgress";

/** What an audit finds, before anybody applies it. */
export interface AuditReview {
  counted: number;
  matched: number;
  shortages: number;
  overages: number;
  systemTotal: number;
  countedTotal: number;
  netDifference: number;
  /** The items whose stock will change, be it only from one place to the other. */
  changing: readonly CountedRow[];
}

export function auditReview(scope: AuditScope, rows: readonly CountedRow[]): AuditReview {
  const counted = rows.filter(({ difference }) => difference !== null);
  const changing = counted.filter(
    // What stands below zero counts from 0, and changes even where none is there.
    ({ item, difference, shown }) =>
      difference !== 0 || item.stock < 0 || placesOf(scope).some((place) => placeDifference(shown, place)),
  );
  const shortages = counted.filter(({ difference }) => Number(difference) < 0).length;
  const overages = counted.filter(({ difference }) => Number(difference) > 0).length;
  const sum = (quantities: readonly number[]) => roundQty(quantities.reduce((total, quantity) => total + quantity, 0));
  const systemTotal = sum(counted.map(({ shown }) => shown.systemStock));
  const countedTotal = sum(counted.map(({ shown }) => shown.physicalCount ?? 0));
  return {
    counted: counted.length,
    matched: counted.length - shortages - overages,
    shortages,
    overages,
    systemTotal,
    countedTotal,
    netDifference: roundQty(countedTotal - systemTotal),
    changing,
  };
}
