import { readdir, readFile } from "node:fs/promises";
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

const START_PAGE = "/index.html";

/** For files whose names change with their content. */
export const FOREVER = "public, max-age=31536000, immutable";

export type Serve = (request: IncomingMessage, response: ServerResponse, path: string) => Promise<void>;

/**
 * The built screens. Every address that names none of their files answers the start page, so a reload stays put.
 * They are read once: a newer build may take their place on the disk while the shop is open.
 */
export function builtScreens(folder: string): Serve {
  const reading = readScreens(folder);
  return async (_request, response, path) => {
    const files = await reading;
    const isAsset = path.startsWith("/assets/");
    const name = isAsset || files.has(path) ? path : START_PAGE;
    const content = files.get(name);
    if (content) sendFile(response, name, content, isAsset ? FOREVER : "no-store");
    else response.writeHead(404).end();
  };
}

async function readScreens(folder: string): Promise<Map<string, Buffer>> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  const files = new Map<string, Buffer>();
  const read = async (file: string) => {
    files.set(file.slice(folder.length).replaceAll(sep, "/"), await readFile(file));
  };
  await Promise.all(entries.filter((entry) => entry.isFile()).map((entry) => read(join(entry.parentPath, entry.name))));
  // The mark tells the screens that a missing bridge is a fault here, and no preview.
  const page = String(files.get(START_PAGE)).replace("<html", "<html data-host");
  return files.set(START_PAGE, Buffer.from(page));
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

export function sendFile(response: ServerResponse, file: string, content: Buffer, caching: string): void {
  const type = TYPES[extname(file)] ?? `image/${extname(file).slice(1)}`;
  response.writeHead(200, { "Content-Type": type, "Cache-Control": caching }).end(content);
}
