import { randomBytes } from "node:crypto";
import type { IncomingMessage } from "node:http";

/** The path and what follows it; the rest of the address is checked at the door. */
export const addressOf = (request: IncomingMessage): URL => new URL(`http://127.0.0.1${request.url}`);

const newSecret = () => randomBytes(32).toString("base64url");

/**
 * Decides who may enter. Behind it lies the whole shop, and every program and web page of this PC can knock:
 * only a browser that was given a one-time key gets in, and only pages of the shop's own address may call.
 */
export class Door {
  readonly #host: string;
  /** Browsers keep the cookies of all ports of an address together. */
  readonly #cookie: string;
  readonly #keys = new Set<string>();
  readonly #usedKeys = new Set<string>();
  readonly #passes = new Set<string>();
  /** Lets another start of the program ask for an address. */
  readonly secret = newSecret();

  constructor(port: number) {
    this.#host = `127.0.0.1:${port}`;
    this.#cookie = `shop-${port}`;
  }

  /** An address that opens the shop once. */
  newAddress(): string {
    const key = newSecret();
    this.#keys.add(key);
    return `http://${this.#host}/?key=${key}`;
  }

  /** Trades a key for the cookie that lets its browser in from now on. */
  tradeKey(key: string): string | null {
    if (!this.#keys.delete(key)) return null;
    this.#usedKeys.add(key);
    const pass = newSecret();
    this.#passes.add(pass);
    return `${this.#cookie}=${pass}; Path=/; HttpOnly; SameSite=Strict`;
  }

  /** Whether a key has let a browser in before. */
  isUsed(key: string): boolean {
    return this.#usedKeys.has(key);
  }

  /**
   * Other names for this PC are refused: a foreign web page can give itself one. So is what pages of other servers on
   * this PC ask for: the browser takes them for the same site and sends the cookie along.
   */
  isOwnAddress({ headers }: IncomingMessage): boolean {
    const askedFrom = headers["sec-fetch-site"] ?? "none";
    return (
      headers.host === this.#host &&
      (askedFrom === "same-origin" || askedFrom === "none") &&
      (headers.origin === undefined || this.isOwnPage(headers.origin))
    );
  }

  isOwnPage(origin: string | undefined): boolean {
    return origin === `http://${this.#host}`;
  }

  hasPass({ headers }: IncomingMessage): boolean {
    const cookies = (headers.cookie ?? "").split("; ").map((cookie) => cookie.split("="));
    return cookies.some(([name, pass]) => name === this.#cookie && this.#passes.has(pass ?? ""));
  }
}
