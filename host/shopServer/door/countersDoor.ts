import type { IncomingMessage, ServerResponse } from "node:http";
import { createServer, type Server } from "node:https";
import type { AddressInfo, Socket } from "node:net";
import { type WebSocket, WebSocketServer } from "ws";
import { Refusal } from "../../../shared/refusal";
import { SERVER_PATH, SESSION_HEADER, type ServerSignal, SIGNAL_PATH } from "../../../shared/shopServer/operations";
import type { Registration } from "../counters/shopCounters";
import { isThisPc } from "../networkAddresses";
import type { Asker, SharedShop } from "../sharedShop";
import { isLong, readBody } from "./readBody";

/** A counter that hears of a change asks for all since then: news of the same moment go together. */
const SIGNAL_PAUSE = 150;
const MOST_CONNECTIONS = 500;
/** Of one address, so that no foreign PC takes them all. Some counters can lie behind the same one. */
const MOST_OF_ONE = 100;

/** The shop's door for its counters: HTTPS on the shop's network, until it is closed. */
export class CountersDoor {
  readonly #shop: SharedShop;
  readonly #server: Server;
  readonly #sockets = new WebSocketServer({ noServer: true, maxPayload: 1024 });
  readonly #listeners = new Map<WebSocket, Registration>();
  readonly #open = new Set<Socket>();
  /** How many connections each address has. */
  readonly #connections = new Map<string, number>();
  readonly #stopListening: () => void;
  #shown: string;
  #signal: NodeJS.Timeout | undefined;

  constructor(shop: SharedShop, certificate: { cert: string; key: string }) {
    this.#shop = shop;
    this.#shown = certificate.cert;
    this.#server = createServer({ ...certificate, minVersion: "TLSv1.2", keepAliveTimeout: 60_000 });
    this.#server.maxConnections = MOST_CONNECTIONS;
    this.#server.on("connection", (socket: Socket) => this.#count(socket));
    this.#server.on("request", (request, response) => void this.#answer(request, response));
    this.#server.on("upgrade", (request, socket: Socket, head) => void this.#connect(request, socket, head));
    // Whoever knocks without knowing the shop's certificate is no fault.
    this.#server.on("tlsClientError", (_error, socket) => socket.destroy());
    this.#stopListening = shop.store.onChange(() => this.#signalSoon());
  }

  /** Opens it, on any free port for 0, and answers the port. */
  open(port: number): Promise<number> {
    return new Promise((resolve, reject) => {
      this.#server.once("error", ({ code, message }: NodeJS.ErrnoException) => {
        const reason = code === "EADDRINUSE" ? "is used by another program" : `can't be used (${message})`;
        reject(new Refusal(`Port ${port} ${reason}. Save another private HTTPS port.`));
      });
      this.#server.listen(port, () => resolve((this.#server.address() as AddressInfo).port));
    });
  }

  /** How many other PCs are listening now. */
  get connected(): number {
    return [...this.#listeners.values()].filter(({ isServer }) => !isServer).length;
  }

  /** Shows another certificate from now on; who is connected stays so. */
  renew(certificate: { cert: string; key: string }): void {
    if (certificate.cert === this.#shown) return;
    this.#shown = certificate.cert;
    this.#server.setSecureContext(certificate);
  }

  signOut(registrationId: string, reason: string): void {
    for (const [socket, { id }] of this.#listeners) if (id === registrationId) tell(socket, { signedOut: reason });
  }

  async close(): Promise<void> {
    this.#stopListening();
    clearTimeout(this.#signal);
    for (const socket of this.#sockets.clients) socket.terminate();
    const closed = new Promise((resolve) => this.#server.close(resolve));
    // Also those that have said nothing yet, or begin to listen in this moment: the server itself would wait for them.
    for (const socket of this.#open) socket.destroy();
    await closed;
  }

  #count(socket: Socket): void {
    const from = addressOf(socket);
    const count = (this.#connections.get(from) ?? 0) + 1;
    this.#connections.set(from, count);
    this.#open.add(socket);
    socket.on("close", () => {
      this.#open.delete(socket);
      const left = (this.#connections.get(from) ?? 0) - 1;
      if (left > 0) this.#connections.set(from, left);
      else this.#connections.delete(from);
    });
    if (count > MOST_OF_ONE) socket.destroy();
  }

  async #answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { method, url = "" } = request;
    if (method !== "POST" || !url.startsWith(SERVER_PATH)) {
      response.writeHead(404).end();
      return;
    }
    const asker = askerOf(request, this.#shown);
    let answer = isLong(request) ? await this.#shop.refusalOf(asker) : undefined;
    if (!answer) {
      const body = await readBody(request);
      if (body === undefined) {
        response.writeHead(400, { connection: "close" }).end();
        return;
      }
      answer = await this.#shop.answer(url.slice(SERVER_PATH.length), body, asker);
    }
    response.writeHead(200, { "content-type": "application/json" }).end(JSON.stringify(answer));
  }

  async #connect(request: IncomingMessage, socket: Socket, head: Buffer): Promise<void> {
    socket.on("error", () => socket.destroy());
    const counter =
      request.url === SIGNAL_PATH && (await this.#shop.counterOf(askerOf(request)).catch(() => undefined));
    if (!counter) {
      socket.end("HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n");
      return;
    }
    this.#sockets.handleUpgrade(request, socket, head, (listener) => {
      listener.on("error", () => listener.terminate());
      listener.on("close", () => this.#listeners.delete(listener));
      this.#listeners.set(listener, counter);
      tell(listener, { changed: this.#shop.store.revisions });
    });
  }

  #signalSoon(): void {
    this.#signal ??= setTimeout(() => {
      this.#signal = undefined;
      for (const listener of this.#listeners.keys()) tell(listener, { changed: this.#shop.store.revisions });
    }, SIGNAL_PAUSE);
  }
}

const addressOf = ({ remoteAddress = "" }: Socket) => remoteAddress.replace(/^::ffff:/, "");

const tell = (socket: WebSocket, signal: ServerSignal) => socket.send(JSON.stringify(signal));

/** What a request says of its sender; nothing of it is believed before it was looked up. */
function askerOf({ headers, socket }: IncomingMessage, certificates = ""): Asker {
  const [, registrationId, secret] = /^Bearer ([^.]+)\.(.+)$/.exec(headers.authorization ?? "") ?? [];
  const session = headers[SESSION_HEADER];
  const from = addressOf(socket);
  return {
    registrationId,
    secret,
    session: typeof session === "string" ? session : undefined,
    from,
    certificates,
    // Only pairing asks for it, and the system takes its time to answer.
    get isServerPc() {
      return isThisPc(from);
    },
  };
}
