import { grouped } from "../money/grouped";
import type { Complete } from "../records/common";
import type { Variant } from "../records/product";
import type { GodownMove } from "../records/stock";
import { Refusal } from "../refusal";
import type { ShopStockCommand, ShopStockLine } from "../shopServer/commandSchema";
import { serverIdOf } from "../shopServer/serverId";

/** A whole shop is counted at once: all of it becomes the stock, or nothing. */
export const MOST_LINES = { adjustment: 2_000, transfer: 2_000, audit: 50_000 };

/** One change of the shared stock, as the screens know it: quantities in units, money in rupees. */
export interface ShopStockChange {
  /** The variant. */
  productId: number;
  /** The stock that was shown. */
  expectedStock: number;
  /** Adjustment: what comes in, or goes out when negative. Transfer: what is carried. Audit: what was counted. */
  quantity: number;
  cost?: number;
  reason: string;
  note?: string;
  /** Audit: what was counted in the godown. */
  godownCount?: number;
  /** What the godown was shown to hold. */
  expectedGodown?: number;
  /** Transfer: where to. */
  to?: GodownMove["to"];
}

/** A change of the stock as the shop server takes it. `variants` are the stored ones, which know its ids. */
export function stockCommand(
  { requestId, type, reference = "", claim }: Omit<ShopStockCommand, "reference" | "lines"> & { reference?: string },
  changes: readonly ShopStockChange[],
  variants: readonly Variant[],
): ShopStockCommand {
  if (changes.length === 0 || changes.length > MOST_LINES[type]) {
    throw new Refusal(`Count between 1 and ${grouped(MOST_LINES[type])} items in one shop audit.`);
  }
  const serverIds = new Map(variants.map(({ id, externalId }) => [id, externalId]));
  return {
    requestId,
    type,
    reference: reference.trim(),
    ...(claim && { claim }),
    lines: changes.map((change) => commandLine(type, change, serverIds.get(change.productId))),
  };
}

function commandLine(
  type: ShopStockCommand["type"],
  change: ShopStockChange,
  externalId: string | undefined,
): Complete<ShopStockLine> {
  const { expectedStock, quantity, cost, reason, note = "", godownCount, expectedGodown, to = "godown" } = change;
  const variantId = serverIdOf(externalId);
  if (!variantId) throw new Refusal("Refresh the shop catalogue before changing stock.");
  if (cost !== undefined && cost < 0) throw new Refusal("Cost cannot be negative.");
  const counted = type === "audit" ? godownCount : undefined;
  const shown = type === "transfer" ? (expectedGodown ?? 0) : counted === undefined ? undefined : expectedGodown;
  return {
    variantId,
    expectedStockMilli: wholeParts(expectedStock, 1000),
    quantityMilli: wholeParts(quantity, 1000),
    costPaisa: cost === undefined ? null : wholeParts(cost, 100),
    reason: reason.trim(),
    note: note.trim(),
    to: type === "transfer" ? to : undefined,
    godownMilli: counted === undefined ? undefined : wholeParts(counted, 1000),
    expectedGodownMilli: shown === undefined ? undefined : wholeParts(shown, 1000),
  };
}

function wholeParts(value: number, scale: number): number {
  const parts = Math.round(value * scale);
  if (!Number.isSafeInteger(parts) || Math.abs(parts / scale - value) > 1e-7) {
    throw new Refusal("Use two decimals for costs and three for quantities.");
  }
  return parts;
}
