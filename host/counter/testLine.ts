import { connect, createServer, type Socket } from "node:net";

export type Break =
  /** Every connection ends, and no new one comes about: a cable was pulled. */
  | "cut"
  /** Nothing arrives any more, and nobody says so: a switch has died. */
  | "silent"
  /** What is asked arrives, but its answer doesn't. */
  | "lost answers";

/** The cable between a counter and its server, which can break in any way. */
export async function openLine(serverPort: number) {
  let broken: Break | undefined;
  const sockets = new Set<Socket>();
  const line = createServer({ noDelay: true }, (near) => {
    if (broken === "cut") {
      near.destroy();
      return;
    }
    const far = connect({ port: serverPort, host: "127.0.0.1", noDelay: true });
    for (const [from, to] of [
      [near, far],
      [far, near],
    ] as const) {
      sockets.add(from);
      from.on("data", (data) => {
        if (broken === undefined || (broken === "lost answers" && from === near)) to.write(data);
      });
      from.on("error", () => undefined);
      from.on("close", () => {
        sockets.delete(from);
        to.destroy();
      });
    }
  });
  const cutAll = () => {
    for (const socket of sockets) socket.destroy();
  };
  await new Promise<void>((listening) => line.listen(0, "127.0.0.1", listening));
  return {
    port: (line.address() as { port: number }).port,
    break(kind: Break): void {
      broken = kind;
      if (kind === "cut") cutAll();
    },
    /** What was under way when the line broke never arrives. */
    mend(): void {
      broken = undefined;
      cutAll();
    },
    close(): void {
      cutAll();
      line.close();
    },
  };
}

export type Line = Awaited<ReturnType<typeof openLine>>;
