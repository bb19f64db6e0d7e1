// @vitest-environment jsdom
import { expect, test } from "vitest";
import type { CashEntry } from "../../../shared/records/cash";
import type { LedgerEntry } from "../../../shared/records/ledger";
import type { Supplier } from "../../../shared/records/party";
import { openRealShop } from "../testing/realShop";
import { changeStored } from "./changeStored";
import { patchItemsAsync } from "./rowPatches";
import { setItemAsync, setManyItemsAsync, sharedRows } from "./storeClient";
import { withSerializedDataWrite } from "./withSerializedDataWrite";

const supplier = (id: number, name = ""): Supplier => ({ id, name, phone: "" });

const hire = (name: string) =>
  withSerializedDataWrite({ suppliers: "pos_suppliers" }, ({ suppliers = [] }) => {
    const added = supplier(suppliers.length + 1, name);
    return { changes: { pos_suppliers: { upsert: [added] } }, added };
  });

test("events that start together read what the one before has written", async () => {
  const shop = await openRealShop();
  const [first, refused, last] = await Promise.allSettled([
    hire("Ali"),
    withSerializedDataWrite({ first: ["pos_suppliers", "1"] }, ({ first }) => {
      throw new Error(`refused for ${first?.name}`);
    }),
    hire("Sana"),
  ]);
  expect(first).toMatchObject({ value: { added: { id: 1 } } });
  expect(refused).toMatchObject({ reason: { message: "refused for Ali" } });
  expect(last).toMatchObject({ value: { added: { id: 2 } } });
  expect(shop.value("pos_suppliers")).toMatchObject([{ name: "Ali" }, { name: "Sana" }]);
});

test("an event that starts another one does not wait for it", async () => {
  await openRealShop();
  let inner: Promise<unknown> | undefined;
  await withSerializedDataWrite({}, () => {
    inner = hire("Ali");
    return { changes: { pos_suppliers: { upsert: [supplier(7)] } } };
  });
  await inner;
  expect(sharedRows("pos_suppliers").map(({ id }) => id)).toEqual([7, 2]);
  // @ts-expect-error: a plan that could wait could wait for its own end
  const waiting = withSerializedDataWrite({}, async () => ({ changes: {} }));
  await expect(waiting).rejects.toThrow("can't wait");
});

test("all of an event is stored or nothing", async () => {
  const shop = await openRealShop({ pos_business_day: "2025-03-09" });
  const event = withSerializedDataWrite({}, () => ({
    changes: { pos_suppliers: { upsert: [supplier(1)] } },
    sets: { pos_business_day: "2025-03-10" },
  }));
  await expect(event).rejects.toThrow("Business date can advance only with Day Close.");
  expect([shop.value("pos_suppliers"), shop.text("pos_business_day")]).toEqual([null, '"2025-03-09"']);
});

test("changes of a whole value that start together build on each other", async () => {
  const shop = await openRealShop();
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
  expect(keys.map(shop.text)).toEqual(["Madina Store", "true", '"pkr"', '{"enabled":true,"name":"Store"}', null]);
});

test("a list of which the window holds 90 days is never written whole", async () => {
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
  // @ts-expect-error: a misspelt key beside a right one
  void withSerializedDataWrite({}, () => ({ changes: { pos_cash_txns: {}, pos_ledgr_txns: { upsert: [ledger] } } }));
  // @ts-expect-error: a row of an account is no entry of the cash book
  void withSerializedDataWrite({}, () => ({ changes: { pos_cash_txns: { upsert: [ledger] } } }));
};
