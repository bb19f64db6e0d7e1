import { serialOf } from "../../../shared/catalogue/oneUnit";
import type { Purchase } from "../../../shared/records/purchase";
import { queryMoves } from "../../core/store/historyQueries";
import { sharedRowsAsync } from "../../core/store/storeClient";

/**
 * The phones and the like that an order has brought before, and that went out again when somebody made an order of it once
 * more. Of any other order nobody knows the numbers yet.
 */
export async function unitsOf({ id, status, items }: Purchase): Promise<ReadonlySet<number | null>> {
  if (status !== "Pending") return new Set();
  const lines = new Set(items.map(({ productId }) => productId));
  const units = (await sharedRowsAsync("pos_variants")).filter((row) => lines.has(row.id) && serialOf(row));
  const moves = units.length > 0 ? await queryMoves({ productIds: units.map((unit) => unit.id) }) : [];
  return new Set(moves.flatMap(({ documentId, productId }) => (documentId === id ? productId : [])));
}
