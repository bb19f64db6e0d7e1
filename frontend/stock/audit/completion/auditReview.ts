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
  /** The items whose stock will change. */
  differing: readonly CountedRow[];
}

export function auditReview(rows: readonly CountedRow[]): AuditReview {
  const counted = rows.filter(({ difference }) => difference !== null);
  const differing = counted.filter(({ difference }) => difference !== 0);
  const shortages = differing.filter(({ difference }) => Number(difference) < 0).length;
  const sum = (quantities: readonly number[]) => roundQty(quantities.reduce((total, quantity) => total + quantity, 0));
  const systemTotal = sum(counted.map(({ entry }) => entry.systemStock));
  const countedTotal = sum(counted.map(({ entry }) => entry.physicalCount ?? 0));
  return {
    counted: counted.length,
    matched: counted.length - differing.length,
    shortages,
    overages: differing.length - shortages,
    systemTotal,
    countedTotal,
    netDifference: roundQty(countedTotal - systemTotal),
    differing,
  };
}
