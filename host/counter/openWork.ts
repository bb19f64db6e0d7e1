import { randomUUID } from "node:crypto";
import { isClosed } from "../../shared/events/stockAuditCounts";
import type { HeldOrder } from "../../shared/records/heldOrder";
import type { AuditCount, StockAuditSession } from "../../shared/records/stock";
import type { Stored } from "../../shared/records/stored";
import type { FeedRow } from "../../shared/shopServer/feed";
import { saleAfterCopy } from "../../shared/shopServer/saleAfterCopy";
import type { HostContext } from "../context";
import type { Mirrored } from "../database/engine/mirrorWrites";
import { copiedUpTo } from "../database/place";

/*
 * What is open at a counter while its shop is copied anew: held orders, and a stock count. They name goods and customers
 * by numbers that can mean others from then on.
 */

type Database = HostContext["database"];

const store = (database: Database, rows: FeedRow[]): Mirrored => database.mirror(rows, (_key, record) => record);

type OpenWork = "mc_goods_of" | "mc_lost_counts" | "pos_held_orders";
const whole = <Key extends OpenWork>(key: Key, value: Stored<Key>): FeedRow => ({
  key,
  id: null,
  data: JSON.stringify(value),
});

const list = <Row>(database: Database, key: "pos_held_orders" | "pos_stock_audits" | "pos_unsaved_counts") =>
  JSON.parse(database.get(key) ?? "[]") as Row[];

/** Whether the numbers that the screens know are those of the shop. */
export const areGoodsHere = (database: Database): boolean =>
  copiedUpTo(database.queries.counterWork, "shop") !== undefined && database.get<string>("mc_goods_of") !== '""';

/** From now on nothing is taken from hold, until the shop's goods and customers are here. */
export function awaitGoods({ database, push }: Pick<HostContext, "database" | "push">): void {
  const changed = store(database, [whole("mc_goods_of", "")]);
  if (changed.size > 0) push("posData.onExternalChange", [...changed.keys()]);
}

/** All of the shop's goods and customers are here: what is on hold goes by them. */
export function takeGoodsOver(database: Database): Mirrored {
  const goodsOf = randomUUID();
  const held = list<HeldOrder>(database, "pos_held_orders").map(({ outlived: _, ...bill }): HeldOrder => {
    const { items, brought = [], account, formerCustomer = null } = bill;
    const now = saleAfterCopy(
      { items, brought, account, formerCustomer },
      {
        variant: (id) => database.rows("pos_variants", [id])[0],
        product: (id) => database.rows("pos_products", [id])[0],
        customer: (id) => database.rows("pos_customers", [id])[0],
      },
    );
    return { ...bill, ...now, formerCustomer: now.formerCustomer ?? undefined, goodsOf };
  });
  return store(database, [whole("mc_goods_of", goodsOf), ...(held.length > 0 ? [whole("pos_held_orders", held)] : [])]);
}

/** A count that is under way knows its goods by their numbers alone. It is removed, and whoever was counting reads so. */
export function giveCountsUp(database: Database): Mirrored {
  const lost = list<StockAuditSession>(database, "pos_stock_audits").filter((audit) => !isClosed(audit));
  if (lost.length === 0) return new Map();
  const told = JSON.parse(database.get("mc_lost_counts") ?? "[]") as string[];
  const names = lost.map(({ ref, name }) => [ref, name].filter(Boolean).join(" · "));
  const counts = list<AuditCount>(database, "pos_unsaved_counts").filter(({ auditId }) =>
    lost.some(({ id }) => id === auditId),
  );
  return store(database, [
    whole("mc_lost_counts", [...new Set([...told, ...names])]),
    ...lost.map(({ id }): FeedRow => ({ key: "pos_stock_audits", id, data: null })),
    ...counts.map(({ id }): FeedRow => ({ key: "pos_unsaved_counts", id, data: null })),
  ]);
}
