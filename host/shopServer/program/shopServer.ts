import { rmSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { setTimeout as pause } from "node:timers/promises";
import { writeDurableFile } from "../../database/media/durableFile";
import { lockFolder } from "../../dataFolder";
import { createSecretStore } from "../../desktop/secretStore";
import { dataProtectionOfPc } from "../../desktop/windows/dataProtection";
import { openLog } from "../../log";
import { readBody } from "../door/readBody";
import { newSecret } from "../people/secrets";
import { AS_SERVICE } from "../service/windowsService";
import { contactFile, type ProgramContact } from "./askProgram";
import { answered, panelWork } from "./programOperations";
import { ServerProgram } from "./serverProgram";

/** The program before it may still be closing its database. */
const LOCK_LIMIT = 30_000;

// The shop server: a program of its own, started by the host of the server PC or as a service of Windows, with the folder
// of its data.
const [, , folder, mode] = process.argv;
if (!folder) throw new Error("The shop server needs its data folder.");
// A service works as another user than the host, which reads the secrets too.
const secrets = mode === AS_SERVICE ? dataProtectionOfPc : createSecretStore();

/** Closes what is open by now. */
let close = async (): Promise<void> => undefined;
let isEnding = false;
const end = async () => {
  if (isEnding) return;
  isEnding = true;
  await close();
  process.exit();
};
for (const signal of ["SIGTERM", "SIGINT", "SIGHUP", "SIGBREAK"]) process.on(signal, end);
// The host that has started it has ended, in whatever way: it may have been quicker than this program's first line.
process.on("disconnect", end);
if (process.connected === false) process.exit();
await run(folder);

async function run(folder: string): Promise<void> {
  const lock = await waitForLock(folder);
  rmSync(contactFile(folder), { force: true });
  const log = openLog(folder);
  process.on("uncaughtException", (error) => log.error("An error reached nobody.", error));
  const program = new ServerProgram(folder, { secrets, log });
  const secret = newSecret();
  const panels = panelWork(program);

  const door = createServer(async (request, response) => {
    const [, area = "", op = ""] = (request.url ?? "").split("/");
    if (request.method !== "POST" || request.headers.authorization !== secret) {
      response.writeHead(403).end();
      return;
    }
    const body = (await readBody(request)) as object | undefined;
    const session = request.headers["x-session"];
    const answer = await answered(log, async () => {
      if (area === "shop") {
        const asker = { from: "127.0.0.1", isServerPc: true, isOwnHost: true };
        return (await program.shop()).answer(op, body, {
          ...asker,
          session: typeof session === "string" ? session : undefined,
        });
      }
      const work = (Object.hasOwn(panels, area) ? panels[area as keyof typeof panels] : {}) as Record<
        string,
        ((request: unknown) => Promise<unknown>) | undefined
      >;
      if (!Object.hasOwn(work, op)) throw new Error(`${area} has no operation ${op}.`);
      return work[op]?.({ ...body, op });
    });
    response.writeHead(200, { "content-type": "application/json" });
    // What the shop answers has its envelope already.
    response.end(JSON.stringify(area === "shop" && answer.ok ? answer.data : answer));
  });
  door.requestTimeout = 0;
  close = async () => {
    rmSync(contactFile(folder), { force: true });
    door.close();
    door.closeAllConnections();
    await program.close().catch((error) => log.error("The shop server did not close in order.", error));
    lock.close();
  };
  await new Promise<void>((resolve) => door.listen(0, "127.0.0.1", resolve));
  if (isEnding) return;

  const contact: ProgramContact = { port: (door.address() as AddressInfo).port, secret };
  try {
    writeDurableFile(contactFile(folder), Buffer.from(JSON.stringify(contact)));
  } catch (error) {
    // Nobody could ask it for anything, and it would keep every other one out.
    log.error("The shop server could not start.", error);
    process.exit(1);
  }
  await program.resume();
}

async function waitForLock(folder: string) {
  for (const end = performance.now() + LOCK_LIMIT; performance.now() < end; await pause(100)) {
    const lock = lockFolder(folder);
    if (lock) return lock;
  }
  throw new Error("Another shop server works with this folder.");
}
