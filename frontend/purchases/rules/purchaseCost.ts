import { money } from "../../../shared/money/money";
import type { PurchaseLine } from "../../../shared/records/purchase";

type Bought = Pick<PurchaseLine, "qty" | "cost">;

/** What a line costs, to the paisa: 50.25 kg at Rs. 288.35 are Rs. 14,489.59. */
export const lineCost = ({ qty, cost }: Bought): number => money(qty * cost);

/** What the supplier is owed for the lines: the sum of what stands on each of them. */
export const purchaseCost = (lines: readonly Bought[]): number =>
  money(lines.reduce((sum, line) => sum + lineCost(line), 0));
