/*
 * Checks which rights a cashier needs for what she writes through the store's and the fiscal
 * methods. Each test opens a fresh shop with openTill, which fills the database directly and then
 * signs the cashier in, so that only the later requests are judged by her role. The tests send
 * patches, read the sentence of the refusal, grant rights and send again. They also cover what
 * needs no right, such as writing back what is already stored.
 */
import { expect, test } from "vitest";
import type { RowChange, StoreAnswer } from "../../../shared/bridge/storeChannel";
import { FEATURE_DEFAULTS } from "../../../shared/people/roles";
import { asCashier, openTestShop } from "../../access/testShop";
import { sessionMethods } from "../../signIn/session";
import { fbrMethods, storeMethods } from "./storeChannel";

const DAY = "2026-03-10";
const bill = { id: "INV-1", cashier: "Bilal", items: [], total: 500, time: `${DAY}T03:00:00.000Z`, businessDate: DAY };
/**
 * Moves the business day from the 10th to the 11th, in step with the pos_business_day that the
 * first case below sends.
 */
const close = { id: "C-1", date: DAY, nextBusinessDate: "2026-03-11", closedAt: `${DAY}T03:30:00.000Z` };
const given = { id: "R-1", originalOrderId: "INV-1", type: "partial", items: [], refundTotal: 0 };

type Changes = Record<string, object[]>;

async function openTill() {
  const { context, database } = await openTestShop();
  const list = (records: object[]) => JSON.stringify(records);
  // Customer 1 owes 2,799, customer 3 owes 5 although already deleted, and the shop owes supplier
  // 7 a sum of 40. Customer 2 has no entries in the ledger and is therefore settled.
  database.setMany({
    pos_business_day: JSON.stringify(DAY),
    pos_completed_orders: list([bill]),
    pos_customers: list([
      { id: 1, name: "Bilal" },
      { id: 2, name: "Sana" },
      { id: 3, name: "Omar", deletedAt: DAY },
    ]),
    pos_suppliers: list([{ id: 7, name: "Engro" }]),
    pos_ledger_txns: list([
      { id: "L-1", party: "customer", partyId: "1", type: "sale", debit: 2_799, credit: 0 },
      { id: "L-2", party: "supplier", partyId: "7", type: "purchase", debit: 0, credit: 40 },
      { id: "L-3", party: "customer", partyId: "3", type: "sale", debit: 5, credit: 0 },
    ]),
  });
  await sessionMethods.login(context, asCashier);
  // The cast takes the answer as given at once. Were it a promise, error would be undefined and ok
  // could not match.
  const ask = (request: object) => storeMethods.request(context, request as never) as StoreAnswer & { error?: string };
  const patch = (changes: Changes, sets: Record<string, unknown> = {}, removed: Record<string, string[]> = {}) => {
    const rows = Object.entries(changes).map(([key, records]): [string, RowChange] => [
      key,
      { upsert: records.map((record) => JSON.stringify(record)) },
    ]);
    const gone = Object.entries(removed).map(([key, remove]): [string, RowChange] => [key, { remove }]);
    const texts = Object.entries(sets).map(([key, value]) => [key, JSON.stringify(value)]);
    // The removals come last, so for a key that is in both changes and removed only the removal is
    // sent.
    return ask({ op: "patch", changes: Object.fromEntries([...rows, ...gone]), sets: Object.fromEntries(texts) });
  };
  /** Her role has these rights beside those of every cashier. */
  const grant = (pages: string[], pos: string[] = []) => {
    // Turns ["Day Close"] into {"Day Close":true}. Both lists are replaced on each call, so
    // grant([]) takes back what an earlier call gave.
    const granted = (names: string[]) => JSON.stringify(Object.fromEntries(names.map((name) => [name, true])));
    database.setMany({ pos_cashier_sidebar: granted(pages), pos_cashier_perms: granted(pos) });
  };
  return { context, database, ask, patch, grant };
}

// Each row holds its name, the changed records, the values set whole, the pages and lastly the
// rights at the till that the write takes.
test.each<[string, Changes, Record<string, unknown>, string[], string[]]>([
  ["a close", {}, { pos_day_closes: [close], pos_business_day: "2026-03-11" }, ["Day Close"], []],
  ["the opening cash", {}, { pos_day_openings: { [DAY]: "500" } }, ["Day Close"], []],
  [
    "a sale of some other day",
    { pos_completed_orders: [{ ...bill, id: "INV-0", businessDate: undefined, date: "2026-03-01" }] },
    {},
    ["Data Import"],
    [],
  ],
  ["a return", { pos_returns: [given] }, {}, [], ["canProcessReturn"]],
  [
    "a return without a bill",
    { pos_returns: [{ ...given, originalOrderId: "", noReceipt: true }] },
    {},
    [],
    ["canProcessReturn", "canReturnWithoutReceipt"],
  ],
  [
    "a return of a bill that there isn't",
    { pos_returns: [{ ...given, originalOrderId: "INV-9" }] },
    {},
    [],
    ["canProcessReturn", "canReturnWithoutReceipt"],
  ],
  [
    "a cancelled bill",
    { pos_returns: [{ ...given, type: "full", businessDate: DAY, orderCancellation: true }] },
    {},
    [],
    ["canProcessReturn", "canCancelOrders"],
  ],
  [
    "a bill that nobody has paid",
    {
      pos_returns: [{ ...given, type: "full", businessDate: DAY, uncollectedCancellation: true, cashCorrection: 500 }],
    },
    {},
    [],
    ["canProcessReturn", "canCancelOrders"],
  ],
])("%s is written by who has the rights for it", async (_what, changes, sets, pages, rights) => {
  const { patch, grant, database } = await openTill();
  database.set("pos_completed_orders", JSON.stringify([{ ...bill, status: "completed" }]));
  const before = database.entries();
  expect(patch(changes, sets).error).toMatch(/^Your role/);
  // Leaves out one right at a time while the others are held, which proves that each is needed by
  // itself. For a cancelled bill the first round grants canCancelOrders alone, the second
  // canProcessReturn alone. Rows without such rights skip the loop.
  for (const withheld of rights) {
    grant(
      pages,
      rights.filter((right) => right !== withheld),
    );
    expect(patch(changes, sets).error, withheld).toContain("Your role lacks the right");
  }
  database.setMany({ pos_cashier_sidebar: "{}", pos_cashier_perms: "{}" });
  // Laying the earlier entries over the present ones changes nothing only if each still has its
  // old value, so no refused patch has left a trace. Keys added since then, such as those that
  // grant writes, do not disturb the comparison.
  expect({ ...database.entries(), ...before }).toEqual(database.entries());
  grant(pages, rights);
  expect(patch(changes, sets)).toMatchObject({ ok: true });
  // What stands there already takes no right.
  grant([]);
  expect(patch(changes, sets)).toMatchObject({ ok: true });
});

test("a bill is edited, and FBR set up, by who has the rights for it", async () => {
  const { context, patch, grant, database } = await openTill();
  const edited = { pos_completed_orders: [{ ...bill, billEdits: [{ id: "edit-01" }] }] };
  expect(patch(edited).error).toContain('Your role lacks the right "Process Return"');
  grant([], ["canProcessReturn"]);
  // The right alone is not enough: the feature switch for editing orders can still refuse her.
  database.set("pos_cashier_features", JSON.stringify({ ...FEATURE_DEFAULTS, "Orders:edit": false }));
  expect(patch(edited).error).toContain("Your role cannot edit on Orders.");
  database.remove("pos_cashier_features");
  // The guard of the store takes over from here.
  expect(patch(edited).error).not.toContain("Your role");
  // An edit that adds nothing to the customer's account and sells nothing at wholesale rates
  // passes the rights check with both of these switched off.
  database.set(
    "pos_cashier_perms",
    JSON.stringify({ canProcessReturn: true, canCreditSale: false, canWholesale: false }),
  );
  expect(patch(edited).error).not.toContain("Your role");
  // Now the edit puts 610 more on the account, and that takes the right to sell on credit.
  const grown = { pos_completed_orders: [{ ...bill, billEdits: [{ id: "edit-01", accountDelta: 610 }] }] };
  expect(patch(grown).error).toContain('Your role lacks the right "Sell on credit"');

  // To a dealer.
  const urea = (quantity: number, cartId = "1") => ({ cartId, productId: 1, quantity, wholesale: true });
  const seed = { cartId: "2", productId: 2, quantity: 1 };
  database.set("pos_completed_orders", JSON.stringify([{ ...bill, items: [urea(5), seed] }]));
  // Gives false only when the patch is refused for some other reason. An accepted patch has no
  // error and would give undefined, which the comparison with false would not let pass.
  const needs = (...items: object[]) => {
    const { error } = patch({ pos_completed_orders: [{ ...bill, items, billEdits: [{ id: "edit-01" }] }] });
    return error?.includes('"Use wholesale rates"');
  };
  // Against the stored 5 of urea at wholesale and 1 of seed at retail, a sixth urea is more at
  // wholesale rates, and so is the seed once it is marked wholesale.
  expect([needs(urea(6)), needs(urea(5), { ...seed, wholesale: true })]).toEqual([true, true]);
  // Fewer wholesale units and more retail seed take no right. Nor does splitting the 5 into lines
  // of 2 and 3, since the sum for the product stays the same.
  expect([needs(urea(4), { ...seed, quantity: 2 }), needs(urea(2), urea(3, "split"))]).toEqual([false, false]);

  const save = () => fbrMethods.request(context, { op: "save", settings: { enabled: false } } as never);
  expect(save()).toMatchObject({ ok: false, error: expect.stringContaining("Settings: FBR") });
  grant(["Settings: FBR"]);
  expect(save()).toMatchObject({ ok: true });
});

test("whoever owes the shop, or is owed by it, is deleted by the administrator alone", async () => {
  const { ask, patch, database } = await openTill();
  const deletedAt = `${DAY}T04:00:00.000Z`;
  // All of these requests run while the list is being built, before the first expect. Marking a
  // customer as deleted, removing the row and overwriting the whole list are each tried, so that
  // no road leads around the debt.
  const refusals: [StoreAnswer & { error?: string }, string][] = [
    [
      patch({ pos_customers: [{ id: 1, name: "Bilal", deletedAt }] }),
      "Bilal still owes the shop Rs. 2,799. Only the administrator can delete this customer.",
    ],
    [patch({}, {}, { pos_customers: ["1"] }), "Bilal still owes the shop Rs. 2,799."],
    [patch({}, {}, { pos_customers: ["3"] }), "Omar still owes the shop Rs. 5."],
    [
      patch({ pos_suppliers: [{ id: 7, name: "Engro", deletedAt }] }),
      "The shop still owes Engro Rs. 40. Only the administrator can delete this supplier.",
    ],
    [ask({ op: "set", key: "pos_customers", value: "[]" }), "Data Import"],
    [ask({ op: "setMany", entries: { pos_suppliers: "[]" } }), "Data Import"],
    [ask({ op: "remove", key: "pos_customers" }), "Data Import"],
    [patch({}, { pos_customers: [] }), "Data Import"],
  ];
  for (const [{ error }, sentence] of refusals) expect(error).toContain(sentence);
  // Sending back exactly the stored text is no change, so it passes where the empty list was
  // refused.
  const same = { op: "set", key: "pos_customers", value: database.get("pos_customers") };
  expect(ask(same)).toMatchObject({ ok: true });
  // Who is settled, and the codes that the program gives in her name, also to those who are deleted.
  const coded = [{ id: 3, name: "Omar", deletedAt: DAY, customerCode: "C003" }];
  expect(patch({ pos_customers: [{ id: 2, name: "Sana", deletedAt }, ...coded] })).toMatchObject({ ok: true });
  // Customers 2 and 3 carry the mark. Customer 1, whose deletion was refused, must still be
  // without it.
  expect(database.rows("pos_customers", [1, 2, 3]).filter((customer) => customer.deletedAt)).toHaveLength(2);
});
