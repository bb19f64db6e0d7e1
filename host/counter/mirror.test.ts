import { expect, test } from "vitest";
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
