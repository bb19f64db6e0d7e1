import { formatQty } from "../../shared/money/quantities";
import type { Unstocked } from "../../shared/records/sale";
import { showNotices } from "../core/store/performEvent";
import { findRecord } from "../core/store/storeClient";
import { howMany } from "../core/text/format";

/** What people have to know of goods that came back and can't be sold, a sentence for each article. */
export function unstockedTexts(goods: readonly Unstocked[] = []): string[] {
  const byName = new Map<string, Unstocked>();
  for (const each of goods) {
    const before = byName.get(each.name)?.qty ?? 0;
    byName.set(each.name, { ...each, qty: before + each.qty });
  }
  return [...byName.values()].map(({ name, qty, unit, loose }) => {
    const amount = loose ? formatQty(qty, unit, true) : howMany(qty, "piece");
    const [are, them] = qty === 1 ? ["is", "it"] : ["are", "them"];
    return `${name} was deleted from Products, so ${amount} ${are} not back in stock. Add it there again to sell ${them}.`;
  });
}

/** Says it where nobody sees the saved return, for the next sale has begun. */
export async function tellUnstocked(returnId: string): Promise<void> {
  const record = await findRecord("pos_returns", returnId).catch(() => undefined);
  showNotices(unstockedTexts(record?.unstocked));
}
