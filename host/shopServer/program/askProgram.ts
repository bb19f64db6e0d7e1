import { type ChildProcess, spawn } from "node:child_process";
import { mkdirSync, readFileSync, rmSync, statSync } from "node:fs";
import { type RequestOptions, request } from "node:http";
import { connect } from "node:net";
import { join } from "node:path";
import { text } from "node:stream/consumers";
import { setTimeout as pause } from "node:timers/promises";
import type { CounterAnswer } from "../../../shared/bridge/counterChannel";
import type { Operation, OperationRequest, Operations } from "../../../shared/bridge/operations";
import { Refusal } from "../../../shared/refusal";
import type { ServerAnswers, ServerOperation, ServerRequests } from "../../../shared/shopServer/operations";
import type { HostContext } from "../../context";
import { endOutdatedService, isService, startService } from "../service/windowsService";
import type { PanelOperations } from "./programOperations";

/** Where this PC's host finds the running program. Only its user can read it. */
export interface ProgramContact {
  port: number;
  secret: string;
}

/** `program` is the built one, for those who are not built beside it. */
export type Place = Pick<HostContext, "dataFolder"> & { program?: string };

/** A database that was not closed in order is put right first. */
const START_LIMIT = 60_000;
const SERVICE_PAUSE = 5_000;
/** A program that stands still answers nobody, and must not hold up the till. Counters on other PCs wait as long. */
const ANSWER_LIMIT = 30_000;
const PROGRAM = join(import.meta.dirname, "shopServer.js");

/** Where the shop server keeps everything. */
export const serverFolder = ({ dataFolder }: Place): string => join(dataFolder, "shop-server");
/** On the server PC the records of other programs wait here until they are moved into the shared shop. */
export const preparedFolder = (place: Place): string => join(serverFolder(place), "prepared-shop");

export const contactFile = (folder: string): string => join(folder, "program.json");

/** The program that Windows runs as a service is no child of this host. */
const running = new Map<string, { child?: ChildProcess; contact: Promise<ProgramContact> }>();

/** Asks the shop server of this PC for what a counter can ask, also while it is stopped; here no secret is needed. */
export function askProgram<Name extends ServerOperation>(
  context: Place,
  name: Name,
  body: ServerRequests[Name],
  session?: string,
): Promise<ServerAnswers[Name]> {
  return ask(context, `shop/${name}`, body, { session, limit: ANSWER_LIMIT }) as Promise<ServerAnswers[Name]>;
}

type Asked<Table> = Table extends Operations<Table> ? OperationRequest<Table> : never;
type Answered<Table, Op> = Op extends keyof Table ? (Table[Op] extends Operation ? Table[Op]["data"] : never) : never;

/** Asks it for an action of the server PC's panels. */
export function askPanel<Panel extends keyof PanelOperations, Request extends Asked<PanelOperations[Panel]>>(
  context: Place,
  panel: Panel,
  request: Request,
): Promise<Answered<PanelOperations[Panel], Request["op"]>> {
  return ask(context, `${panel}/${String(request.op)}`, request) as never;
}

interface Asking {
  session?: string;
  /** In milliseconds. The panels wait as long as it takes: a whole shop may be on the move. */
  limit?: number;
}

async function ask(context: Place, path: string, body: object, { session, limit }: Asking = {}): Promise<unknown> {
  const send = async (contact: Promise<ProgramContact>) => {
    const { port, secret } = await contact;
    const headers = { authorization: secret, ...(session && { "x-session": session }) };
    return post(port, path, JSON.stringify(body), { headers, timeout: limit });
  };
  const asked = startProgram(context);
  const answer = await send(asked).catch((error: NodeJS.ErrnoException) => {
    if (error.code !== "ECONNREFUSED") throw error;
    // It has just died, and this host has not heard of it yet. Somebody else may have started the next one already.
    const folder = serverFolder(context);
    if (running.get(folder)?.contact === asked) running.delete(folder);
    return send(startProgram(context));
  });
  if (!answer.ok) throw new Refusal(answer.error, answer.code);
  return answer.data;
}

/** Starts the program unless it runs. It ends with this host, unless Windows runs it as a service. */
export function startProgram(context: Place): Promise<ProgramContact> {
  const folder = serverFolder(context);
  const known = running.get(folder);
  if (known) return known.contact;
  if (!isService(folder)) return startChild(context, folder);
  const contact = findService(context, folder);
  running.set(folder, { contact });
  contact.catch(() => running.delete(folder));
  return contact;
}

async function findService(context: Place, folder: string): Promise<ProgramContact> {
  await endOutdatedService(contactFile(folder), context.program ?? PROGRAM);
  for (const end = performance.now() + START_LIMIT; ; ) {
    if (!(await startService(folder))) return startChild(context, folder);
    const contact = await announced(folder, SERVICE_PAUSE);
    if (contact) return contact;
    // It may have been ending when it was told to start.
    if (performance.now() > end) throw notStarted(folder);
  }
}

function startChild(context: Place, folder: string): Promise<ProgramContact> {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  rmSync(contactFile(folder), { force: true });
  const child = spawn(process.execPath, [context.program ?? PROGRAM, folder], {
    stdio: ["ignore", "ignore", "ignore", "ipc"],
    windowsHide: true,
  });
  const contact = announced(folder, START_LIMIT, child).then((found) => {
    if (found) return found;
    throw notStarted(folder);
  });
  running.set(folder, { child, contact });
  const forget = () => {
    if (running.get(folder)?.child === child) running.delete(folder);
  };
  child.on("exit", forget);
  child.on("error", forget);
  contact.catch(() => {
    forget();
    // Whatever it still does would keep the next one out.
    if (child.connected) child.disconnect();
  });
  return contact;
}

/** Its diary tells more where the program has come so far as to write one. */
function notStarted(folder: string): Refusal {
  const written = statSync(join(folder, "host.log"), { throwIfNoEntry: false })?.mtimeMs ?? 0;
  const isNew = Math.abs(Date.now() - written) < 2 * START_LIMIT;
  const next = isNew ? "What happened stands in its host.log." : "Restart this PC, then try again.";
  return new Refusal(`The shop server of this PC could not start. ${next}`);
}

/** The running program's process, for those who look at what it takes. */
export const programProcess = (context: Place): ChildProcess | undefined => running.get(serverFolder(context))?.child;

/** Ends the program in order: its database is closed then. */
export async function stopProgram(context: Place): Promise<void> {
  const child = programProcess(context);
  if (!child || child.exitCode !== null) return;
  const ended = new Promise((resolve) => child.once("exit", resolve));
  if (child.connected) child.disconnect();
  await ended;
}

/** The same as the shop closes: whoever still asks for the program meanwhile starts no other one. A service goes on. */
export async function endProgram(context: Place): Promise<void> {
  if (isService(serverFolder(context))) return;
  const ended = stopProgram(context);
  const contact = Promise.reject(new Refusal("The shop is closing."));
  contact.catch(() => undefined);
  running.set(serverFolder(context), { contact });
  await ended;
}

async function announced(folder: string, limit: number, child?: ChildProcess): Promise<ProgramContact | undefined> {
  for (const end = performance.now() + limit; performance.now() < end; await pause(50)) {
    if (child && (child.exitCode !== null || child.signalCode !== null)) break;
    const contact = readContact(folder);
    // A service that was killed has left its last one behind.
    if (contact && (await isOpen(contact.port))) return contact;
  }
  return undefined;
}

function readContact(folder: string): ProgramContact | undefined {
  try {
    return JSON.parse(readFileSync(contactFile(folder), "utf8")) as ProgramContact;
  } catch {
    return undefined;
  }
}

function isOpen(port: number): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect(port, "127.0.0.1", () => {
      socket.destroy();
      resolve(true);
    });
    socket.on("error", () => resolve(false));
  });
}

function post(port: number, path: string, body: string, options: RequestOptions): Promise<CounterAnswer> {
  return new Promise((resolve, reject) => {
    const asked = request(
      `http://127.0.0.1:${port}/${path}`,
      { ...options, method: "POST", agent: false },
      (answer) => {
        text(answer)
          .then((content) => resolve(JSON.parse(content) as CounterAnswer))
          .catch(reject);
      },
    );
    asked.on("error", reject);
    asked.on("timeout", () => asked.destroy(new Error("No answer in time.")));
    asked.end(body);
  });
}
