import type { PieceHeading, StartUpData, StoreAnswer } from "../../shared/bridge/storeChannel";

const LINE_END = 10;

/** Takes the start-up load apart: pieces of lists, each behind its heading, and at the end the answer itself. */
export function unpackShop(sent: Uint8Array): StoreAnswer<StartUpData> {
  const lists = new Map<string, Uint8Array[]>();
  for (let at = 0; ; ) {
    const start = sent.indexOf(LINE_END, at) + 1;
    const head: PieceHeading | StoreAnswer<StartUpData> = JSON.parse(
      new TextDecoder().decode(sent.subarray(at, start)),
    );
    if (!Array.isArray(head)) {
      if (head.ok && head.value) for (const [key, pieces] of lists) head.value.entries[key] = joined(pieces);
      return head;
    }
    const [key, length] = head;
    at = start + length;
    const pieces = lists.get(key) ?? [];
    pieces.push(sent.subarray(start, at));
    lists.set(key, pieces);
  }
}

/** A copy, so that a list that nobody reads doesn't keep all the others in memory. */
function joined(pieces: Uint8Array[]): Uint8Array {
  const list = new Uint8Array(pieces.reduce((length, piece) => length + piece.length, 0));
  let at = 0;
  for (const piece of pieces) {
    list.set(piece, at);
    at += piece.length;
  }
  return list;
}
