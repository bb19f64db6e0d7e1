/*
 * Reads one response body as a stream that mixes lines of JSON with raw bytes. `unpackShop` waits
 * for the first line only and returns it with `lists` as a generator, which reads on as its
 * consumer asks for pieces. Both draw on the same `Incoming`, so the pieces have to be read in
 * order, each heading before its bytes.
 */
import type { ListPiece, PieceHeading, ShopLoad, StoreAnswer } from "../../shared/bridge/storeChannel";
import { Refusal } from "../../shared/refusal";
import { NO_ANSWER } from "./noAnswer";

const LINE_END = 10;

/** Takes the start-up load apart while it comes: the answer itself, and then pieces of lists, each behind its heading. */
export async function unpackShop(sent: ReadableStream<Uint8Array>): Promise<StoreAnswer<ShopLoad>> {
  const load = new Incoming(sent.getReader());
  const answer: StoreAnswer<ShopLoad> = JSON.parse((await load.line()) ?? "");
  if (answer.ok && answer.value) answer.value.lists = listsOf(load);
  return answer;
}

async function* listsOf(load: Incoming): AsyncGenerator<ListPiece> {
  try {
    for (let line = await load.line(); line !== undefined; line = await load.line()) {
      const heading: PieceHeading | (StoreAnswer & { ok: false }) = JSON.parse(line);
      if (!Array.isArray(heading)) throw new Refusal(heading.error, heading.code);
      const [key, length] = heading;
      yield [key, await load.bytes(length)];
    }
  } catch (error) {
    // The consumer meets this error after `unpackShop` has returned, so a broken stream is put
    // here into the same words as a call without an answer.
    throw error instanceof Refusal ? error : new Refusal(NO_ANSWER.error, NO_ANSWER.code);
  }
}

/** What comes from the host, a line or so many bytes at a time. */
class Incoming {
  #rest: Uint8Array = new Uint8Array();

  constructor(readonly reader: ReadableStreamDefaultReader<Uint8Array>) {}

  /** Undefined once everything has come. */
  async line(): Promise<string | undefined> {
    // One decoder for the whole line: with `stream` it holds back a character that is split
    // between two chunks until the rest comes.
    const decoder = new TextDecoder();
    let line = "";
    for (;;) {
      if (!(await this.#hasMore())) return undefined;
      const end = this.#rest.indexOf(LINE_END);
      line += decoder.decode(this.#take(end < 0 ? this.#rest.length : end + 1), { stream: true });
      if (end >= 0) return line;
    }
  }

  async bytes(length: number): Promise<Uint8Array> {
    const bytes = new Uint8Array(length);
    // For 10 bytes with 4 left over and a chunk of 8 to come, it takes 4, then 6, and leaves 2 for
    // the next line.
    for (let at = 0; at < length; ) {
      if (!(await this.#hasMore())) throw new Error("The host has ended in the middle of a list.");
      const part = this.#take(length - at);
      bytes.set(part, at);
      at += part.length;
    }
    return bytes;
  }

  async #hasMore(): Promise<boolean> {
    // A loop, since a chunk may be empty without being the end.
    while (this.#rest.length === 0) {
      const { done, value } = await this.reader.read();
      if (done) return false;
      this.#rest = value;
    }
    return true;
  }

  #take(length: number): Uint8Array {
    // Both parts are views of the same chunk; nothing is copied here.
    const taken = this.#rest.subarray(0, length);
    this.#rest = this.#rest.subarray(length);
    return taken;
  }
}
