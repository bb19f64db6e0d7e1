import { shopEvent } from "../../../shared/events/event";
import { type StockChange, stockChangeRows } from "../../../shared/events/stockChangeRows";
import { performEvent } from "../../core/store/performEvent";

/** Any changes, as the events of the shop write them. Answers the new totals. */
export const applyStockChanges = (changes: readonly StockChange[]): Promise<number[]> =>
  performEvent(
    shopEvent({
      asks: (_id: string) => ({ variants: "pos_variants" }),
      plan(id, { variants = [] }, now) {
        const planned = stockChangeRows(variants, changes, { id, now });
        return { changes: planned.changes, answer: planned.totals };
      },
    }),
    crypto.randomUUID(),
  );
