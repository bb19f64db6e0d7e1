/*
 * Joins PCs that already hold records to one test shop server, and checks what stays behind and
 * what is handed over. The server is opened once and keeps what the tests put into it, so their
 * bill numbers must not clash. Each test opens a PC of its own, has pairPc refused with a question
 * or an error, and where it goes on, repeats the check with confirmed. Records then travel after
 * the answer, which is why many results are polled.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from "vitest";
import { BRINGS_RECORDS, LEAVES_RECORDS } from "../../shared/bridge/pairingOperations";
import { calendarBusinessDay } from "../../shared/day/businessDay";
import { Refusal } from "../../shared/refusal";
import { temporaryFolder } from "../database/testShop";
import { keepPcRole, pcRole } from "../desktop/pcRole";
import { openTestServer, type TestServer } from "../shopServer/testServer";
import { openTestPc, pairPc, type TestPc } from "./testCounter";

// Vitest lifts this call above the imports, so whatever loads runTask here gets the tasks of
// testTasks.
vi.mock("../backup/runTask", () => import("../backup/testTasks"));

const TODAY = calendarBusinessDay(Date.now());
/**
 * The server and the PCs that share its shop both start from these records. A PC of another shop
 * differs by name under the same id, or by one product more.
 */
const GOODS = {
  pos_products: [{ id: 1, name: "Urea", status: "Active" }],
  pos_variants: [{ id: 1, productId: 1, sku: "U", barcode: "U", price: 12, cost: 9, stock: 100 }],
  pos_customers: [{ id: 5, name: "Aslam", phone: "" }],
};

let server: TestServer;
beforeAll(async () => {
  server = await openTestServer();
  await server.fill(GOODS);
  await server.pair("Main PC");
});
// The server is still undefined if opening it failed.
afterAll(() => server?.close());

function openPc(records: Record<string, unknown>): TestPc & { backups: string } {
  const pc = openTestPc();
  // Runs after a failed test too, and stops the PC before its files are removed.
  onTestFinished(() => pc.stop().then(() => pc.remove()));
  const backups = temporaryFolder();
  // Values are stored as JSON text, but the backup path as it is.
  const texts = Object.entries(records).map(([key, value]) => [key, JSON.stringify(value)]);
  pc.database.setMany({ ...Object.fromEntries(texts), backup_path: backups });
  return Object.assign(pc, { backups });
}

/**
 * Two pieces at 12 make the 24. What is given in more comes last and so replaces the defaults,
 * such as the fingerprint that tells apart two bills of one number.
 */
const sale = (id: string, more: object = {}) => ({
  ...{ id, cashier: "Bilal", subtotal: 24, discount: 0, tax: 0, total: 24, paymentMethod: "Cash", status: "completed" },
  items: [{ cartId: "1-", productId: 1, name: "Urea", sku: "U", barcode: "U", quantity: 2, price: 12 }],
  ...{ time: new Date().toISOString(), businessDate: TODAY, checkoutFingerprint: `of ${id}`, ...more },
});

const read = ({ database }: TestPc, key: string) => JSON.parse(database.get(key) ?? "[]") as Record<string, unknown>[];
/**
 * The folder was made new by openPc, so the first JSON file found in it is a backup of this PC.
 */
const saved = ({ backups }: { backups: string }) => {
  const [folder = ""] = readdirSync(backups);
  const [file = ""] = readdirSync(join(backups, folder)).filter((name) => name.endsWith(".json"));
  return readFileSync(join(backups, folder, file), "utf8");
};
/**
 * A row without data counts as absent, just like no row.
 */
const there = async (id: string) =>
  (await server.store.query("SELECT counter FROM records WHERE id = $1 AND data IS NOT NULL", [id]))[0];

test("what was tried out on a PC stays behind once somebody has said so, and the shop gets nothing of it", async () => {
  const pc = openPc({
    ...{ pos_customers: [{ id: 5, name: "Trial" }], pos_completed_orders: [sale("INV-1")] },
    pos_cash_txns: [{ id: "RCV-1", documentId: "RCV-1", date: TODAY, amount: 50, direction: "in", method: "cash" }],
    godown_settings: { enabled: true, name: "Godown" },
  });
  // Customer 5 exists on both sides, as Trial here and Aslam in the shop: the id alone doesn't
  // make them the same person.
  await expect(pairPc(pc, server, "Counter 1")).rejects.toMatchObject({
    code: LEAVES_RECORDS,
    message: expect.stringMatching(/^“Trial” of this PC is not in the shop database\..* with 1 bill for Rs\. 24:/),
  });
  expect(pc.counter.isPaired).toBe(false);
  expect(read(pc, "pos_customers")).toMatchObject([{ name: "Trial" }]);

  // The refused pairing is still there, so the confirmed check completes it without pairing again.
  expect(await pc.pairing("check", { confirmed: true })).toEqual({ phase: "complete" });
  await expect.poll(() => read(pc, "pos_completed_orders")).toEqual([]);
  expect(read(pc, "pos_customers")).toMatchObject([{ name: "Aslam" }]);
  expect(read(pc, "pos_cash_txns")).toEqual([]);
  // The shop has no godown, whatever this PC once had.
  expect(pc.database.get<string>("godown_settings")).toBeNull();
  for (const text of ["Trial", "INV-1"]) expect(saved(pc)).toContain(text);
  expect(await there("INV-1")).toBeUndefined();
});

test("what a PC has brought into a shop server of its own isn't another shop's", async () => {
  const pc = openPc({ pos_customers: [{ id: 5, name: "Trial" }], pos_completed_orders: [sale("INV-1")] });
  // This note must not let the PC past the question. Nothing is confirmed, so its bill stays.
  pc.database.queries.counterWork.keepNote("mirrored", {});
  await expect(pairPc(pc, server, "Counter 3")).rejects.toMatchObject({ code: LEAVES_RECORDS });
  expect(read(pc, "pos_completed_orders")).toHaveLength(1);
});

test("what a PC with the records of this shop has sold alone is handed over, also a bill whose number is taken", async () => {
  // INV-7 is the same bill on both sides. INV-8 is another bill on the PC, by its fingerprint, and
  // INV-9 is known only there.
  await server.fill({ pos_completed_orders: [sale("INV-7"), sale("INV-8")] });
  const payment = {
    id: "RCV-1",
    documentId: "RCV-1",
    date: TODAY,
    amount: 50,
    direction: "in",
    head: "Customer Payment",
    method: "cash",
  };
  const receipt = { id: "RCV-1", party: "customer", partyId: 5, type: "receipt", date: TODAY, debit: 0, credit: 50 };
  const pc = openPc({
    ...GOODS,
    pos_completed_orders: [sale("INV-9"), sale("INV-8", { checkoutFingerprint: "another" }), sale("INV-7")],
    pos_ledger_txns: [receipt],
    pos_cash_txns: [payment],
  });
  keepPcRole(pc.context, "single");
  const { link } = pc.counter;
  // Bound before the spy takes its place; otherwise the mock would call itself without end.
  const ask = link.ask.bind(link);
  // A server that can't be asked what it lacks gets no counter with records of its own.
  const old = vi.spyOn(link, "ask").mockImplementation(async (name, body) => {
    if (name === "lacking") throw new Refusal("The shop server is of another version. Update both PCs.");
    return ask(name, body as never) as never;
  });
  await expect(pairPc(pc, server, "Counter 2")).rejects.toThrow("Update both PCs");
  expect(pc.counter.isPaired).toBe(false);
  old.mockRestore();

  // INV-9 and the PC's own INV-8 at 24 each make 48; the shop already has INV-7.
  await expect(pc.pairing("check", {})).rejects.toMatchObject({
    code: BRINGS_RECORDS,
    message: expect.stringContaining("2 cash bills of this PC for Rs. 48 "),
  });
  expect(await pc.pairing("check", { confirmed: true })).toEqual({ phase: "complete" });
  expect(pcRole(pc.context)).toBe("counter");
  await expect.poll(() => there("INV-9")).toEqual({ counter: "Counter 2" });
  // Nothing is refused either: the taken number was changed, not turned down.
  await expect.poll(pc.database.queries.counterWork.counts).toEqual({ waiting: 0, refused: 0 });
  // INV-7 and INV-8 of the shop, with INV-9 and INV-8B from this PC. The count holds because the
  // tests before this one leave no bill in the shop.
  await expect.poll(() => read(pc, "pos_completed_orders").length).toBe(4);
  expect(pc.database.rows("pos_completed_orders", ["INV-8B"])).toMatchObject([{ checkoutFingerprint: "another" }]);
  // Entered again, as the review asks, the payment lies in the drawer once.
  expect(read(pc, "pos_cash_txns")).toEqual([]);
  const [kept] = pc.database.queries.counterWork.note("keptApart") ?? [];
  // The payment of 50 rupees is kept as 5,000 paisa.
  expect(kept?.records).toMatchObject([{ id: "INV-8B" }, { id: "INV-9" }, { id: "RCV-1", drawer: { paisa: 5_000 } }]);
});

// Both numbers are days before today: a business day open for 90 days moves up to 9 days ago,
// while one open for 13 stays where it was.
test.each([
  { closed: "three months", open: 90, goesOn: 9 },
  { closed: "two weeks", open: 13, goesOn: 13 },
])(
  "what a shop's old PC has sold since its close $closed ago is counted in its first one as a counter",
  async (each) => {
    const daysAgo = (days: number) => calendarBusinessDay(Date.now() - days * 24 * 3_600_000);
    // Many a shop closes no day for months.
    const dates = [daysAgo(60), daysAgo(9), daysAgo(3), TODAY];
    // The numbers begin with the days open, INV-900 to INV-903 and INV-130 to INV-133, so the two
    // runs don't meet on the shared server, and sorting by id gives the order of dates.
    const ids = dates.map((_, index) => `INV-${each.open}${index}`);
    const bills = dates.map((businessDate, index) => {
      // Noon keeps the time within its own day. Today's bill keeps the present time, as noon may
      // still lie ahead.
      const time = new Date(Date.parse(`${businessDate}T12:00:00`)).toISOString();
      return sale(`INV-${each.open}${index}`, { businessDate, ...(businessDate !== TODAY && { time }) });
    });
    const pc = openPc({ ...GOODS, pos_business_day: daysAgo(each.open), pos_completed_orders: bills.reverse() });
    await expect(pairPc(pc, server, `Old PC ${each.open}`)).rejects.toMatchObject({ code: BRINGS_RECORDS });
    await pc.pairing("check", { confirmed: true });
    const days = async () => {
      const rows = await server.store.query("SELECT data FROM records WHERE id = ANY($1) ORDER BY id", [ids]);
      return rows.map(({ data }) => JSON.parse(String(data)).businessDate);
    };
    await expect.poll(days).toEqual(dates);
    // The day is stored as JSON text, so it is compared with its quotes.
    await expect.poll(() => pc.database.get("pos_business_day")).toBe(JSON.stringify(daysAgo(each.goesOn)));
  },
);

test("a branch that began with a copy of the shop brings none of its bills in", async () => {
  const copied = sale("INV-50");
  await server.fill({ pos_completed_orders: [copied] });
  // Goods and INV-50 match the shop's; Potash, which the shop lacks, is what the question names.
  const branch = openPc({
    ...GOODS,
    pos_products: [...GOODS.pos_products, { id: 2, name: "Potash", status: "Active" }],
    pos_completed_orders: [sale("INV-51"), copied],
  });
  await expect(pairPc(branch, server, "Branch")).rejects.toMatchObject({
    code: LEAVES_RECORDS,
    message: expect.stringMatching(
      /^“Potash” of this PC is not in the shop database\..*the shop doesn't count them\.$/,
    ),
  });
  expect(await branch.pairing("check", { confirmed: true })).toEqual({ phase: "complete" });
  // The bill is here again as the shop's copy, marked as mirrored.
  await expect.poll(() => branch.database.rows("pos_completed_orders", ["INV-50"])).toMatchObject([{ mirrored: true }]);
  expect(branch.database.rows("pos_completed_orders", ["INV-51"])).toEqual([]);
  expect(branch.database.queries.counterWork.counts()).toEqual({ waiting: 0, refused: 0 });
  expect(await there("INV-51")).toBeUndefined();
});
