import { expect, test } from "vitest";
import type { SaleOrder } from "../../shared/records/sale";
import type { FeedPage } from "../../shared/shopServer/feed";
import { openTestShop } from "../access/testShop";
import { noteSent } from "../shopServer/sharedSettings";
import { Mirror } from "./mirror";
import type { ServerLink } from "./serverLink";

test("an option that the owner adds while the list before it is on its way round the counters stays", async () => {
  const { context, database } = await openTestShop();
  let sizes = '["S"]';
  const page = (): FeedPage => ({ rows: [{ key: "pos_sizes", id: null, data: sizes }], revision: 1, more: false });
  const mirror = new Mirror(context, { ask: async () => page() } as unknown as ServerLink);

  noteSent(database, { pos_sizes: sizes });
  database.set("pos_sizes", '["S","M"]');
  await mirror.copyPage("shop");
  expect(database.get("pos_sizes")).toBe('["S","M"]');

  // What comes from elsewhere counts, as after a copy of the shop was brought back.
  sizes = '["XL"]';
  await mirror.copyPage("shop");
  expect(database.get("pos_sizes")).toBe('["XL"]');
});

test("a bill that the server doesn't have yet outlives the first copy of the shop's history", async () => {
  const { context, database } = await openTestShop();
  const bill = (id: string) => ({ id, time: new Date().toISOString(), items: [], total: 0 }) as unknown as SaleOrder;
  const sellDuringTheQuestion = async (): Promise<FeedPage> => {
    database.set("pos_completed_orders", JSON.stringify([bill("INV-2"), bill("INV-1")]));
    database.queries.counterWork.queue("INV-2", { kind: "sale", order: bill("INV-2") });
    return { rows: [], revision: 1, more: false };
  };
  await new Mirror(context, { ask: sellDuringTheQuestion } as unknown as ServerLink).copyPage("history");
  expect(JSON.parse(database.get("pos_completed_orders") ?? "[]")).toMatchObject([{ id: "INV-2" }]);
});
