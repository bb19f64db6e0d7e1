import type { IncomingMessage } from "node:http";

/** A product's picture is the largest thing that a counter sends. */
const LARGEST = 30 * 1024 * 1024;
/** Who shows no secret can only ask to be paired. */
const LARGEST_OF_STRANGERS = 10_000;

/** The JSON that came with a request; nothing when it is none, or too long. */
export async function readBody(request: IncomingMessage): Promise<unknown> {
  const largest = request.headers.authorization ? LARGEST : LARGEST_OF_STRANGERS;
  const parts: Buffer[] = [];
  let length = 0;
  try {
    for await (const part of request as AsyncIterable<Buffer>) {
      length += part.length;
      if (length > largest) return undefined;
      parts.push(part);
    }
    return JSON.parse(Buffer.concat(parts).toString());
  } catch {
    return undefined;
  }
}
