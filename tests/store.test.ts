/*
 * Tests the shop's store through the requests that the screens send to it from inside the page.
 * One test walks through the kinds of request and their answers, one through refusals, one through
 * what each role may see and change, and one through a host that is killed while it writes.
 * Requests go in as a list and are answered in that order, so later checks rest on what earlier
 * requests stored. Where nothing may change, the tests compare the state before with the state
 * after.
 */
import type { Page } from "playwright-core";
import { describe, expect, test } from "vitest";
import type { RowChange, StoreAnswer, StoreRequest } from "../shared/bridge/storeChannel";
import { PASSWORD } from "./helper/accounts";
import { startHost, temporaryFolder } from "./helper/host";
import { openBrowserContext, openShop } from "./helper/shop";

/**
 * Nine in the morning in UTC, so the date is 2025-06-01 in both zones and matches the business day
 * in the entries.
 */
const NOW = "2025-06-01T14:00:00+05:00";

/** Asks the store as the screens do, one request after the other. */
const ask = (page: Page, ...requests: StoreRequest[]): Promise<StoreAnswer[]> =>
  page.evaluate((list) => list.map((request) => window.posData?.request(request) as StoreAnswer), requests);

/**
 * Each record becomes a JSON text of its own, because a row change carries texts and not objects.
 */
const rows = (...records: object[]): RowChange => ({ upsert: records.map((record) => JSON.stringify(record)) });
const sale = (id: string, day: string) => ({ id, time: `${day}T09:00:00.000Z`, businessDate: day, total: 12.5 });

/**
 * S1 and M1 are from 2024, long before the business day. This is what later separates a plain get,
 * which leaves them out, from the queries that find them. The business day is itself JSON text,
 * hence the inner quotes.
 */
const entries = {
  pos_business_day: '"2025-06-01"',
  pos_completed_orders: [{ ...sale("S1", "2024-01-05"), customerId: 7 }],
  pos_stock_moves: [{ id: "M1", type: "sale", qty: 1, productId: 5, date: "2024-01-05" }],
  pos_variants: [{ id: 5, productId: 5, sku: "A-1", barcode: "111", price: 10 }],
  pos_products: [{ id: 5, name: "Rice" }],
  pos_day_closes: [{ id: "C1", date: "2025-05-31" }],
};

// The tests run side by side, so each opens a shop or folder of its own.
describe.concurrent("the store", () => {
  test("answers every request of the screens", async () => {
    const { page } = await openShop({ as: "admin", now: NOW, entries });
    const key = "pos_completed_orders";
    // Throws on a refusal, so a request that should have worked fails the test with the store's
    // own message. Keys that hold JSON go through read, which parses the value as well.
    const value = async (request: StoreRequest) => {
      const [answer] = await ask(page, request);
      if (!answer?.ok) throw new Error(answer?.error);
      return answer.value;
    };
    const read = async (request: StoreRequest) => JSON.parse(String(await value(request)));

    expect(await value({ op: "get", key: "pos_never" })).toBeNull();
    // The price goes in as the text "12.50" and comes back as the number 12.5.
    expect(await value({ op: "set", key: "pos_note", value: '{ "price": "12.50" }' })).toBeUndefined();
    expect(await read({ op: "get", key: "pos_note" })).toEqual({ price: 12.5 });
    expect(await value({ op: "keys" })).toEqual(expect.arrayContaining(["pos_note", key]));
    expect(await value({ op: "keys" })).not.toContain("pos_never");

    // Sales that are sent whole come to those that are stored, also to those that the screens don't hold.
    const sales = JSON.stringify([sale("S3", "2025-06-01"), sale("S2", "2025-06-01")]);
    // The list lacks S1, which must survive all the same. The note is plain text and not JSON, and
    // is accepted too.
    expect(await value({ op: "setMany", entries: { [key]: sales, pos_note: "hello" } })).toBeUndefined();
    expect(await read({ op: "get", key })).toMatchObject([{ id: "S3" }, { id: "S2" }]);
    expect(await read({ op: "salesQuery", key, idsOnly: true })).toEqual(["S3", "S2", "S1"]);
    expect(await read({ op: "salesQuery", key, ids: ["S1"] })).toMatchObject([{ id: "S1", total: 12.5 }]);
    // All three sales count, but only S1 names a customer, so customer 7 has 12.5 and nobody else
    // appears.
    expect(await value({ op: "salesStats", key })).toEqual({ count: 3, byCustomer: { 7: 12.5 } });
    expect(await read({ op: "get", key: "pos_stock_moves" })).toEqual([]);
    expect(await read({ op: "movesQuery", key: "pos_stock_moves", productIds: [5] })).toMatchObject([{ id: "M1" }]);

    // The answer gives the ids as text in the order sent, names both rows as new, and returns them
    // as they were stored: the amount "7" has become the number 7.
    const changes = { pos_expenses: { ...rows({ id: 2, amount: 5 }, { id: 1, amount: "7" }), front: true } };
    expect(await value({ op: "patch", changes, sets: { pos_note: "patched" } })).toEqual({
      pos_expenses: { ids: ["2", "1"], inserted: ["2", "1"], rows: ['{"id":2,"amount":5}', '{"id":1,"amount":7}'] },
    });

    // A full preload names the lazy keys without their contents. The activity log is therefore
    // missing from the entries, and a get has to fetch it.
    const preload = (await value({ op: "preload", stage: "full" })) as { entries: object; lazy: string[] };
    expect(preload.lazy).toEqual(expect.arrayContaining(["pos_activity_log", "pos_salary_records"]));
    expect(preload.entries).toMatchObject({ pos_note: "patched", pos_products: '[{"id":5,"name":"Rice"}]' });
    expect(preload.entries).not.toHaveProperty("pos_activity_log");
    expect(await read({ op: "get", key: "pos_activity_log" })).not.toEqual([]);

    const backup = (await value({ op: "export" })) as Record<string, string>;
    // The export holds all three sales, also S1, which a plain get leaves out.
    expect(JSON.parse(backup[key] ?? "")).toHaveLength(3);
    // A key that the store doesn't know is left out and reported by name, while the rest is
    // restored.
    const restored = { ...backup, pos_note: "restored", someone_elses: "1" };
    expect(await value({ op: "restore", entries: restored })).toEqual({ skipped: ["someone_elses"] });
    expect(await value({ op: "get", key: "pos_note" })).toBe("restored");

    // The screens have handed over the browser's old store as they started.
    expect(await value({ op: "migrate", entries: { pos_older: "1" } })).toBe(false);
    const picture = await value({ op: "saveImage", dataUrl: "data:image/png;base64,iVBORw0KGgo=" });
    expect(picture).toMatch(/^pos-media:\/\/image\/[0-9a-f]{64}\.png$/);

    // After the removal the key answers null, just as one that was never set.
    expect(await value({ op: "remove", key: "pos_note" })).toBeUndefined();
    expect(await value({ op: "get", key: "pos_note" })).toBeNull();
  });

  const set = (key: string, value: unknown): StoreRequest => ({ op: "set", key, value: JSON.stringify(value) });
  const patch = (changes: Record<string, RowChange>, sets = {}): StoreRequest => ({ op: "patch", changes, sets });
  // Pairs of a request and the exact words of its refusal. They run in a row against the same
  // entries, and several depend on those: an empty list of day closes would drop C1, barcode 111
  // belongs to Rice, and the open business day is 2025-06-01. An amount of 1e15 rupees would be
  // 1e17 paisa, beyond the largest safe integer of about 9e15. The ids 1 and "1" count as one row.
  // Where a patch also holds a valid expense, that must not be stored either.
  const refusals: [StoreRequest, string][] = [
    [set("pos_expenses", { id: 1 }), "pos_expenses must contain an array"],
    [set("pos_expenses", [5]), "Invalid row in pos_expenses"],
    [set("pos_expenses", [{ id: 1, amount: "12rs" }]), "Money must be decimal text"],
    [set("pos_expenses", [{ id: 1, amount: 1e15 }]), "Money exceeds safe paisa range"],
    [set("pos_logo", "blob:1"), "Temporary image URL cannot be saved. Select the image again."],
    [set("pos_day_closes", {}), "Each day close must be saved once, with its own id."],
    [set("pos_day_closes", []), "Closed days cannot be edited or deleted."],
    [set("pos_fbr_queue", []), "FBR evidence is managed by the native fiscal service."],
    [{ op: "remove", key: "pos_fbr_settings" }, "Disable FBR in Settings; fiscal evidence cannot be removed."],
    [{ op: "remove", key: "pos_activity_log" }, "Activity history cannot be deleted."],
    [{ op: "setMany", entries: { pos_stock_moves: "{}" } }, "pos_stock_moves must contain an array"],
    [patch({ pos_activity_log: rows({ id: 1 }) }), "pos_activity_log cannot be changed row by row"],
    [patch({ pos_expenses: rows({ amount: 1 }) }), "Rows of pos_expenses need an id"],
    [patch({ pos_expenses: rows({ id: 1 }, { id: "1" }) }), "pos_expenses: the same row was sent twice"],
    [
      patch({ pos_expenses: rows({ id: 1 }), pos_completed_orders: rows(sale("S2", "2025-05-30")) }),
      "The counter business date changed. Review the bill and retry.",
    ],
    [patch({}, { pos_business_day: '"2025-06-02"' }), "Business date can advance only with Day Close."],
    [
      patch({ pos_variants: rows({ id: 6, productId: 6, sku: "B", barcode: "111" }) }),
      'Barcode "111" already belongs to "Rice". Use a different barcode.',
    ],
    [
      // The last rule that looks at a patch, after which all five would be written.
      patch({
        pos_stock_moves: rows({ id: "M2", type: "sale" }),
        pos_ledger_txns: rows({ id: "L2", type: "sale" }),
        pos_cash_txns: rows({ id: "T2", direction: "in" }),
        pos_expenses: rows({ id: 1 }),
        pos_completed_orders: rows({ ...sale("S1", "2024-01-05"), billEdits: [{ id: 1 }, { id: 2 }] }),
      }),
      "Bill edit history cannot be removed or replaced.",
    ],
    [
      { op: "restore", entries: { biz_type: "pharmacy", pos_expenses: "[]" } },
      "The backup business type must match this shop. Business type is locked after setup.",
    ],
    [{ op: "drop" } as unknown as StoreRequest, "The shop's store does not know this request."],
  ];

  test("refuses in the shop's own words, and then nothing of the request is stored", async () => {
    // The screens store their looks as they open.
    const looks = { pos_dark: "false", pos_theme: "blue", pos_textsize: "default" };
    const { page } = await openShop({ as: "admin", now: NOW, entries: { ...entries, ...looks } });
    // The export comes first in the same list and gives the state to compare with. All the
    // refusals follow it.
    const [before, ...answers] = await ask(page, { op: "export" }, ...refusals.map(([request]) => request));
    expect(answers).toEqual(refusals.map(([, error]) => ({ ok: false, error })));
    // A second export equal to the first shows that no request left a part of itself behind, even
    // one whose other rows were valid.
    expect(await ask(page, { op: "export" })).toEqual([before]);
  });

  test("shows passwords to the administrator alone, who alone changes accounts and roles", async () => {
    const { page } = await openShop({ as: "admin", entries });
    // The role serves as the username too, and the accounts share one password.
    const signIn = (role: string) =>
      page.evaluate((typed) => window.posDesktop?.login?.(typed), { username: role, password: PASSWORD, role });
    // Gathers the accounts, the setup administrator and the cashier's rights into one text, so
    // that a change to any of them shows in a single comparison.
    const accounts = async () => {
      const stored = await ask(page, { op: "get", key: "users_list" }, { op: "get", key: "pos_setup_admin" });
      return JSON.stringify([stored, await ask(page, { op: "get", key: "pos_cashier_sidebar" })]);
    };
    const before = await accounts();
    // Shows that the administrator does see password hashes, four in all. Without this, the search
    // for "pbkdf2" in the other roles' answers could pass for want of any hash to find.
    expect(before.match(/pbkdf2/g)).toHaveLength(4);

    // With this list the cashier would make himself a Manager.
    const own = JSON.stringify([{ id: "staff-cashier", name: "Sana", username: "cashier", role: "Manager" }]);
    const rights = JSON.stringify({ "User Management": true });
    // A list that holds one key finds the key's row too.
    const listed = (key: string) => [key] as unknown as string;
    // The ways by which a hash could come out: each account key by itself and inside a list, the
    // preload, the export and the activity log.
    const reads: StoreRequest[] = [
      ...["users_list", "pos_setup_admin"].flatMap((key): StoreRequest[] => [
        { op: "get", key },
        { op: "get", key: listed(key) },
      ]),
      { op: "preload", stage: "full" },
      { op: "export" },
      { op: "get", key: "pos_activity_log" },
    ];
    // Each kind of write is tried on an account key or on the cashier's rights, since a rule that
    // covered only set would leave the others open.
    const writes: StoreRequest[] = [
      { op: "set", key: "users_list", value: own },
      { op: "set", key: listed("pos_cashier_sidebar"), value: rights },
      { op: "setMany", entries: { users_list: own } },
      { op: "patch", changes: { users_list: { remove: ["staff-manager"] } }, sets: {} },
      { op: "patch", changes: {}, sets: { pos_cashier_sidebar: rights } },
      { op: "restore", entries: { users_list: own } },
      { op: "remove", key: "pos_setup_admin" },
    ];
    for (const role of ["cashier", "custom", "manager"]) {
      await signIn(role);
      // A read may be refused or answered without the hashes. Either will do, as long as no hash
      // is in the answer.
      expect(JSON.stringify(await ask(page, ...reads))).not.toContain("pbkdf2");
      expect((await ask(page, ...writes)).filter(({ ok }) => ok)).toEqual([]);
      // The answer isn't looked at here. Had the rights been taken over, the comparison at the end
      // would fail.
      await ask(page, { op: "migrate", entries: { pos_cashier_sidebar: rights } });
    }
    // Only the administrator sees the accounts in full, so the comparison needs his session again.
    await signIn("admin");
    expect(await accounts()).toBe(before);
  });

  test("has every sale whole after the host was killed in the middle of its work", async () => {
    // Both hosts work on this folder, so the second finds what the first had written when it was
    // killed.
    const folder = await temporaryFolder();
    const host = startHost(folder);
    const open = async (address: string) => {
      const page = await (await openBrowserContext()).newPage();
      await page.goto(address);
      return page;
    };
    const saving = await open(await host.ready);
    // More than the host can do before it is killed, so that it always has a sale in hand.
    const answered = saving.evaluate(async () => {
      // Defined again in here because the function runs in the browser, where the helpers of this
      // module can't be reached.
      const upsert = (record: object) => ({ upsert: [JSON.stringify(record)] });
      const items = Array.from({ length: 1000 }, (_, index) => ({ productId: index, quantity: 1, price: 10 }));
      // The requests all go out without waiting for one another, so many are still open when the
      // first answer arrives.
      const answers = Array.from({ length: 100 }, (_, index) => {
        const id = index + 1;
        // One sale touches five keys in a single patch. The stock is set to minus the id, so after
        // sale 37 it must read -37.
        const changes = {
          pos_completed_orders: upsert({ id, items }),
          pos_variants: upsert({ id: 1, productId: 1, sku: "A", stock: -id }),
          pos_stock_moves: upsert({ id, type: "sale" }),
          pos_ledger_txns: upsert({ id, type: "sale" }),
          pos_cash_txns: upsert({ id, direction: "in" }),
        };
        return window.posData?.requestAsync({ op: "patch", changes, sets: { pos_note: String(id) } });
      });
      // Counts the sales that the host confirmed. A request cut off by the kill must come back as
      // not ok, since a rejected one would fail the whole list.
      return (await Promise.all(answers)).filter((answer) => answer?.ok).length;
    });
    // The kill waits for the answer to a first patch. The evaluation above isn't awaited, as that
    // would let all hundred finish.
    await saving.waitForResponse((response) => !!response.request().postData()?.includes('"op":"patch"'));
    host.process.kill("SIGKILL");

    const page = await open(await startHost(folder).ready);
    const keys = ["pos_completed_orders", "pos_stock_moves", "pos_ledger_txns", "pos_cash_txns", "pos_variants"];
    const answers = await ask(page, ...keys.map((key): StoreRequest => ({ op: "get", key })));
    const [sales, moves, ledger, cash, [variant]] = answers.map((answer) =>
      JSON.parse(String(answer.ok && answer.value)),
    );
    // Fewer than 100 proves that the kill came in the middle of the work. Otherwise the test would
    // show nothing.
    expect(sales.length).toBeLessThan(100);
    // A confirmed sale may not be lost. There can be more stored than confirmed, when the kill
    // falls between the writing and the answer.
    expect(sales.length).toBeGreaterThanOrEqual(await answered);
    // With 37 sales there must be 37 moves, 37 ledger rows, 37 cash rows and a stock of -37. Any
    // difference means that a patch was stored in part.
    expect([moves.length, ledger.length, cash.length, -variant.stock]).toEqual(Array(4).fill(sales.length));
    expect(sales.every(({ items }: { items: unknown[] }) => items.length === 1000)).toBe(true);
  });
});
