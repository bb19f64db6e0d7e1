import type { CostLeft } from "../../shared/events/purchaseEffects";
import { howMany } from "../core/text/format";
import { rupees } from "../core/text/rupees";

/** So many articles are named; nobody reads more in a notice. */
const MOST_NAMED = 3;

/** What a corrected purchase has left its goods at. First comes what somebody has to look at. */
export function costsLeftText(costs: readonly CostLeft[]): string {
  const named = [...costs].sort((a, b) => Number(b.isKept) - Number(a.isKept)).map(leftText);
  const others = named.length - MOST_NAMED;
  const more = others > 0 ? [`See Products for the cost of ${howMany(others, "other article")}.`] : [];
  return [...named.slice(0, MOST_NAMED), ...more].join(" ");
}

const leftText = ({ name, cost, isKept }: CostLeft): string =>
  isKept
    ? `${name} keeps the buying cost ${rupees(cost)}. Correct it in Products.`
    : `${name} costs ${rupees(cost)} again.`;
