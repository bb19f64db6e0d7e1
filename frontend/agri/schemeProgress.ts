import { limitedCategories } from "../../shared/agri/bagLimit";
import { seasonRange } from "../../shared/agri/seasons";
import type { SoldArticle } from "../../shared/agri/soldArticles";
import { unitCost } from "../../shared/events/purchaseCost";
import { claimedAmount } from "../../shared/events/supplierScheme";
import { sameId } from "../../shared/ids";
import { grouped } from "../../shared/money/grouped";
import { wholeRupees } from "../../shared/money/money";
import { roundQty } from "../../shared/money/quantities";
import type { LedgerEntry } from "../../shared/records/ledger";
import type { Purchase } from "../../shared/records/purchase";
import type { SupplierScheme } from "../../shared/records/supplierScheme";
import { rupees } from "../core/text/rupees";

type CountedPurchase = Pick<Purchase, "date" | "status" | "supplierId" | "items">;
type Claim = Pick<LedgerEntry, "id" | "refNo" | "debit">;

/** How far a shop has come with a scheme. Amounts are whole rupees. */
export interface SchemeProgress {
  bags: number;
  value: number;
  earned: number;
  freeBags: number;
  /** What was claimed already. */
  posted: number;
  claimable: number;
  /** The share of the target that is reached, from 0 to 1; only targets have one. */
  progress?: number;
  /** The days of the season; empty when the scheme names none. */
  from: string;
  to: string;
}

/**
 * What a scheme has earned so far. `categoryOf` and `supplierOf` know variants by their id as text, `ledger` is the
 * supplier's account, `sold` what the shop has sold in the season: it is only looked at where the scheme counts sales.
 */
export function schemeProgress(
  scheme: SupplierScheme,
  purchases: readonly CountedPurchase[],
  categoryOf: ReadonlyMap<string, string>,
  ledger: readonly Claim[],
  sold: readonly SoldArticle[] = [],
  supplierOf: ReadonlyMap<string, string> = new Map(),
): SchemeProgress {
  const { from, to } = seasonRange(scheme.season) ?? { from: "", to: "" };
  const isInSeason = (day: string) => from !== "" && day >= from && day <= to;
  const scope = limitedCategories(scheme.categories);
  let quantity = 0;
  let value = 0;
  const count = (variantId: number | null, units: number, worth: number) => {
    const category = categoryOf.get(String(variantId)) ?? "";
    if (scope.size > 0 && !scope.has(category.trim().toLowerCase())) return;
    quantity += units || 0;
    value += worth || 0;
  };

  if (scheme.basis === "sales") {
    for (const { productId, quantity: units, value: worth } of sold) {
      if (supplierOf.get(String(productId)) === scheme.supplierId) count(productId, units, worth);
    }
  } else {
    for (const { status, supplierId, date, items } of purchases) {
      // What was only ordered can still be called off.
      if (status !== "Received" || !sameId(supplierId, scheme.supplierId) || !isInSeason(date.slice(0, 10))) continue;
      for (const line of items) count(line.productId, line.qty, line.qty * unitCost(line));
    }
  }

  const bags = roundQty(quantity);
  const reward = rewardFor(scheme, bags, value);
  const earned = wholeRupees(reward.earned);
  const posted = claimedAmount(scheme.id, ledger);
  const claimable = Math.max(0, earned - posted);
  return { freeBags: 0, ...reward, bags, value: wholeRupees(value), earned, posted, claimable, from, to };
}

function rewardFor(
  { type, buy = 0, free = 0, rate = 0, target = 0, percent = 0 }: SupplierScheme,
  bags: number,
  value: number,
): { earned: number; freeBags?: number; progress?: number } {
  if (type === "perBag") return { earned: bags * rate };
  if (type === "rebate") return { earned: (value * percent) / 100 };
  if (type === "target") {
    if (target <= 0) return { earned: 0, progress: 0 };
    return { earned: bags >= target ? bags * rate : 0, progress: Math.min(1, bags / target) };
  }
  const freeBags = buy > 0 ? Math.floor(bags / buy) * free : 0;
  return { earned: freeBags > 0 ? (freeBags * value) / bags : 0, freeBags };
}

/** What a scheme promises, in one line. */
export function schemeRule(scheme: SupplierScheme): string {
  const { type, buy = 0, free = 0, rate = 0, target = 0, percent = 0, basis } = scheme;
  const categories = scheme.categories.trim();
  const scope = `${categories && ` on ${categories}`}${basis === "sales" ? " (sales)" : ""}`;
  const perBag = `${rupees(rate)} per bag`;
  if (type === "free") return `${buy}+${free} free bags${scope}`;
  if (type === "perBag") return `${perBag}${scope}`;
  if (type === "target") return `Target ${grouped(target)} bags${scope} → ${perBag}`;
  return `${percent}% season rebate${scope}`;
}
