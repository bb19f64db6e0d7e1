import type { IncomingMessage } from "node:http";

/** A product's picture is the largest thing that a counter sends. */
const LARGEST = 30 * 1024 * 1024;
/** Who isn't paired can only ask to be. */
const LARGEST_OF_STRANGERS = 10_000;

/** Whether a request brings more than a stranger has to say, or doesn't tell how much it is. */
export const isLong = ({ headers }: IncomingMessage): boolean =>
  !(Number(headers["content-length"]) <= LARGEST_OF_STRANGERS);

/** The JSON that came with a request; nothing when it is none, or too long. */
export async function readBody(request: IncomingMessage): Promise<unknown> {
  const parts: Buffer[] = [];
  let length = 0;
  try {
    for await (const part of request as AsyncIterable<Buffer>) {
      length += part.length;
      if (length > LARGEST) return undefined;
      parts.push(part);
    }
    return JSON.parse(Buffer.concat(parts).toString());
  } catch {
    return undefined;
  }
}
