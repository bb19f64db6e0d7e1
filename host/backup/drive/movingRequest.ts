/** For so long nothing of a request has to move until its line counts as broken. */
export const LINE = { silence: 60_000 };

/** What is handed to the system at once: each that it takes shows that the line moves. */
const PIECE = 64 * 1024;

export interface Question extends Omit<RequestInit, "body" | "signal"> {
  headers?: Record<string, string>;
  body?: Buffer;
}

/** The whole answer to a request, however slow both are, as long as something moves. */
export async function movingRequest(address: string, { body, headers, ...options }: Question): Promise<Response> {
  const end = new AbortController();
  const silence = setTimeout(() => end.abort(), LINE.silence);
  const inPieces = (bytes: Buffer) => {
    let sent = 0;
    return new ReadableStream<Uint8Array>({
      pull(line) {
        silence.refresh();
        if (sent < bytes.length) line.enqueue(bytes.subarray(sent, sent + PIECE));
        else line.close();
        sent += PIECE;
      },
    });
  };
  try {
    const answer = await fetch(address, {
      ...options,
      ...(body && { body: inPieces(body), duplex: "half" }),
      headers: { ...headers, ...(body && { "content-length": String(body.length) }) },
      signal: end.signal,
    });
    const received: Uint8Array[] = [];
    for await (const piece of answer.body ?? []) {
      silence.refresh();
      received.push(piece);
    }
    return new Response(received.length > 0 ? Buffer.concat(received) : null, answer);
  } finally {
    clearTimeout(silence);
  }
}
