/*
 * Checks how importerMethods starts, steers and ends an import job, without a real thread. The
 * mocked startImportProcess adds an entry to `threads` at each start; a test reads there what the
 * job was given and sent, and speaks for the thread through `say` and `end`. What the host tells
 * the screens is collected in `pushed`. The order of messages matters throughout, since the same
 * command is taken or refused depending on what the thread has said before.
 */
import { existsSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { beforeEach, expect, test, vi } from "vitest";
import type { ImportEvent } from "../../shared/import/importProtocol";
import { asAdmin, asCashier, openTestShop } from "../access/testShop";
import type { HostContext } from "../context";
import { keepPcRole } from "../desktop/pcRole";
import { preparedFolder } from "../shopServer/program/askProgram";
import { sessionMethods } from "../signIn/session";
import { importerMethods } from "./importerMethods";
import type { ImportProcess, startImportProcess } from "./job/importProcess";
import type { JobCommand, JobMessage } from "./job/jobMessages";

/** Stands in for the thread: what it was started with and sent, and what makes it speak and end. */
interface StandInThread {
  filePath: string;
  password?: string;
  scratchFolder: string;
  sent: JobCommand[];
  /** A drive holds it: it neither hears nor says anything. */
  isHeld?: boolean;
  say: (message: JobMessage) => void;
  /**
   * Settles `ended`: with an error the thread has broken off, without one it has finished in
   * order.
   */
  end: (failure?: Error) => void;
}
const threads: StandInThread[] = [];

// Vitest moves this call above the imports. That is no trouble for `threads`, which is first
// touched when a job starts.
vi.mock("./job/importProcess", () => ({
  startImportProcess(...[start, scratchFolder, hear]: Parameters<typeof startImportProcess>): ImportProcess {
    let end: StandInThread["end"] = () => {};
    // A promise runs its function at once, so `end` is already the real resolver when the thread
    // is put together below.
    const ended = new Promise<Error | undefined>((resolve) => {
      end = resolve;
    });
    // Spreading `start` keeps everything that the job was started with, also the folders that a
    // later test looks for.
    const thread: StandInThread = { ...start, scratchFolder, sent: [], say: hear, end };
    threads.push(thread);
    return {
      ended,
      stop: async () => end(),
      send(command) {
        thread.sent.push(command);
        // A held thread still records the command but doesn't react, so its job ends only when the
        // host stops it or the test calls `end`.
        if (command.op === "cancel" && !thread.isHeld) {
          hear({ type: "cancelled" });
          end();
        }
      },
    };
  },
}));

vi.mock("../backup/runTask", () => import("../backup/testTasks"));

// Emptied in place, because the mock adds to this same array.
beforeEach(() => void threads.splice(0));
const lastThread = () => threads.at(-1) as StandInThread;

async function openShop(who = asAdmin) {
  const { context } = await openTestShop();
  const pushed: unknown[][] = [];
  const shop: HostContext = { ...context, push: (...said) => void pushed.push(said) };
  // Gives the cashier the right to import; a later test overwrites it to take the right away.
  shop.database.set("pos_cashier_sidebar", JSON.stringify({ "Data Import": true }));
  await sessionMethods.login(shop, who);
  // Plays the person at the file dialog: sets its answer, then makes the request that opens it.
  const choose = async (file: string) => {
    shop.desktop.dialogs.chooseFile = async () => file;
    return importerMethods.request(shop, { op: "choose" });
  };
  return { shop, pushed, choose };
}

/**
 * The tests leave the jobId of this message empty, and a commit with the job's real id still goes
 * through. The entity decides who may commit.
 */
const preview = (entity: "user" | "product", jobId = "") => ({
  type: "preview" as const,
  preview: {
    jobId,
    filename: "old.bak",
    format: "sqlite",
    profile: "x",
    warnings: [],
    tables: [{ name: "T", rowCount: 1, columns: [], mappings: [{ id: "T", entity }] }],
  },
});
const commit = (jobId = "") => ({
  op: "commit" as const,
  jobId,
  selected: ["T"],
  mode: "merge" as const,
  shopId: "default",
});

const SUMMARY = { imported: 1, skipped: 0, issues: [], byEntity: {}, backupPath: "", warnings: [] };

test("a backup starts a job, a spreadsheet comes back whole, and a closed dialog is no choice", async () => {
  const { shop, choose } = await openShop();
  expect(await importerMethods.request(shop, { op: "choose" })).toEqual({ cancelled: true });
  const sheet = join(shop.dataFolder, "Stock.CSV");
  writeFileSync(sheet, "name\nTea");
  // The eight bytes of the sheet as base64. The ending counts in capitals too, and no thread is
  // started for it.
  expect(await choose(sheet)).toEqual({ manualFile: { name: "Stock.CSV", dataBase64: "bmFtZQpUZWE=" } });
  expect(threads).toEqual([]);
  expect(await choose("/backups/old.bak")).toEqual({ jobId: expect.any(String) });
  expect(lastThread().filePath).toBe("/backups/old.bak");
});

test("commands reach the job only when it has shown its preview, and what it says reaches the screens", async () => {
  const { shop, pushed, choose } = await openShop();
  const { jobId } = await choose("/backups/old.bak");
  const send = () => importerMethods.request(shop, commit(jobId));
  await expect(send()).rejects.toThrow("Import is not ready");
  await expect(importerMethods.request(shop, commit(crypto.randomUUID()))).rejects.toThrow("Stale import job");
  // The job has shown no preview yet, but these are not refused as "not ready": the form of a
  // request is checked before the state of the job.
  const refused: [selected: string[], sentence: string][] = [
    [[], "The import does not know this request."],
    [["x".repeat(257)], "A table or column of this source has a name of more than 256 characters"],
  ];
  for (const [selected, sentence] of refused) {
    await expect(importerMethods.request(shop, { ...commit(jobId), selected })).rejects.toThrow(sentence);
  }

  lastThread().say(preview("product"));
  await send();
  expect(lastThread().sent).toEqual([commit(jobId)]);
  // One preview is good for one commit; a second would import the same records again.
  await expect(send()).rejects.toThrow("Import is not ready");
  await expect(choose("/backups/other.bak")).rejects.toThrow("An import is running");

  lastThread().say({ type: "done", summary: SUMMARY });
  const done: ImportEvent = { type: "done", jobId: jobId as string, summary: SUMMARY };
  // The end of the job is told first, then the keys whose lists the screens have to read anew.
  expect(pushed.slice(-2)).toEqual([
    ["posImporter.subscribe", done],
    ["posData.onExternalChange", expect.arrayContaining(["pos_variants", "biz_name"])],
  ]);
});

test("on the server PC the records are only prepared, and no screen reads its lists anew", async () => {
  const { shop, pushed, choose } = await openShop();
  // This has to come before the choice, because the thread gets its shopFolder when it starts, not
  // with the commit.
  keepPcRole(shop, "server");
  const { jobId } = await choose("/backups/old.bak");
  lastThread().say(preview("product"));
  await importerMethods.request(shop, commit(jobId));
  expect(lastThread()).toMatchObject({ dataFolder: shop.dataFolder, shopFolder: preparedFolder(shop) });
  lastThread().say({ type: "done", summary: SUMMARY });
  // As the last message, it also shows that no posData.onExternalChange came after it.
  expect(pushed.at(-1)).toEqual(["posImporter.subscribe", { type: "done", jobId, summary: SUMMARY, shopStaged: true }]);
});

test("only who may import data can start one, and new users come with the administrator alone", async () => {
  const { shop, choose } = await openShop(asCashier);
  const { jobId } = await choose("/backups/old.bak");
  // What a source holds is known only from its preview, so users are refused at the commit and not
  // at the start.
  lastThread().say(preview("user"));
  await expect(importerMethods.request(shop, commit(jobId))).rejects.toThrow(
    "Only the administrator can import users.",
  );

  // The cashier stays signed in; the changed right counts from the next request on.
  shop.database.set("pos_cashier_sidebar", "{}");
  await expect(choose("/backups/old.bak")).rejects.toThrow("Your role cannot create on Data Import.");
  await sessionMethods.setSession(shop, null);
  await expect(importerMethods.request(shop, { op: "open", filePath: "/etc/passwd" })).rejects.toThrow("sign in");
  // The one thread is from the first choice; neither refused request started another.
  expect(threads).toHaveLength(1);
  // Whoever has left the screen still ends what was begun there.
  await importerMethods.request(shop, { op: "cancel", jobId: jobId as string });
  expect(lastThread().sent).toMatchObject([{ op: "cancel" }]);
});

test("a thread that breaks off ends its job with a sentence, and nothing stays in the temporary folder", async () => {
  const { pushed, choose } = await openShop();
  await choose("/backups/old.bak");
  const { scratchFolder, end } = lastThread();
  expect(existsSync(scratchFolder)).toBe(true);
  // The thread ends without having said anything, so the host itself must turn the code into a
  // sentence for the screen.
  end(Object.assign(new Error("heap"), { code: "ERR_WORKER_OUT_OF_MEMORY" }));
  // Polled, since the folder is removed some time after `ended` has settled.
  await expect.poll(() => existsSync(scratchFolder)).toBe(false);
  expect(pushed.at(-1)).toMatchObject([
    expect.anything(),
    { type: "error", error: expect.stringContaining("too large") },
  ]);
});

test("a dropped file lies in the temporary folder until its job is over, and waits for its password", async () => {
  const { shop } = await openShop();
  async function* content() {
    yield Buffer.from("an old ");
    yield Buffer.from("database");
  }
  // The steps upwards in the name must not lead out of the temporary folder; only its last part is
  // kept.
  await importerMethods.openFile(shop, "../../old.mdb", content());
  const { filePath, say, end } = lastThread();
  expect(filePath.startsWith(tmpdir()) && filePath.endsWith("old.mdb")).toBe(true);
  // This job is over, yet its file must stay: the next request opens the same path again, now with
  // the password.
  say({ type: "error", error: "It is protected.", code: "password_required", filePath });
  end();

  await importerMethods.request(shop, { op: "open", filePath, password: "kettle" });
  expect(lastThread()).toMatchObject({ filePath, password: "kettle" });
  expect(existsSync(filePath)).toBe(true);
  lastThread().say({ type: "cancelled" });
  lastThread().end();
  // With the second job the file has served its purpose, and the folder around it goes too.
  await expect.poll(() => existsSync(dirname(filePath))).toBe(false);
});

test("what a drive holds is ended all the same, but not what the shop is taking over", async () => {
  const { pushed, choose, shop } = await openShop();
  const { jobId = "" } = await choose("/backups/old.bak");
  lastThread().isHeld = true;
  await importerMethods.request(shop, { op: "cancel", jobId });
  // The held thread says nothing, so this message is the host's own. It comes after a wait, for
  // which the poll's usual second may be too short.
  await expect.poll(() => pushed.at(-1), { timeout: 8_000 }).toMatchObject([expect.anything(), { type: "cancelled" }]);

  const next = await choose("/backups/other.bak");
  const thread = lastThread();
  thread.say(preview("product"));
  await importerMethods.request(shop, commit(next.jobId));
  // The thread asks for leave to take over, and the host grants it by sending the command of the
  // same name.
  thread.say({ type: "takeOver", isOn: true });
  expect(thread.sent.at(-1)).toEqual({ op: "takeOver" });
  await importerMethods.request(shop, { op: "cancel", jobId: next.jobId ?? "" });
  // Still the last command: once the leave is given, a cancel is no longer passed on.
  expect(thread.sent.at(-1)).toEqual({ op: "takeOver" });

  // Whoever was called off is not let through.
  thread.say({ type: "done", summary: SUMMARY });
  thread.end();
  const last = await choose("/backups/last.bak");
  lastThread().isHeld = true;
  await importerMethods.request(shop, { op: "cancel", jobId: last.jobId ?? "" });
  lastThread().say({ type: "takeOver", isOn: true });
  expect(lastThread().sent.map(({ op }) => op)).toEqual(["cancel"]);
});
