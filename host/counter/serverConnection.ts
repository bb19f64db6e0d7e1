import { Agent, type RequestOptions, request } from "node:https";
import { checkServerIdentity, connect, type PeerCertificate } from "node:tls";
import type { CounterAnswer } from "../../shared/bridge/counterChannel";
import { Refusal } from "../../shared/refusal";
import {
  SERVER_PATH,
  SESSION_HEADER,
  type ServerAnswers,
  type ServerOperation,
  type ServerRequests,
} from "../../shared/shopServer/operations";

/** The server that a counter trusts: its address, and the shop's authority as a PEM text. */
export interface TrustedServer {
  url: string;
  authority: string;
  /** The hosts at which it was before. A certificate from a file still names the one that it was made for. */
  earlier?: readonly string[];
}

/** What a counter shows of itself: its registration, and who is signed in. */
export interface Credentials {
  registrationId?: string;
  secret?: string;
  session?: string;
}

/** No answer came. Whether the server has done what it was asked is not known, unless nothing could be sent. */
export class NoAnswer extends Error {
  constructor(
    readonly wasSent: boolean,
    cause: unknown,
  ) {
    super("The shop server does not answer.", { cause });
  }
}

/** How long a counter waits for the server. */
const CONNECTION_LIMIT = 1_500;
const ANSWER_LIMIT = 30_000;

/** A counter's way to its server. The connection is kept, and trusts nobody but the shop's own authority. */
export class ServerConnection {
  readonly #agent: Agent;
  #isClosed = false;

  constructor(
    readonly server: TrustedServer,
    readonly credentials: () => Credentials,
  ) {
    this.#agent = new Agent({ keepAlive: true, maxSockets: 4, ca: server.authority });
  }

  /** Answers what the server does; fails with its refusal, or with `NoAnswer`. */
  async ask<Name extends ServerOperation>(name: Name, body: ServerRequests[Name]): Promise<ServerAnswers[Name]> {
    const answer = await this.#send(name, JSON.stringify(body));
    if (!answer.ok) throw new Refusal(answer.error, answer.code);
    return answer.data as ServerAnswers[Name];
  }

  /** What a request or a WebSocket to the server needs. */
  options(): Pick<RequestOptions, "agent" | "headers" | "checkServerIdentity"> & { ca: string } {
    const { registrationId, secret, session } = this.credentials();
    const { authority, earlier = [] } = this.server;
    return {
      agent: this.#agent,
      ca: authority,
      checkServerIdentity(host, shown) {
        const problems = [host, ...earlier].map((each) => checkServerIdentity(each, shown));
        return problems.includes(undefined) ? undefined : problems[0];
      },
      headers: {
        ...(registrationId && { authorization: `Bearer ${registrationId}.${secret}` }),
        ...(session && { [SESSION_HEADER]: session }),
      },
    };
  }

  close(): void {
    this.#isClosed = true;
    this.#agent.destroy();
  }

  #send(name: string, body: string, isAgain = false): Promise<CounterAnswer> {
    return new Promise((resolve, reject) => {
      let wasSent = isAgain;
      const fail = (error: unknown) => {
        // The server has closed a connection that was not used for long, just as it was to be used again. Whatever is
        // asked can be asked twice.
        const wasIdle = asked.reusedSocket && (error as NodeJS.ErrnoException).code === "ECONNRESET";
        if (wasIdle && !isAgain && !this.#isClosed) this.#send(name, body, true).then(resolve, reject);
        else reject(new NoAnswer(wasSent, error));
      };
      const { headers, ...options } = this.options();
      const asked = request(new URL(SERVER_PATH + name, this.server.url), {
        ...options,
        method: "POST",
        headers: { ...headers, "content-type": "application/json", "content-length": Buffer.byteLength(body) },
      });
      const limit = setTimeout(() => asked.destroy(new Error("No connection in time.")), CONNECTION_LIMIT);
      const sendBody = () => {
        clearTimeout(limit);
        wasSent = true;
        asked.setTimeout(ANSWER_LIMIT, () => asked.destroy(new Error("No answer in time.")));
        asked.end(body);
      };
      asked.on("socket", (socket) => (socket.connecting ? socket.once("secureConnect", sendBody) : sendBody()));
      asked.on("error", (error) => {
        clearTimeout(limit);
        fail(error);
      });
      asked.on("response", (response) => {
        const parts: Buffer[] = [];
        response.on("data", (part: Buffer) => parts.push(part));
        response.on("error", fail);
        response.on("end", () => {
          try {
            resolve(JSON.parse(Buffer.concat(parts).toString()) as CounterAnswer);
          } catch (error) {
            fail(error);
          }
        });
      });
    });
  }
}

/** The authority that a server shows before anybody trusts it, for people to compare: in DER form. */
export function shownAuthority(url: string): Promise<Uint8Array> {
  const { hostname, port } = new URL(url);
  return new Promise((resolve, reject) => {
    // Nothing is sent to it, and nothing believed but what the person has compared.
    const socket = connect({ host: hostname, port: Number(port || 443), rejectUnauthorized: false }, () => {
      let shown: PeerCertificate & { issuerCertificate?: PeerCertificate } = socket.getPeerCertificate(true);
      while (shown.issuerCertificate && shown.issuerCertificate !== shown) shown = shown.issuerCertificate;
      socket.end();
      resolve(shown.raw);
    });
    socket.setTimeout(CONNECTION_LIMIT, () => socket.destroy(new Error("No connection in time.")));
    socket.on("error", reject);
  });
}
