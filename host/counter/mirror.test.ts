/*
 * Checks what copying the shop may and may not overwrite on a counter. Most tests give a Mirror a
 * fake link whose ask returns a prepared page, call copyPage, and read the result from the real
 * test database; two go through the counter itself and spy on its link. What is queued, taken or
 * refused in counterWork stands for what the server doesn't know yet, and decides how arriving
 * rows are amended. The first copy of a part differs from later ones, because it also empties
 * lists, so several tests depend on whether a part was copied before.
 */
import { createHash } from "node:crypto";
import { readdirSync } from "node:fs";
import { expect, test, vi } from "vitest";
import { borrowHeldOrder } from "../../shared/events/heldOrders";
import type { SaleOrder } from "../../shared/records/sale";
import { Refusal } from "../../shared/refusal";
import type { FeedPage, FeedPart } from "../../shared/shopServer/feed";
import { openTestShop } from "../access/testShop";
import { noteSent } from "../shopServer/sharedSettings";
import { counterOf } from "./counter";
import { Mirror } from "./mirror";
import { NoAnswer } from "./serverConnection";
import type { ServerLink } from "./serverLink";

type Revisions = Record<FeedPart, number>;

/** A PC that has joined a shop, with nothing that the shop lacks. */
async function openCounter() {
  const shop = await openTestShop();
  // A first copyPage is refused as another history unless standing answers "same", so the PC needs
  // to know which shop its records belong to.
  shop.database.queries.counterWork.keepNote("origin", { shop: "ours" });
  return shop;
}

test("an option that the owner adds while the list before it is on its way round the counters stays", async () => {
  const { context, database } = await openCounter();
  let sizes = '["S"]';
  // Built at each question, so a later change of sizes reaches the next copy.
  const page = (): FeedPage => ({ rows: [{ key: "pos_sizes", id: null, data: sizes }], revision: 1, more: false });
  const mirror = new Mirror(context, { ask: async () => page() } as unknown as ServerLink);

  // The page brings back exactly the value noted as sent. copyPage drops such a row, or the
  // owner's newer "M" would be lost.
  noteSent(database, { pos_sizes: sizes });
  database.set("pos_sizes", '["S","M"]');
  await mirror.copyPage("shop");
  expect(database.get("pos_sizes")).toBe('["S","M"]');

  // What comes from elsewhere counts, as after a copy of the shop was brought back.
  sizes = '["XL"]';
  // This value is not the one noted as sent, so it is written over the list here.
  await mirror.copyPage("shop");
  expect(database.get("pos_sizes")).toBe('["XL"]');
});

test("a photo that is damaged or can't be read keeps no price from coming, but a line that was cut leaves none out", async () => {
  const { context, database } = await openCounter();
  const photo = (text: string) => `data:image/png;base64,${Buffer.from(text).toString("base64")}`;
  const sound = photo("the whole photo");
  // The reference holds the SHA-256 of the picture's bytes, so other bytes can't pass for this
  // picture.
  const image = `pos-media://image/${createHash("sha256").update("the whole photo").digest("hex")}.png`;
  const data = JSON.stringify({ id: 1, name: "Soap", image });
  const page: FeedPage = { rows: [{ key: "pos_products", id: "1", data }], revision: 1, more: false };
  let answer: () => string | null = () => null;
  // One fake serves both questions: "picture" gets the current answer, anything else the page with
  // the product.
  const ask = async (name: string) => (name === "picture" ? { data: answer() } : page);
  const mirror = new Mirror(context, { ask } as unknown as ServerLink);
  const fails = (error: Error) => () => {
    throw error;
  };

  // A cut line says nothing about the photo, so the error goes up. Pictures are fetched before the
  // rows are written, which is why the product is still missing afterwards.
  answer = fails(new NoAnswer(true, new Error("cut")));
  await expect(mirror.copyPage("shop")).rejects.toThrow(NoAnswer);
  expect(database.rows("pos_products", [1])).toEqual([]);
  // An empty photo and one cut short: both are well-formed data URLs, and only the hash gives them
  // away.
  const faults = [photo(""), photo("the whole ph")].map((text) => () => text);
  // FAILED is the one refusal that concerns the picture alone. It is logged and the page goes on;
  // any other code would end the copy.
  for (const fault of [...faults, fails(new Refusal("Try again.", "FAILED"))]) {
    answer = fault;
    // Takes the product away again, so that each round proves anew that its row arrives.
    database.mirror([{ key: "pos_products", id: "1", data: null }], (_key, record) => record);
    await mirror.copyPage("shop");
    // The row keeps its reference although no file was stored, so a later copy can still fetch the
    // photo.
    expect(database.rows("pos_products", [1])).toMatchObject([{ image }]);
    expect(readdirSync(database.media.folder)).toEqual([]);
  }
  // The product is here already, but its file is not whole, so the picture is asked for again.
  answer = () => sound;
  await mirror.copyPage("shop");
  expect(database.media.read(image)).toBe(sound);
});

test("what each PC has for itself comes once, and stays when the shop is copied anew", async () => {
  const { context, database } = await openCounter();
  // Left from before the PC joined. On the first copy such values are cleared and the shop's are
  // taken.
  database.set("pos_agri_schemes", '[{"id":"of an earlier life"}]');
  const rows = [{ key: "pos_agri_schemes", id: null, data: '[{"id":"old"}]' }] as const;
  const mirror = new Mirror(context, {
    ask: async (): Promise<FeedPage> => ({ rows: [...rows], revision: 1, more: false }),
  } as unknown as ServerLink);
  await mirror.copyPage("shop");
  expect(database.get("pos_agri_schemes")).toBe('[{"id":"old"}]');

  const entered = '[{"id":"old"},{"id":"new"}]';
  database.set("pos_agri_schemes", entered);
  // After this the part counts as not copied, but the PC is no longer new. A value of its own that
  // is present then wins over the shop's row.
  mirror.forget();
  await mirror.copyPage("shop");
  expect(database.get("pos_agri_schemes")).toBe(entered);
});

test("what was sold here and is still to be sent is taken off the stock that the server reports", async () => {
  const { context, database } = await openCounter();
  // A bill's line carries the variant's id, here 1, in its productId. The 1001 plays no part in
  // finding what was sold.
  const variant = { id: 1, productId: 1001, sku: "U", price: 12, cost: 9, stock: 20, godownStock: 6 };
  database.set("pos_variants", JSON.stringify([variant]));
  const items = [
    { cartId: "1-", productId: 1, name: "Urea", sku: "U", quantity: 2, price: 12 },
    { cartId: "1-godown", productId: 1, name: "Urea", sku: "U", quantity: 3.5, price: 12, fromGodown: true },
  ];
  const order = { id: "INV-2-1", time: new Date().toISOString(), items, total: 66 } as unknown as SaleOrder;
  const { queue, taken } = database.queries.counterWork;
  // Only queued sales are taken off. The bill isn't stored as completed here, which makes no
  // difference to the stock.
  queue(order.id, { kind: "sale", order });

  // Meanwhile another counter has sold one: the server doesn't know of this one's sale.
  const rows = [{ key: "pos_variants", id: "1", data: JSON.stringify({ ...variant, stock: 19 }) }] as const;
  const mirror = new Mirror(context, {
    ask: async (): Promise<FeedPage> => ({ rows: [...rows], revision: 1, more: false }),
  } as unknown as ServerLink);
  await mirror.copyPage("shop");
  // Counted from the server's 19, not from the 20 that was here: 19 − 2 − 3.5 = 13.5. The godown
  // is part of the stock, so its 3.5 comes off both figures, and 6 − 3.5 = 2.5.
  expect(database.rows("pos_variants", [1])).toMatchObject([{ stock: 13.5, godownStock: 2.5 }]);

  // The server has the sale now, so its figures stand as they come. Taking the lines off again
  // would count them twice.
  taken(order.id);
  await mirror.copyPage("shop");
  expect(database.rows("pos_variants", [1])).toMatchObject([{ stock: 19, godownStock: 6 }]);
});

test("a bill that the server doesn't have yet outlives the first copy of the shop's history", async () => {
  const { context, database } = await openCounter();
  const bill = (id: string) => ({ id, time: new Date().toISOString(), items: [], total: 0 }) as unknown as SaleOrder;
  // The sale falls between the question and its answer. Lists are emptied only after the answer,
  // so the emptying has to notice a bill that wasn't there when the copy began.
  const sellDuringTheQuestion = async (): Promise<FeedPage> => {
    database.set("pos_completed_orders", JSON.stringify([bill("INV-2"), bill("INV-1")]));
    database.queries.counterWork.queue("INV-2", { kind: "sale", order: bill("INV-2") });
    return { rows: [], revision: 1, more: false };
  };
  await new Mirror(context, { ask: sellDuringTheQuestion } as unknown as ServerLink).copyPage("history");
  // INV-1 was not queued and goes with the earlier records; INV-2 is still to be sent and stays.
  expect(JSON.parse(database.get("pos_completed_orders") ?? "[]")).toMatchObject([{ id: "INV-2" }]);
});

test("another bill of the shop doesn't take the place of one with its number that is still on its way there", async () => {
  const { context, database } = await openCounter();
  // The fingerprint follows the total, so bills of 5 and 70 share a number but are told apart.
  const bill = (total: number) => {
    const made = { id: "INV-2-1", checkoutFingerprint: `of ${total}`, time: new Date().toISOString(), items: [] };
    return { ...made, total } as unknown as SaleOrder;
  };
  database.set("pos_completed_orders", JSON.stringify([bill(5)]));
  database.queries.counterWork.queue("INV-2-1", { kind: "sale", order: bill(5) });
  let there = { ...bill(70), businessDate: "2026-03-11" };
  const ask = async () => ({
    ...{ rows: [{ key: "pos_completed_orders", id: there.id, data: JSON.stringify(there) }], revision: 2, more: false },
  });
  const mirror = new Mirror(context, { ask } as unknown as ServerLink);
  await mirror.copyPage("history");
  // The fingerprints "of 70" and "of 5" differ, so the waiting bill is written in place of the
  // server's.
  expect(database.rows("pos_completed_orders", ["INV-2-1"])).toMatchObject([{ total: 5 }]);
  // Its own comes back as the server has dated it.
  there = { ...bill(5), businessDate: "2026-03-12" };
  // Now the fingerprints agree, so the server's record is taken with its date, though the bill is
  // still queued here.
  await mirror.copyPage("history");
  expect(database.rows("pos_completed_orders", ["INV-2-1"])).toMatchObject([{ total: 5, businessDate: "2026-03-12" }]);
});

test("an exchange credit that was used or paid back here stays so until the server knows, whatever is copied", async () => {
  const { context, database } = await openCounter();
  const time = "2026-03-10T05:00:00.000Z";
  // All three come from the server as open. What happened to the first two is known only from the
  // queue here.
  const credits = ["used", "paid back", "open"].map((id) => {
    return { id, originalOrderId: "INV-1", time, items: [], refundTotal: 70, exchangeCredit: 70 };
  });
  const exchange = { returnId: "used", orderId: "INV-1", amount: 70 };
  const order = {
    id: "INV-2",
    time,
    businessDate: "2026-03-10",
    items: [],
    total: 50,
    exchange,
  } as unknown as SaleOrder;
  const { queue, refuse } = database.queries.counterWork;
  queue("INV-2", { kind: "sale", order });
  // Moves the sale from waiting to refused. Its credit was spent all the same, so refused items
  // have to be searched too.
  refuse("INV-2", "The shop server has another bill with this number.", "REQUEST_CONFLICT");
  queue("paid back", {
    kind: "paidBack",
    returnId: "paid back",
    orderId: "INV-1",
    at: time,
    businessDate: "2026-03-10",
  });
  const rows = credits.map((credit) => ({ key: "pos_returns" as const, id: credit.id, data: JSON.stringify(credit) }));
  const ask = async (): Promise<FeedPage> => ({ rows, revision: 1, more: false });
  await new Mirror(context, { ask } as unknown as ServerLink).copyPage("history");
  const [used, paidBack, open] = database.rows("pos_returns", ["used", "paid back", "open"]);
  // The credit of 70 paid a bill of 50, which leaves 20 in cash. The day is the bill's business
  // date.
  expect(used).toMatchObject({ exchangeSettled: "INV-2", cashRefund: 20, exchangeSettledDate: "2026-03-10" });
  // Paid back without a new bill, the total counts as 0, so the whole 70 is cash.
  expect(paidBack).toMatchObject({ exchangeSettled: "cash-refund", cashRefund: 70 });
  expect(open).not.toHaveProperty("exchangeSettled");
});

test("a shop that has sold nothing yet begins without the bills of the one before it", async () => {
  const { context, database } = await openCounter();
  database.set("pos_completed_orders", '[{"id":"INV-1","time":"2026-03-10T05:00:00.000Z","items":[],"total":0}]');
  const counter = counterOf(context);
  counter.mirror.forget();
  vi.spyOn(counter.link, "ask").mockResolvedValue({ rows: [], revision: 0, more: false } as never);
  // Both sides stand at 0, as revision() also answers 0 for a part that was not copied. Only
  // isMissing tells that the first copy, which empties the lists, is still due.
  await counter.catchUp({ shop: 0, history: 0 });
  expect(JSON.parse(database.get("pos_completed_orders") ?? "[]")).toEqual([]);
});

test("whatever comes last, the news of a change or an older answer, the change is copied", async () => {
  const { context, database } = await openTestShop();
  const counter = counterOf(context);
  // Revision 7 is what this PC has copied; 9 is the change it must not miss.
  const [old, changed] = [7, 9].map((revision) => ({ shop: revision, history: revision })) as [Revisions, Revisions];
  database.queries.counterWork.keepNote("mirrored", old);
  const isBehind = () => [counter.isBehind("shop"), counter.isBehind("history")];
  // With meanwhile given, that news is heard while the question is still on its way, before the
  // older answer arrives.
  const answer = (revisions: Revisions, meanwhile?: Revisions) => {
    vi.spyOn(counter.link, "ask").mockImplementationOnce(async () => {
      if (meanwhile) counter.hear(meanwhile);
      return { revisions } as never;
    });
    return counter.refreshState();
  };
  await answer(changed);
  // News of 7 that comes after an answer of 9 must not hide the change.
  counter.hear(old);
  expect(isBehind()).toEqual([true, true]);
  // The shop has come back from a copy.
  await answer(old);
  // An answer with no news during the question may lower the revision: at 7 again, nothing is left
  // to copy.
  expect(isBehind()).toEqual([false, false]);
  // Here 9 was heard during the question, so the answer of 7 is the older word and the counter
  // stays behind.
  await answer(old, changed);
  expect(isBehind()).toEqual([true, true]);
});

test("what is on hold waits for all goods of the restored shop, and takes none that has only the old number", async () => {
  const { context, database } = await openCounter();
  const product = (id: number, name: string) => ({
    key: "pos_products",
    id: `${id}`,
    data: JSON.stringify({ id, name }),
  });
  const pack = (id: number, productId: number, sku: string) => {
    return { key: "pos_variants", id: `${id}`, data: JSON.stringify({ id, productId, sku, price: 900, stock: 9 }) };
  };
  const customer = { key: "pos_customers", id: "7", data: JSON.stringify({ id: 7, name: "Zubair", phone: "" }) };
  // The goods are spread over two pages: the pack of product 2 comes with the first, its name only
  // with the second.
  const pages = [
    [product(1, "Soap"), pack(1, 1, "S"), pack(2, 2, "M")],
    [product(2, "Milk"), customer],
  ];
  const mirror = new Mirror(context, {
    // The revision of one page is the index of the next: 0 gives the first page and 1 the last.
    // The part isn't looked at, so the history copy gets the first page too.
    async ask(_name: string, { after }: { after: number }) {
      return { rows: pages[after] ?? [], revision: after + 1, more: after === 0 };
    },
  } as unknown as ServerLink);
  const line = (productId: number, name: string, sku: string) => ({ cartId: `${productId}-`, productId, name, sku });
  // Soap is the same article as before. Honey has number 2, which now belongs to Milk with another
  // sku.
  const items = [line(1, "Soap", "S"), line(2, "Honey", "H")];
  // Customer 7 is somebody else in the restored shop, so this account must not be charged to that
  // number.
  const account = { customerId: "7", name: "Bilal", phone: "", credit: true, paid: 0, creditLimit: 0 };
  database.queries.counterWork.keepNote("mirrored", { shop: 5, history: 5 });
  database.set("pos_held_orders", JSON.stringify([{ id: "held", label: "Order 1", items, account }]));
  database.set("pos_stock_audits", JSON.stringify([{ id: "a", ref: "SA-1", name: "July", status: "in_progress" }]));

  // Only plans the taking of the held order, from what the database holds at that moment, so it
  // can be tried after each page.
  const take = () => {
    const [held, goodsOf] = (["pos_held_orders", "mc_goods_of"] as const).map((key) =>
      JSON.parse(database.get(key) ?? ""),
    );
    return borrowHeldOrder.plan({ id: "held", label: "Order 1", lastIn: "this window" }, { held, goodsOf }, new Date());
  };
  mirror.forget();
  expect(take).toThrow("copied to this PC anew");
  await mirror.copyPage("shop");
  // The first page said that more follows, so copyPage has not matched the held goods yet.
  expect(take).toThrow("copied to this PC anew");
  await mirror.copyPage("shop");
  // The last page matches them in the same transaction that stores it. Soap keeps its number,
  // Honey stays as a line without one, and the old customer is kept by name only.
  expect(take().sets?.pos_held_orders).toMatchObject([
    {
      items: [
        { name: "Soap", productId: 1 },
        { name: "Honey", productId: null },
      ],
      account: null,
      formerCustomer: { name: "Bilal", credit: true },
    },
  ]);
  // An unfinished count is given up with the first copy of the history, not of the shop. Its
  // reference and name are kept, so that the loss can be told.
  await mirror.copyPage("history");
  expect([database.get("pos_stock_audits"), database.get("mc_lost_counts")]).toEqual([null, '["SA-1 · July"]']);
});
