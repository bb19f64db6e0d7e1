// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from "vitest";
import { LOST_ANSWER } from "../../../shared/bridge/greeting";
import { type EventPlan, shopEvent } from "../../../shared/events/event";
import { recordExpense } from "../../../shared/events/expenses";
import type { CashEntry } from "../../../shared/records/cash";
import type { LedgerEntry } from "../../../shared/records/ledger";
import type { Supplier } from "../../../shared/records/party";
import { openRealShop } from "../testing/realShop";
import { changeStored } from "./changeStored";
import { noteHeldLists } from "./historyQueries";
import { performEvent } from "./performEvent";
import { patchItemsAsync } from "./rowPatches";
import { setItemAsync, setManyItemsAsync, sharedRows } from "./storeClient";

const tea = { date: "2025-03-10", category: "Food", description: "Tea", amount: 50, paymentMethod: "cash" };
/**
 * The id comes from the caller, so calling this twice with one id repeats the same request, as
 * somebody does who presses Save again.
 */
const record = (id: string, amount = 50) => performEvent(recordExpense, { id, entry: { ...tea, amount } });

/** The next patch is stored or not, and either way its answer never comes. */
function loseNextAnswer(isStored: boolean, readsAgain = true): void {
  // Wraps the channel of the open shop, so it has to be called after `openRealShop`. Reads that
  // come before the patch still get through, and the event can make its first plan.
  const channel = window.posData;
  const ask = channel?.requestAsync;
  if (!channel || !ask) return;
  const lost = { ok: false, error: "The shop does not answer.", code: LOST_ANSWER } as const;
  let isLost = false;
  channel.requestAsync = async (request) => {
    // With `readsAgain` false, whatever is asked after the lost patch is lost too, also the reads
    // for the second plan. Otherwise those reach the host, and just the one patch goes unanswered.
    if (isLost && !readsAgain) return lost;
    if (isLost || request.op !== "patch") return ask(request);
    isLost = true;
    // The host has finished writing before the loss is reported, so the second plan reads a
    // settled state.
    if (isStored) await ask(request);
    return lost;
  };
}

test("an event whose answer was lost has worked when it is stored, and what others wrote is seen", async () => {
  const shop = await openRealShop({ pos_expenses: [] });
  loseNextAnswer(true);
  // The patch is stored and its answer lost. `performEvent` then plans again, finds exp-1 in the
  // list and has nothing left to write, which it takes as success.
  await record("exp-1");
  expect(sharedRows("pos_expenses")).toMatchObject([{ id: "exp-1" }]);
  // A repeat of a stored expense writes nothing: the list ends with two rows, not three.
  await record("exp-1");
  await record("exp-2");
  expect(shop.value("pos_expenses")).toMatchObject([{ id: "exp-1" }, { id: "exp-2" }]);
});

test("one that was not stored has failed, and can be tried again", async () => {
  const shop = await openRealShop({ pos_expenses: [] });
  loseNextAnswer(false);
  // The second plan still wants to write exp-1, so it can't have been stored, and the first error
  // is thrown on.
  await expect(record("exp-1")).rejects.toThrow("The shop does not answer.");
  await record("exp-1");
  expect(shop.value("pos_expenses")).toHaveLength(1);
});

test("while nobody can tell, the sentence says so", async () => {
  const shop = await openRealShop({ pos_expenses: [] });
  loseNextAnswer(true, false);
  // The reads for the second plan are lost as well, so the event can be called neither saved nor
  // failed. `Unconfirmed` says that, though here the expense is in fact stored.
  await expect(record("exp-1")).rejects.toThrow("This may have been saved");
  expect(shop.value("pos_expenses")).toHaveLength(1);
});

test("a refusal is passed on as it is", async () => {
  await openRealShop({ pos_expenses: [] });
  // `shown` is the expense as the screen had it. The list is empty, so there is nothing to change.
  // Such a refusal is no lost answer, and its sentence reaches the caller without a second plan.
  const gone = performEvent(recordExpense, { id: "exp-9", entry: tea, shown: { ...tea, id: "exp-9" } });
  await expect(gone).rejects.toThrow("This expense is no longer available.");
});

const supplier = (id: number, name = ""): Supplier => ({ id, name, phone: "" });

const newSupplier = shopEvent({
  asks: (_name: string) => ({ suppliers: "pos_suppliers" }),
  plan(name, { suppliers = [] }) {
    // The id follows from the length of the list that was read. Two events that read the same
    // empty list would both take id 1, which makes this a good probe for the order of events.
    const added = supplier(suppliers.length + 1, name);
    return { changes: { pos_suppliers: { upsert: [added] } }, answer: added };
  },
});
const hire = (name: string) => performEvent(newSupplier, name);

test("events that start together read what the one before has written", async () => {
  const shop = await openRealShop();
  // All three are started before the first has stored anything; `inTurn` makes each wait for the
  // one before. The refusal in the middle must not hold up Sana, who gets id 2 because Ali is
  // already stored.
  const [first, refused, last] = await Promise.allSettled([
    hire("Ali"),
    performEvent(
      shopEvent({
        // A pair of key and id asks for a single record. The name in the refusal shows that Ali
        // was read, although he was not stored when this event was started.
        asks: (_request: null) => ({ first: ["pos_suppliers", "1"] }),
        plan(_request, { first }): EventPlan<null> {
          throw new Error(`refused for ${first?.name}`);
        },
      }),
      null,
    ),
    hire("Sana"),
  ]);
  expect(first).toMatchObject({ value: { id: 1 } });
  expect(refused).toMatchObject({ reason: { message: "refused for Ali" } });
  expect(last).toMatchObject({ value: { id: 2 } });
  expect(shop.value("pos_suppliers")).toMatchObject([{ name: "Ali" }, { name: "Sana" }]);
});

test("all of an event is stored or nothing", async () => {
  const shop = await openRealShop({ pos_business_day: "2025-03-09" });
  const event = shopEvent({
    asks: (_request: null) => ({}),
    plan: () => ({
      changes: { pos_suppliers: { upsert: [supplier(1)] } },
      sets: { pos_business_day: "2025-03-10" },
      answer: null,
    }),
  });
  // The supplier and the date go to the host in one patch. The host refuses the date, so the
  // supplier must not be stored either.
  await expect(performEvent(event, null)).rejects.toThrow("Business date can advance only with Day Close.");
  expect([shop.value("pos_suppliers"), shop.text("pos_business_day")]).toEqual([null, '"2025-03-09"']);
});

test("changes of a whole value that start together build on each other", async () => {
  const shop = await openRealShop();
  // `["Bank"]` stands in while nothing is stored. Were both changes to start from it, the later
  // write would lose the other's name; in turn, the second starts from `["Bank", "Rent"]`.
  const add = (name: string) => changeStored("pos_account_heads", ["Bank"], (heads) => [...heads, name]);
  await Promise.all([add("Rent"), add("Salary")]);
  expect(shop.value("pos_account_heads")).toEqual(["Bank", "Rent", "Salary"]);
});

test("every value is stored in the form of its key", async () => {
  const shop = await openRealShop();
  await setManyItemsAsync({
    biz_name: "Madina Store",
    pos_tax_enabled: true,
    pos_trade_discount_mode: "pkr",
    godown_settings: { enabled: true, name: "Store" },
    pos_tax_rate: undefined,
  });
  const keys = ["biz_name", "pos_tax_enabled", "pos_trade_discount_mode", "godown_settings", "pos_tax_rate"] as const;
  // The shop's name is kept as bare text, while the discount mode is JSON and has its quotes. A
  // value of `undefined` leaves nothing stored, so its text is null.
  expect(keys.map(shop.text)).toEqual(["Madina Store", "true", '"pkr"', '{"enabled":true,"name":"Store"}', null]);
});

test("a list of which the window holds 90 days is never written whole", async () => {
  // A bill of 2020 lies outside the days that the window holds. A whole list written from the
  // window would lack it, and storing that would delete it.
  const shop = await openRealShop({ pos_completed_orders: [{ id: "INV-1", time: "2020-01-01T10:00:00Z" }] });
  // @ts-expect-error: its older records would be lost
  await expect(setItemAsync("pos_completed_orders", [])).rejects.toThrow("can't be written whole");
  // @ts-expect-error: its older records would be lost
  await expect(setManyItemsAsync({ pos_stock_moves: [] })).rejects.toThrow("can't be written whole");
  // @ts-expect-error: its older records would be lost
  await expect(patchItemsAsync({}, { pos_completed_orders: [] })).rejects.toThrow("can't be written whole");
  expect(shop.database.querySales("pos_completed_orders", { ids: ["INV-1"] })).toContain("INV-1");
});

// Never run: the compiler must refuse each of these, which would store something under the wrong key.
void function refusedByTheCompiler(ledger: LedgerEntry, cash: CashEntry) {
  // @ts-expect-error: a row of an account is no entry of the cash book
  void patchItemsAsync({ pos_cash_txns: { upsert: [ledger] } });
  // @ts-expect-error: a misspelt key
  void patchItemsAsync({ pos_cash_txn: { upsert: [cash] } });
  // @ts-expect-error: a misspelt key
  void setManyItemsAsync({ pos_tax_enable: true });
  // @ts-expect-error: a text where a switch is stored
  void setItemAsync("pos_tax_enabled", "true");
  // @ts-expect-error: a misspelt key
  sharedRows("pos_return");
  const asks = (_request: null) => ({});
  // TypeScript looks for unknown keys in object literals written in place. Held in a variable,
  // beside a right key, the misspelt one gets past that check, so the types of `shopEvent` have to
  // refuse it.
  const misspelt = { pos_cash_txns: {}, pos_ledgr_txns: { upsert: [ledger] } };
  // @ts-expect-error: a misspelt key beside a right one
  shopEvent({ asks, plan: () => ({ changes: misspelt, answer: 0 }) });
  // @ts-expect-error: a row of an account is no entry of the cash book
  shopEvent({ asks, plan: () => ({ changes: { pos_cash_txns: { upsert: [ledger] } }, answer: 0 }) });
};

test("a clock that is set while the shop is open hides no sale from a day close, and counts none twice", async () => {
  const today = new Date("2026-03-10T12:00:00Z");
  const inAYear = new Date("2027-03-10T12:00:00Z");
  // Fakes `Date` alone: with the timers faked too, anything that waits for one would hang.
  vi.useFakeTimers({ now: today, toFake: ["Date"] });
  onTestFinished(() => void vi.useRealTimers());
  const sale = { id: "INV-1", time: today.toISOString(), businessDate: "2026-03-10", items: [], total: 140 };
  const count = shopEvent({
    asks: (_request: undefined) => ({ sales: { of: "pos_completed_orders", since: "2026-03-10" } }),
    // The plan has neither changes nor sets, so `performEvent` returns the count without writing.
    plan: (_request, { sales = [] }) => ({ answer: sales.length }),
  });
  // Opened today, the window holds the sale; a border of 90 days reckoned anew in 2027 would lie
  // in December 2026, and the host would be asked for the same sale again. Opened in 2027, the
  // window doesn't hold it; a border reckoned anew in 2026 would lie in December 2025, and neither
  // side would give it.
  for (const [opened, set] of [
    [today, inAYear],
    [inAYear, today],
  ] as const) {
    vi.setSystemTime(opened);
    await openRealShop({ pos_completed_orders: [sale] });
    noteHeldLists();
    expect(await performEvent(count, undefined)).toBe(1);
    vi.setSystemTime(set);
    expect(await performEvent(count, undefined)).toBe(1);
  }
});
