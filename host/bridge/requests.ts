import { readFileSync } from "node:fs";
import { readFile } from "node:fs/promises";
import type { IncomingMessage, ServerResponse } from "node:http";
import { join } from "node:path";
import { Readable } from "node:stream";
import { pipeline } from "node:stream/promises";
import type { ChannelName } from "../../shared/bridge";
import {
  CALL_HEADER,
  FILE_HEADER,
  type Greeting,
  LATE_ANSWERS,
  LATE_HEADER,
  NOT_YET,
  PAGE_HEADER,
  SAID_HEADER,
  SENT_AS_BYTES,
  TAKEN_OVER,
} from "../../shared/bridge/greeting";
import { Refusal } from "../../shared/refusal";
import type { HostContext } from "../context";
import { isWhole } from "../database/media/media";
import { callMethod } from "./calls";
import { addressOf, type Door } from "./door";
import { jsonPieces } from "./jsonPieces";
import { LateAnswers } from "./lateAnswers";
import { channels, pushes } from "./methods";
import type { Pages } from "./pages";
import { builtScreens, developedScreens, FOREVER, sendFile } from "./screens";

/** The built application lies beside the host's own program. */
const BUILD = join(import.meta.dirname, "..");

/** Answers what browsers ask: calls of the channels, the screens, pictures and documents. */
export function requestAnswerer(context: HostContext, door: Door, pages: Pages) {
  const bridgeScript = readFileSync(join(BUILD, "bridge.js"), "utf8");
  const developed = process.env.SHOP_SCREENS;
  const late = new LateAnswers();
  const serveScreens = developed ? developedScreens(developed) : builtScreens(join(BUILD, "screens"));
  const methods = Object.fromEntries(
    Object.entries(channels).map(([channel, served]) => [channel, [...served.keys()]]),
  ) as Record<ChannelName, string[]>;

  return async (request: IncomingMessage, response: ServerResponse): Promise<void> => {
    if (!door.isOwnAddress(request)) return refuse(response);
    const { pathname, searchParams } = addressOf(request);
    if (pathname === "/address" && request.headers.authorization === door.secret) {
      response.end(door.newAddress());
      return;
    }
    const key = pathname === "/" && request.method === "GET" ? searchParams.get("key") : null;
    const cookie = key === null ? null : door.tradeKey(key);
    if (cookie) response.setHeader("Set-Cookie", cookie);
    else if (!door.hasPass(request))
      return refuse(response, isFollowed(request) && door.isUsed(key ?? "") ? USED_ADDRESS : undefined);
    if (key !== null) {
      response.writeHead(303, { Location: "/", "Cache-Control": "no-store" }).end();
      return;
    }

    const [, area, name = "", method = ""] = pathname.split("/");
    if (request.method === "POST" && pathname === LATE_ANSWERS) return answerLate(request, response);
    if (request.method === "POST" && area === "bridge") return answerCall(request, response, name, method);
    if (request.method !== "GET") {
      response.writeHead(405).end();
      return;
    }
    if (pathname === "/bridge.js") return sendBridge(response);
    if (area === "media") return sendPicture(response, name);
    if (area === "document") return sendDocument(response, name);
    return serveScreens(request, response, pathname);
  };

  async function answerCall(request: IncomingMessage, response: ServerResponse, channel: string, method: string) {
    if (!door.isOwnPage(request.headers.origin)) return refuse(response);
    const calls = pages.callsOf(request.headers[PAGE_HEADER]);
    if (!calls) {
      response.writeHead(TAKEN_OVER).end();
      return;
    }
    const turn = calls.announce(Number(request.headers[CALL_HEADER]));
    let values: unknown;
    try {
      const fileName = request.headers[FILE_HEADER];
      values = fileName ? [decodeURIComponent(String(fileName)), request] : JSON.parse(await textOf(request));
    } catch (error) {
      turn.drop();
      throw error;
    }
    const coming = turn.start(() => callMethod(context, channel, method, values));
    const lateName = request.headers[LATE_HEADER];
    return send(response, await (lateName ? late.soon(String(lateName), coming) : coming));
  }

  /** A page that has been taken over gets the answers of its calls too: what they have done is done. */
  async function answerLate(request: IncomingMessage, response: ServerResponse): Promise<void> {
    if (!door.isOwnPage(request.headers.origin)) return refuse(response);
    const answer = late.take(String(request.headers[LATE_HEADER]));
    if (answer !== null) return send(response, answer);
    response.writeHead(404).end();
  }

  /** Sends what a method has answered; nothing stands for an answer that is not there yet. */
  async function send(response: ServerResponse, answer: object | undefined): Promise<void> {
    if (!answer) {
      response.writeHead(NOT_YET).end();
      return;
    }
    const isBytes = Symbol.asyncIterator in answer;
    response.writeHead(200, {
      "Content-Type": isBytes ? SENT_AS_BYTES : "application/json",
      "Cache-Control": "no-store",
      [SAID_HEADER]: String(pages.said),
    });
    const pieces = isBytes ? (answer as AsyncIterable<Uint8Array>) : jsonPieces(answer);
    await pipeline(Readable.from(pieces), response).catch((error: NodeJS.ErrnoException) => {
      // The page was closed before it had read everything.
      if (error.code !== "ERR_STREAM_PREMATURE_CLOSE") throw error;
    });
  }

  /** Each load of the script is a new page, which takes over from the one before. */
  function sendBridge(response: ServerResponse): void {
    const greeting: Greeting = { page: pages.open(context.session.user?.id ?? null), methods, pushes };
    response.writeHead(200, { "Content-Type": "text/javascript; charset=utf-8", "Cache-Control": "no-store" });
    response.end(`{const greeting = ${JSON.stringify(greeting)};\n${bridgeScript}}`);
  }

  async function sendPicture(response: ServerResponse, name: string): Promise<void> {
    const file = pictureFile(context, name);
    const picture = file && (await readFile(file));
    // A damaged one would stay in the browser when the photo has long been chosen again.
    if (picture && isWhole(name, picture)) return sendFile(response, file, picture, FOREVER);
    response.writeHead(404).end();
  }

  /** Its scripts may print and ask, but stand outside the shop: no cookie, no bridge. */
  function sendDocument(response: ServerResponse, id: string): void {
    const html = pages.takeDocument(id);
    response.writeHead(html === undefined ? 404 : 200, {
      "Content-Type": "text/html; charset=utf-8",
      "Content-Security-Policy": "sandbox allow-scripts allow-modals",
      "Cache-Control": "no-store",
    });
    response.end(html ?? "This page was shown once. Print it again from the shop.");
  }
}

/** Each address that opens the shop does so once, for one browser. */
const USED_ADDRESS =
  "This address has opened the shop once and can't do so again. Start the shop's program for a new one.";

/** Whether a person has followed a link: a browser asks for a page then. */
const isFollowed = ({ headers }: IncomingMessage) => headers.accept?.includes("text/html") === true;

function refuse(response: ServerResponse, reason = "Open the shop with its own program."): void {
  response.writeHead(403, { "Content-Type": "text/plain; charset=utf-8", "Cache-Control": "no-store" });
  response.end(reason);
}

function pictureFile({ database }: HostContext, name: string): string | null {
  try {
    return database.media.resolve(`pos-media://image/${name}`);
  } catch (error) {
    if (error instanceof Refusal) return null;
    throw error;
  }
}

async function textOf(request: IncomingMessage): Promise<string> {
  const parts: Buffer[] = [];
  for await (const part of request) parts.push(part as Buffer);
  return Buffer.concat(parts).toString();
}
