/*
 * Checks what a counter does with its own records when the shop it copied has come back from a
 * copy, or when another shop stands in its place. openCounter builds a counter with three bills
 * and a fake link that notes each question; the tests change the notes or the link and then run
 * takeOver or leaveShop. The outcome is read from the queue, the notes, the records handed over
 * and the backup folder. A take-over saves its backup before it asks the server anything, and
 * until it is through, the mirror refuses to copy the shop over the local records.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import type { SaleOrder } from "../../shared/records/sale";
import { Refusal } from "../../shared/refusal";
import type { CounterState, ServerRequests } from "../../shared/shopServer/operations";
import { openTestShop } from "../access/testShop";
import { isOutlived } from "../database/place";
import { temporaryFolder } from "../database/testShop";
import { leaveShop } from "./leaveShop";
import { Mirror } from "./mirror";
import { NoAnswer } from "./serverConnection";
import type { ServerLink } from "./serverLink";
import { takeOver, whyNotTakenOver } from "./takeOver";

/**
 * Vitest moves vi.mock above the imports, so the flag its factory uses has to be hoisted with it.
 * The whole file shares it: a test that sets it must set it back.
 */
const disk = vi.hoisted(() => ({ isFull: false }));
vi.mock("../backup/runTask", async () => {
  const { runTask } = await import("../backup/testTasks");
  const write = (...given: Parameters<typeof runTask>) => {
    // Carries the code and syscall that Node gives an error for a full disk, as the message alone
    // wouldn't tell it from another failure.
    if (disk.isFull) throw Object.assign(new Error("no space left"), { code: "ENOSPC", syscall: "write" });
    return runTask(...given);
  };
  return { runTask: write };
});

const bill = (id: string, more: Partial<SaleOrder> = {}) =>
  ({
    id,
    time: "2026-03-14T05:00:00.000Z",
    items: [],
    total: 10,
    status: "completed",
    ...more,
  }) as unknown as SaleOrder;

const NO_TENDER = { cash: 0, card: 0, bank: 0, easypaisa: 0 };

/** A counter that has copied a shop which has just come back from a copy, and a server that can fail at each question. */
async function openCounter() {
  // Three bills, newest first, of which only INV-2-1 is still queued for the server. INV-2-3 is on
  // credit, which matters later for what is queued again.
  const { context, database } = await openTestShop();
  const backups = temporaryFolder();
  database.set("backup_path", backups);
  const credit = bill("INV-2-3", { khata: { paid: 0, onKhata: 10, balance: 10 } });
  database.set("pos_completed_orders", JSON.stringify([credit, bill("INV-2-2"), bill("INV-2-1")]));
  const { keepNote, queue } = database.queries.counterWork;
  queue("INV-2-1", { kind: "sale", order: bill("INV-2-1") });
  keepNote("paired", true);
  keepNote("mirrored", {});
  keepNote("origin", { shop: "ours" });
  // Origin and state name the same shop, but only the state has a restore. That difference marks
  // what lies here as older than the shop's return.
  keepNote("state", { shop: "ours", restored: "today", counterId: "Counter 1" } as CounterState);
  const asked: string[] = [];
  // Read at each question, so a test can let one try fail and the next go through on the same
  // link.
  const server = { failsAt: "", handedOver: [] as ServerRequests["handOver"][] };
  const link = {
    async ask(name: string, body: { ids: string[] } & ServerRequests["handOver"]) {
      asked.push(name);
      // The question is noted before it fails, but a failed handOver isn't added to handedOver,
      // which therefore holds only what the server took.
      if (name === server.failsAt) throw new NoAnswer(true, new Error("cut"));
      if (name === "handOver") server.handedOver.push(body);
      // The server sends back all the ids it is asked about, so it lacks everything the counter
      // names. The feed is one empty page.
      return name === "feed" ? { rows: [], revision: 1, more: false } : { ids: body.ids };
    },
  } as unknown as ServerLink;
  return { context, database, backups, link, server, asked, keep: () => takeOver(context, link) };
}

test("wherever it is cut off, nothing is removed or sent, and the next try does all of it once", async () => {
  const { context, database, backups, link, server, keep } = await openCounter();
  const { waiting } = database.queries.counterWork;
  const salary = { id: "salary-2", paidAmount: 900 };
  const mirrored = { ...salary, counterId: "Main PC", serverOfficeRevision: 3 };
  // Only the second record came from the server. It alone is handed over, without its counterId
  // and serverOfficeRevision; the first isn't sent.
  database.set("pos_salary_records", JSON.stringify([{ id: "from before the shop server" }, mirrored]));
  for (const step of ["lacking", "handOver"]) {
    server.failsAt = step;
    await expect(keep()).rejects.toThrow("does not answer");
    // While the take-over is unfinished the mirror must not copy, or the shop's older records
    // would replace bills that nobody else has.
    await expect(new Mirror(context, link).copyPage("history")).rejects.toThrow("brought back from a copy");
    expect(waiting()).toMatchObject([{ id: "INV-2-1", item: { kind: "sale" } }]);
    expect(waiting()[0]?.item).not.toHaveProperty("outlived");
    expect(JSON.parse(database.get("pos_completed_orders") ?? "")).toHaveLength(3);
  }
  server.failsAt = "";
  await keep();
  await keep();
  expect(isOutlived(context, link)).toBe(false);
  expect(server.handedOver).toHaveLength(1);
  // Four runs, two cut off and two whole, leave one backup between them.
  expect(readdirSync(backups)).toHaveLength(1);
  expect(server.handedOver[0]?.staff).toEqual([{ list: "pos_salary_records", record: salary }]);
  // INV-2-1 is missing here because it still waits in the queue and gets to the server that way.
  // The others come oldest first, the reverse of the stored list.
  expect(server.handedOver[0]?.keptApart.records.map(({ id }) => id)).toEqual(["INV-2-2", "INV-2-3"]);
  // INV-2-2 is put into the queue as well, but the credit bill INV-2-3 is only kept apart. The
  // length has to match, so a third entry would fail.
  expect(waiting()).toMatchObject([
    { id: "INV-2-1", item: { outlived: "waiting" } },
    { id: "INV-2-2", item: { outlived: "taken" } },
  ]);
  // Now the shop may take the place of what was here; the queue keeps what it still needs.
  await new Mirror(context, link).copyPage("history");
  // The feed brought no rows, so what is left comes from the queue alone: INV-2-3 is gone from the
  // list.
  expect(JSON.parse(database.get("pos_completed_orders") ?? "")).toMatchObject([{ id: "INV-2-2" }, { id: "INV-2-1" }]);
});

test("a shop that is brought back a second time is told again what the first copy lacked", async () => {
  const { database, server, keep } = await openCounter();
  const { keepNote, note } = database.queries.counterWork;
  // The right copy came after a wrong one of the same shop. The next one is so old that the shop gets another id.
  keepNote("wrongShop", "ours");
  await keep();
  keepNote("state", { shop: "named anew", restored: "tomorrow", counterId: "Counter 1" } as CounterState);
  // With no bills left here, the second telling can only draw on what was noted at the first.
  database.set("pos_completed_orders", "[]");
  await keep();
  const told = server.handedOver.slice(1).flatMap(({ keptApart }) => keptApart.records.map(({ id }) => id));
  expect(told).toEqual(["INV-2-2", "INV-2-3"]);
  // Telling the same records again doesn't add a second entry to the note.
  expect(note("keptApart")).toHaveLength(1);
});

test("a shop that comes back from another copy meanwhile is taken over anew", async () => {
  const { context, database, link, keep } = await openCounter();
  // Taken out before link.ask is replaced, or the new function would call itself without end.
  const { ask } = link;
  link.ask = (async (...given: Parameters<typeof ask>) => {
    const state = { shop: "ours", restored: "tomorrow", counterId: "Counter 1" } as CounterState;
    // The state changes while the hand-over is under way. The running take-over still ends without
    // an error, but it counts for the earlier restore only, so the shop is outlived again
    // afterwards.
    if (given[0] === "handOver") database.queries.counterWork.keepNote("state", state);
    return ask(...given);
  }) as typeof ask;
  await keep();
  expect(isOutlived(context, link)).toBe(true);
});

test("a PC whose place was taken before it had copied anything belongs to that shop no more", async () => {
  const { context, database, backups } = await openCounter();
  const { note, dropNote, taken } = database.queries.counterWork;
  // The state, which also named the shop, is dropped. The origin note is what still says whose
  // bills these are, and the backup has to carry that id before leaving clears the note.
  for (const name of ["mirrored", "paired", "state"] as const) dropNote(name);
  taken("INV-2-1");
  await leaveShop(context);
  // Brought in somewhere as another shop's, its bills would count twice.
  const files = readdirSync(backups, { recursive: true }).map(String);
  const backup = readFileSync(join(backups, files.find((name) => name.endsWith(".json")) ?? ""), "utf8");
  expect(JSON.parse(backup)).toMatchObject({ shop: { id: "ours" } });
  expect(note("origin")).toBeUndefined();
  expect(database.get("pos_completed_orders")).toBe("[]");
});

test("without room for the safety backup everything stays, and a cashier can read why", async () => {
  const { context, database, asked, keep } = await openCounter();
  context.log.error = () => undefined;
  disk.isFull = true;
  await expect(keep()).rejects.toThrow("nothing was removed");
  // There is room again, yet the next call still refuses: the failure is remembered, and the
  // backup isn't tried again at once.
  disk.isFull = false;
  // Not with every sale anew.
  await expect(keep()).rejects.toThrow("nothing was removed");
  expect(whyNotTakenOver(context)).toMatch("The safety backup of this PC could not be saved");
  // No question reached the server, so a failed backup stops the take-over before its first step
  // there.
  expect(asked).toEqual([]);
  expect(JSON.parse(database.get("pos_completed_orders") ?? "")).toHaveLength(3);
});

test("a cashier can read that the restored server has to be updated first", async () => {
  const { context, link, keep } = await openCounter();
  const update = "The shop server is of another version. Update both PCs.";
  link.ask = () => Promise.reject(new Refusal(update));
  await expect(keep()).rejects.toThrow(update);
  expect(whyNotTakenOver(context)).toBe(update);
});

test("another shop gets nothing of this one, nor is anything left of this one there", async () => {
  const { context, database, link, asked, keep } = await openCounter();
  const { dropNote, keepNote, keepCommand, pending, queue, refuse, refused, waiting } = database.queries.counterWork;
  queue("INV-2-2", { kind: "sale", order: bill("INV-2-2") });
  // One bill still waits and one was already refused for another reason. Both have to end as
  // OTHER_SHOP, so the earlier code is replaced.
  refuse("INV-2-2", "This shop had another one.", "REQUEST_CONFLICT");
  const money = { amount: 500, date: "2026-03-14", refNo: "", description: "", method: "cash" } as const;
  const action = { kind: "receive", localId: 5, ...money } as const;
  const command = { to: "customer", request: { op: "submit", action } } as const;
  keepCommand({ method: "customer", requestId: "payment", command, sentAt: 0 });
  dropNote("paired");
  keepNote("state", { shop: "theirs", counterId: "Counter 1" } as CounterState);
  database.set("pos_agri_schemes", '[{"id":"of this shop"}]');
  await keep();
  expect(database.get("pos_agri_schemes")).toBeNull();
  expect(asked).toEqual([]);
  // The queue is empty because its bill has moved to the refused ones, not because it was lost.
  expect(waiting()).toEqual([]);
  // Whoever retries one reads that it comes into the wrong shop.
  expect(refused().map(({ code }) => code)).toEqual(["OTHER_SHOP", "OTHER_SHOP"]);
  // Customer 5 is somebody else there.
  expect(pending()).toMatchObject([{ outcome: { code: "OTHER_SHOP" } }]);
  expect(isOutlived(context, link)).toBe(false);
});

test("what the copy lacks says how much of it lies in this drawer, once", async () => {
  const { database, server, keep } = await openCounter();
  const day = { date: "2026-03-14", businessDate: "2026-03-14", createdAt: "2026-03-14T05:00:00.000Z" };
  // Of a total of 10, 4 was paid in cash and 6 went on credit, so the drawer holds 4 × 100 = 400
  // paisa and not 1,000.
  const paid = bill("INV-2-9", { khata: { paid: 4, onKhata: 6, balance: 6 }, payments: { ...NO_TENDER, cash: 4 } });
  // A cash bill of Counter 3, while this PC is Counter 1: its 70 lies in another drawer, so no
  // amount is given for it.
  const ofOthers = { ...bill("INV-3-1", { total: 70, paymentMethod: "Cash" }), counterId: "Counter 3", mirrored: true };
  const received = { ...day, id: "RCV-1", documentId: "RCV-1", counterId: "Counter 1" };
  const wages = {
    ...day,
    id: "w",
    head: "Wages",
    direction: "out",
    method: "cash",
    amount: 30,
    counterId: "Counter 1",
  };
  // The receipt stands in both the ledger and the cash list under one id. Its 500 counts once, as
  // 50,000 paisa, and the wages paid out count as minus 3,000.
  database.setMany({
    pos_completed_orders: JSON.stringify([paid, ofOthers]),
    pos_ledger_txns: JSON.stringify([{ ...received, party: "customer", partyId: "5", type: "receipt", credit: 500 }]),
    pos_cash_txns: JSON.stringify([{ ...received, direction: "in", method: "cash", amount: 500 }, wages]),
  });
  await keep();
  const told = server.handedOver.flatMap(({ keptApart }) => keptApart.records);
  expect(Object.fromEntries(told.map(({ id, drawer }) => [id, drawer]))).toEqual({
    "INV-2-9": { paisa: 400, day: "2026-03-14" },
    "INV-3-1": undefined,
    "RCV-1": { paisa: 50_000, day: "2026-03-14" },
    w: { paisa: -3_000, day: "2026-03-14" },
  });
});
