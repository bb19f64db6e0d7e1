import WebSocket, { type ClientOptions } from "ws";
import { isLongAway } from "../../shared/bridge/lostServerOperations";
import type { ShownClocks } from "../../shared/day/clocks";
import { formatDateTime } from "../../shared/day/dateText";
import { Refusal } from "../../shared/refusal";
import type { FeedPart } from "../../shared/shopServer/feed";
import {
  type ServerAnswers,
  type ServerOperation,
  type ServerRequests,
  type ServerSignal,
  SIGNAL_PATH,
} from "../../shared/shopServer/operations";
import { isLeftBehind, type ShopOrigin } from "../../shared/shopServer/restoredShop";
import type { HostContext } from "../context";
import { originHere } from "../database/place";
import { askProgram } from "../shopServer/program/askProgram";
import { announcedAddresses } from "./findServers";
import type { PairingFile } from "./keptPairing";
import { provenServer, tellLeftBehind } from "./provenAuthority";
import { type Credentials, NoAnswer, ServerConnection, type TrustedServer } from "./serverConnection";

interface Listeners {
  /** The server can be asked again, or has something new. */
  news(revisions?: Record<FeedPart, number>): void;
  signedOut(reason: string): void;
  lost(): void;
  /** After each try to reach another PC's server. */
  tried(isThere: boolean): void;
}

const NO_SERVER =
  "The shop server does not answer. Cash sales go on; for everything else, check the network and the server PC.";
const NO_OWN_SERVER =
  "The shop server of this PC does not answer. Cash sales go on; why it doesn't, the administrator reads in Settings → System.";
/** Whoever stays signed in all day never sees the sign-in page. */
const MAYBE_LOST =
  "The shop server does not answer. Cash sales go on. Is the server PC lost? Log out: the sign-in page says how the shop comes back.";

/** A broken network says nothing: the server is asked whether it is there as long as it is silent. */
const PULSE = 300;
const SILENCE_LIMIT = 1_700;
const NEXT_TRY = 1_500;
/** A server that was there a moment ago may only have been slow. */
const FIRST_TRY = 100;
/** For a PC that may not listen, since it is blocked or replaced: it still hands over what it has sold. */
const NEXT_TRY_OF_BLOCKED = 5_000;
/** So long a server is away before it is looked for at another address. */
const SEARCH_AFTER = 5_000;
/** On the server PC, which the counters' door doesn't reach. */
const LOOK_PAUSE = 1_000;

/**
 * What the server answers by the records that this PC has. A shop that was brought back from a copy takes no ids of records
 * before this PC has taken that over.
 */
const NAMES_HISTORY: readonly ServerOperation[] = ["counterState", "feed", "done", "command", "products"];

/** A counter's lasting way to its server: knows at any time whether it is there, and hears what is new. */
export class ServerLink {
  session: string | undefined;
  readonly #context: HostContext;
  readonly #pairing: PairingFile;
  readonly #listeners: Listeners;
  #connection: ServerConnection | undefined;
  #socket: WebSocket | undefined;
  #timer: NodeJS.Timeout | undefined;
  #isUp = false;
  #isClosed = false;
  #awaySince = performance.now();
  #hasWrongDate = false;
  /** Ends once it is known whether the server is there: at the start, and when it was lost a moment ago. */
  #tried = newSignal();

  constructor(context: HostContext, pairing: PairingFile, listeners: Listeners) {
    this.#context = context;
    this.#pairing = pairing;
    this.#listeners = listeners;
  }

  /** Whether the server was there a moment ago. */
  get isUp(): boolean {
    return this.#isUp;
  }

  /** Known to be away, not only lost a moment ago. */
  get isAway(): boolean {
    return !this.#isUp && this.#tried.isGiven();
  }

  /** By what the server knows this PC. */
  get registrationId(): string | undefined {
    return this.#pairing.kept.registration?.id;
  }

  /** What a cashier can do about it. */
  get whyAway(): string {
    if (this.isOwnServer) return NO_OWN_SERVER;
    const { clock, database } = this.#context;
    if (this.#hasWrongDate) return wrongDate({ here: clock() });
    const awaySince = database.queries.counterWork.note("away")?.since;
    return isLongAway({ awaySince }, clock()) ? MAYBE_LOST : NO_SERVER;
  }

  get isOwnServer(): boolean {
    return this.#context.database.queries.counterWork.note("state")?.isServer === true;
  }

  /** Somebody who is quicker than the next try waits for it. */
  settled(): Promise<void> {
    return this.#tried.given;
  }

  /** Begins to listen, and goes on until it is closed. Without a registration there is nobody to listen to. */
  open(): void {
    const { registration } = this.#pairing.kept;
    if (!registration && !this.#context.database.queries.counterWork.note("paired")) return;
    if (this.isOwnServer) void this.#look();
    else if (registration) this.#listen();
    else {
      // Its pairing can't be read on this PC, as after its data came from another one: a person connects it again.
      this.#tried.give();
      this.#listeners.tried(false);
    }
  }

  /** After the server or the registration has changed. */
  reopen(): void {
    this.#disconnect();
    this.#tried = newSignal();
    this.open();
  }

  close(): void {
    this.#isClosed = true;
    this.#disconnect();
  }

  /** Fails with the server's refusal, or with `NoAnswer`: at once while the server is known to be away. */
  async ask<Name extends ServerOperation>(name: Name, asked: ServerRequests[Name]): Promise<ServerAnswers[Name]> {
    const body = {
      ...(NAMES_HISTORY.includes(name) && { history: this.#history }),
      ...asked,
      ...(name === "done" && { now: this.#context.clock() }),
    };
    if (!this.isOwnServer) {
      if (!this.#isUp) throw new NoAnswer(false, new Error("The server is away."));
      return this.#connected().ask(name, body);
    }
    try {
      return await askProgram(this.#context, name, body, this.session);
    } catch (error) {
      if (!(error instanceof Refusal)) throw new NoAnswer(true, error);
      // A program that can't open its database, or has another one: the owner still has to get in to put that right.
      if (!error.code || error.code === "UNKNOWN_COUNTER") throw new NoAnswer(false, error);
      throw error;
    }
  }

  /** Of the records that this PC has copied, or is about to copy. Without it, the server takes this for an older version. */
  get #history(): string {
    const notes = this.#context.database.queries.counterWork;
    // A PC that is about to join compares its records with the shop as it is now.
    const origin = notes.note("paired") ? originHere(notes) : undefined;
    return (origin ?? notes.note("state"))?.restored ?? "";
  }

  #connected(): ServerConnection {
    const { server, registration } = this.#pairing.kept;
    if (!server || !registration) throw new Refusal("This PC is not connected to a shop server.", "NOT_A_COUNTER");
    this.#connection ??= new ServerConnection(server, () => this.#ownCredentials());
    return this.#connection;
  }

  #listen(): void {
    if (this.#isClosed) return;
    const connection = this.#connected();
    const { agent: _, ...options } = connection.options();
    const address = new URL(SIGNAL_PATH, connection.server.url);
    const socket = new WebSocket(address, { ...options, handshakeTimeout: NEXT_TRY } as ClientOptions);
    this.#socket = socket;
    let heardAt = 0;
    let pulse: NodeJS.Timeout | undefined;
    const heard = () => {
      heardAt = performance.now();
    };
    socket.on("open", () => {
      heard();
      let beatAt = heardAt;
      pulse = setInterval(() => {
        const now = performance.now();
        // What came while this PC was busy itself has not been read yet.
        const wasBusy = now - beatAt > 2 * PULSE;
        beatAt = now;
        if (!wasBusy && now - heardAt > SILENCE_LIMIT) socket.terminate();
        else socket.ping();
      }, PULSE);
      this.#isUp = true;
      this.#listeners.tried(true);
      this.#tried.give();
    });
    socket.on("pong", heard);
    socket.on("message", (data) => {
      heard();
      const signal = JSON.parse(String(data)) as ServerSignal;
      if ("changed" in signal) this.#listeners.news(signal.changed);
      else this.#listeners.signedOut(signal.signedOut);
    });
    let isTurnedAway = false;
    socket.on("unexpected-response", () => {
      isTurnedAway = true;
      socket.terminate();
    });
    // Its "close" follows.
    socket.on("error", (error: NodeJS.ErrnoException) => {
      this.#hasWrongDate = isOutOfDate(error);
    });
    socket.on("close", () => {
      clearInterval(pulse);
      if (this.#socket !== socket) return;
      const wasOpen = heardAt > 0;
      const pause = isTurnedAway ? NEXT_TRY_OF_BLOCKED : wasOpen ? FIRST_TRY : NEXT_TRY;
      if (isTurnedAway) {
        this.#isUp = true;
        this.#listeners.news();
      } else this.#lose();
      this.#listeners.tried(isTurnedAway);
      if (wasOpen) this.#tried = newSignal();
      else this.#tried.give();
      this.#timer = setTimeout(() => void this.#listenAgain(), pause);
    });
  }

  async #listenAgain(): Promise<void> {
    const { server } = this.#pairing.kept;
    if (server && !this.#isUp && performance.now() - this.#awaySince > SEARCH_AFTER) {
      this.#awaySince = performance.now();
      const found = await this.#findServer(server).catch((error: unknown) => {
        this.#context.log.error("The shop server could not be looked for.", error);
        return undefined;
      });
      if (found) this.#pairing.follow(found);
    }
    if (!this.#isClosed && this.#socket?.readyState !== WebSocket.OPEN) this.#listen();
  }

  /**
   * A router may have given the server PC another address. Only a server under the authority that this PC trusts already,
   * and that knows this counter, is the right one, or one that proves to know it under another authority. To any other one
   * a person connects it again. A server PC that was repaired knows its counters too, but has the shop as it was before.
   */
  async #findServer({ url: known, authority, earlier = [] }: TrustedServer): Promise<TrustedServer | undefined> {
    const shop = this.#context.database.queries.counterWork.note("state") ?? {};
    const announced = await announcedAddresses();
    const hosts = [...new Set([...earlier, new URL(known).hostname])];
    for (const url of announced) {
      const server = { url, authority, earlier: hosts };
      if (await this.#hasOurShop(server, shop)) return server;
    }
    const { registration } = this.#pairing.kept;
    const addresses = new Set([known, ...announced]);
    for (const url of addresses) {
      const proven = registration && (await provenServer(url, registration).catch(() => undefined));
      const server = proven && { url, authority: proven.authority };
      if (server && (await this.#hasOurShop(server, shop))) return server;
    }
    // A server of an older version doesn't listen.
    for (const url of addresses) await tellLeftBehind(url, shop).catch(() => undefined);
    return undefined;
  }

  /** Whether a server knows this counter, and doesn't have the shop as it was before what its last server had. */
  async #hasOurShop(server: TrustedServer, shop: ShopOrigin): Promise<boolean> {
    const connection = new ServerConnection(server, () => this.#ownCredentials());
    try {
      return !isLeftBehind(await connection.ask("counterState", { history: "" }), shop);
    } catch (error) {
      return error instanceof Refusal && error.code !== "UNKNOWN_COUNTER";
    } finally {
      connection.close();
    }
  }

  #ownCredentials(): Credentials {
    const { registration } = this.#pairing.kept;
    return { registrationId: registration?.id, secret: registration?.secret, session: this.session };
  }

  /** The server PC asks its own program, also while no counter may come in. */
  async #look(): Promise<void> {
    // The server PC of old can be a counter of another one by now.
    if (this.#isClosed || !this.isOwnServer) return;
    try {
      const { revisions } = await this.ask("counterState", {});
      this.#isUp = true;
      this.#listeners.news(revisions);
      if (this.session && !(await this.ask("account", {})).account) this.#listeners.signedOut("");
    } catch {
      if (this.#isUp) this.#lose();
    }
    this.#tried.give();
    if (!this.#isClosed) this.#timer = setTimeout(() => void this.#look(), LOOK_PAUSE);
  }

  /** Whoever still waits for an answer learns that none will come. */
  #lose(): void {
    const wasUp = this.#isUp;
    this.#isUp = false;
    if (wasUp) this.#awaySince = performance.now();
    this.#connection?.close();
    this.#connection = undefined;
    if (wasUp) this.#listeners.lost();
  }

  #disconnect(): void {
    clearTimeout(this.#timer);
    const socket = this.#socket;
    this.#socket = undefined;
    socket?.terminate();
    this.#lose();
  }
}

/** Either clock can be the wrong one. Where only the certificate tells that, this PC's alone is known. */
export function wrongDate({ here, there }: Pick<ShownClocks, "here"> & Partial<ShownClocks>): string {
  const other = there === undefined ? "" : `, there ${formatDateTime(there)}`;
  return (
    `This PC and the shop server don't agree on the date: here it is ${formatDateTime(here)}${other}. ` +
    "Set the one that is wrong, then try again."
  );
}

/** A certificate is valid for two days before it was made and for a year after it. */
export const isOutOfDate = (error: unknown): boolean =>
  ["CERT_NOT_YET_VALID", "CERT_HAS_EXPIRED"].includes((error as NodeJS.ErrnoException).code ?? "");

function newSignal() {
  let give!: () => void;
  let isGiven = false;
  const given = new Promise<void>((resolve) => {
    give = () => {
      isGiven = true;
      resolve();
    };
  });
  return { given, give, isGiven: () => isGiven };
}
