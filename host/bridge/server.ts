import { createServer, type RequestListener, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { WebSocketServer } from "ws";
import { Refusal } from "../../shared/refusal";
import type { HostContext } from "../context";
import { addressOf, Door } from "./door";
import { Pages } from "./pages";

/** An old PC's browser takes its time to start. */
const OPENING_LIMIT = 60_000;
/** A window that is being loaded anew is gone for a moment. */
const GONE_AFTER = 5_000;

/**
 * Serves the screens and the channels on this PC alone, on a free port when the number is 0. A browser that asks before
 * the shop is open waits for it.
 */
export async function openBridge(port: number) {
  const server = createServer();
  // Backups and imports travel for as long as they take.
  server.requestTimeout = 0;
  let startAnswering: (answer: RequestListener) => void = () => undefined;
  const answering = new Promise<RequestListener>((start) => {
    startAnswering = start;
  });
  server.on("request", async (request, response) => (await answering)(request, response));
  const ownPort = await listen(server, port);
  const door = new Door(ownPort);
  const pages = new Pages();
  const sockets = new WebSocketServer({ noServer: true });
  let hadWindow = false;
  sockets.once("connection", () => {
    hadWindow = true;
  });

  return {
    port: ownPort,
    pages,
    secret: door.secret,
    newAddress: () => door.newAddress(),

    /** From here on the bridge answers. */
    async serve(context: HostContext): Promise<void> {
      const { requestAnswerer } = await import("./requests");
      const answer = requestAnswerer(context, door, pages);
      startAnswering((request, response) => {
        answer(request, response).catch((error) => {
          // A page that was closed in the middle of its request is no fault.
          if (request.complete) context.log.error(`${request.method} request failed.`, error);
          if (response.headersSent) response.destroy();
          else response.writeHead(500).end();
        });
      });
      server.on("upgrade", (request, socket, head) => {
        if (!door.isOwnAddress(request) || !door.isOwnPage(request.headers.origin) || !door.hasPass(request)) {
          socket.end("HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n");
          return;
        }
        sockets.handleUpgrade(request, socket, head, (page) => {
          page.on("error", () => page.terminate());
          pages.connect(addressOf(request).searchParams.get("page"), page);
          sockets.emit("connection", page, request);
        });
      });
    },

    /** Whether a window has come so far. */
    hadWindow: () => hadWindow,
    hasWindow: () => sockets.clients.size > 0,

    /** Calls back when every window has been gone for a while, or none has come. */
    whenWindowGone(callback: () => void): void {
      let patience = setTimeout(callback, OPENING_LIMIT);
      sockets.on("connection", (page) => {
        clearTimeout(patience);
        page.on("close", () => {
          if (sockets.clients.size === 0) patience = setTimeout(callback, GONE_AFTER);
        });
      });
    },

    close(): void {
      for (const page of sockets.clients) page.terminate();
      server.close();
      server.closeAllConnections();
    },
  };
}

function listen(server: Server, port: number): Promise<number> {
  return new Promise((resolve, reject) => {
    server.once("error", ({ code, message }: NodeJS.ErrnoException) => {
      const reason = code === "EADDRINUSE" ? "is used by another program" : `can't be used (${message})`;
      reject(new Refusal(`Port ${port} ${reason}. Choose another one with --port.`));
    });
    server.listen(port, "127.0.0.1", () => resolve((server.address() as AddressInfo).port));
  });
}
