import { readdirSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { request as ask, type IncomingMessage, type ServerResponse } from "node:http";
import { extname, join, sep } from "node:path";

const TYPES: Record<string, string> = {
  ".html": "text/html; charset=utf-8",
  ".js": "text/javascript; charset=utf-8",
  ".css": "text/css; charset=utf-8",
  ".json": "application/json",
  ".svg": "image/svg+xml",
  ".woff2": "font/woff2",
  ".wasm": "application/wasm",
  ".ico": "image/x-icon",
  ".mp3": "audio/mpeg",
};

/** For files whose names change with their content. */
export const FOREVER = "public, max-age=31536000, immutable";

export type Serve = (request: IncomingMessage, response: ServerResponse, path: string) => Promise<void>;

/** The built screens. Every address that names none of their files answers the start page, so a reload stays put. */
export function builtScreens(folder: string): Serve {
  const files = new Set(
    readdirSync(folder, { recursive: true }).map((file) => `/${String(file).replaceAll(sep, "/")}`),
  );
  return async (_request, response, path) => {
    const isAsset = path.startsWith("/assets/");
    if (isAsset && !files.has(path)) {
      response.writeHead(404).end();
      return;
    }
    if (extname(path) && files.has(path)) return sendFile(response, join(folder, path), isAsset ? FOREVER : "no-cache");
    // The mark tells the screens that a missing bridge is a fault here, and no preview.
    const page = (await readFile(join(folder, "index.html"), "utf8")).replace("<html", "<html data-host");
    response.writeHead(200, { "Content-Type": TYPES[".html"], "Cache-Control": "no-store" }).end(page);
  };
}

/** Screens under development: the same addresses, answered by the server that builds them as they change. */
export function developedScreens(server: string): Serve {
  return (request, response) =>
    new Promise((resolve, reject) => {
      const address = new URL(server);
      const headers = { ...request.headers, host: address.host };
      ask({ host: address.hostname, port: address.port, path: request.url, headers }, (answer) => {
        response.writeHead(answer.statusCode ?? 502, answer.headers);
        answer.pipe(response).on("close", resolve);
      })
        .on("error", reject)
        .end();
    });
}

export async function sendFile(response: ServerResponse, file: string, caching: string): Promise<void> {
  const content = await readFile(file);
  const type = TYPES[extname(file)] ?? `image/${extname(file).slice(1)}`;
  response.writeHead(200, { "Content-Type": type, "Cache-Control": caching }).end(content);
}
