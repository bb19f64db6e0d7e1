import type { Purchase } from "../records/purchase";
import { runningNumber } from "./purchaseNumber";

interface GivenCost {
  cost: number;
  /** The id of the purchase that says so. */
  by: string;
}

/**
 * What goods cost, by the variant's id: their newest received purchase says it, by date and then by number. One that is
 * dated ahead counts as bought today, and goods that came for nothing say nothing.
 */
function newestCosts(purchases: readonly Purchase[], today: string): Map<number | null, GivenCost> {
  const dayOf = ({ date }: Purchase) => (date > today ? today : date);
  const oldestFirst = [...purchases].sort((a, b) => {
    const [one, other] = [dayOf(a), dayOf(b)];
    return one === other ? runningNumber(a) - runningNumber(b) : one < other ? -1 : 1;
  });
  return new Map(
    oldestFirst.flatMap((purchase) =>
      [...costsOf(purchase)].map(([productId, cost]) => [productId, { cost, by: purchase.id }] as const),
    ),
  );
}

/** What a received purchase says that each variant costs; of several lines the last one does. */
function costsOf(purchase: Purchase | undefined): Map<number | null, number> {
  const lines = purchase?.status === "Received" ? purchase.items.filter(({ cost }) => cost > 0) : [];
  return new Map(lines.map(({ productId, cost }) => [productId, cost]));
}

export interface SavedPurchase {
  after: Purchase;
  /** As it was stored until now. */
  before: Purchase | undefined;
  /** The purchases of the same goods; this one may be among them. */
  rivals: readonly Purchase[];
}

interface CostChange {
  productId: number | null;
  /** None where no purchase says any more what the article costs. */
  cost: number | undefined;
  /** The saved purchase says it itself. */
  isOwn: boolean;
}

/**
 * What a saved purchase changes in the cost of its goods. It gives them their cost where it is their newest. Where a
 * correction takes back what they still cost, the newest says what they cost. A cost that came from elsewhere stays.
 */
export function costChanges(
  { after, before, rivals }: SavedPurchase,
  { costNow, today }: { costNow(productId: number | null): number | undefined; today: string },
): CostChange[] {
  const others = rivals.filter(({ id }) => id !== after.id);
  const newestBefore = newestCosts(before ? [...others, before] : others, today);
  const newest = newestCosts([...others, after], today);
  const said = costsOf(before);
  const says = costsOf(after);
  return [...new Set([...said.keys(), ...says.keys()])].flatMap((productId) => {
    const cost = newest.get(productId)?.cost;
    const isOwn = newest.get(productId)?.by === after.id;
    const wasOwn = newestBefore.get(productId)?.by === after.id;
    if (isOwn && !wasOwn) return [{ productId, cost, isOwn }];
    const isCorrected = says.get(productId) !== said.get(productId) || isOwn !== wasOwn;
    const isTakenBack = isCorrected && said.has(productId) && costNow(productId) === said.get(productId);
    return isTakenBack ? [{ productId, cost, isOwn }] : [];
  });
}

/** Which purchases have a say in what the goods of one cost. */
export interface RivalPurchases {
  goods: ReadonlySet<number | null>;
  /** Nothing older than a new purchase can be newer than it: it has the highest number. */
  since?: string;
}

export function rivalsOf(purchase: Purchase, stored: Purchase | undefined): RivalPurchases {
  const goods = new Set([...purchase.items, ...(stored?.items ?? [])].map(({ productId }) => productId));
  return stored ? { goods } : { goods, since: purchase.date };
}

export const isRival = ({ date, items }: Purchase, { goods, since = "" }: RivalPurchases): boolean =>
  date >= since && items.some(({ productId }) => goods.has(productId));
