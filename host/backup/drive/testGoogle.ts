/*
 * Imitates Google's sign-in and the calls of Google Drive that a backup needs, with one HTTP
 * server and files kept in memory. Each request is read in full, then instead may choose a fault,
 * then the sign-in is checked and a handler is found in pages by method and path. The handlers
 * share google.files with the test and keep begun uploads to themselves. A test hands the
 * environment to the code it tries, so that its requests arrive here.
 */
import { randomInt, randomUUID } from "node:crypto";
import { once } from "node:events";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { buffer } from "node:stream/consumers";

interface StoredFile {
  id: string;
  name: string;
  mimeType: string;
  parents: string[];
  appProperties: Record<string, string>;
  trashed: boolean;
  content: Buffer;
  /** Both when it was made and when it was last changed. */
  time: number;
}

/**
 * What is left out gets a default: the status becomes 200, an object is sent as JSON and a Buffer
 * as its bare bytes.
 */
interface Answer {
  status?: number;
  headers?: Record<string, string>;
  body?: object | Buffer;
}

/** The longest list that is answered at once. */
const PAGE = 2;

/** For tests: Google's sign-in and Google Drive on this PC. Its settings can be changed at any time. */
export async function openGoogle() {
  const google = {
    address: "",
    environment: {} as Record<string, string>,
    /** Whose browser it is. */
    email: "shop@example.com",
    /** What she lets the shop do; nothing when she refuses. */
    scope: "openid email https://www.googleapis.com/auth/drive.file",
    /** Whether the sign-in still counts. */
    isConnected: true,
    files: [] as StoredFile[],
    names: () => google.files.map(({ name }) => name),
    /** What goes wrong: another answer, none ever, or a line that breaks before, within or after what is sent. */
    instead: (_request: IncomingMessage): Answer | "never" | "before" | "within" | "after" | undefined => undefined,
    close: async () => {
      // Requests that were left without an answer by "never" would otherwise hold the server open.
      server.closeAllConnections();
      server.close();
    },
  };
  // Begun uploads by their ID. They stay here when complete, so that a repeated last request still
  // finds its file.
  const uploads = new Map<string, StoredFile>();
  // Counts files instead of reading the time, so that no two have the same age and the newest is
  // always certain.
  let clock = 0;

  const store = (file: Partial<StoredFile>): StoredFile => ({
    id: randomUUID(),
    name: "",
    mimeType: "",
    parents: [],
    appProperties: {},
    trashed: false,
    content: Buffer.alloc(0),
    time: ++clock,
    ...file,
  });

  const pages: Record<string, (asked: URL, body: Buffer, request: IncomingMessage) => Answer> = {
    "GET /o/oauth2/v2/auth"({ searchParams }) {
      const back = new URL(searchParams.get("redirect_uri") ?? "");
      back.searchParams.set("state", searchParams.get("state") ?? "");
      // An empty scope means that she refused, and the browser then carries an error back in place
      // of a code.
      back.searchParams.set(...((google.scope ? ["code", "code-1"] : ["error", "access_denied"]) as [string, string]));
      return { status: 302, headers: { location: back.href } };
    },

    "POST /token"(_, body) {
      const grant = new URLSearchParams(body.toString());
      // The first is for a new sign-in, the second for renewing one. Neither helps once
      // isConnected is false.
      const isKnown = grant.get("code") === "code-1" || grant.get("refresh_token") === "refresh-1";
      if (!isKnown || !google.isConnected) return { status: 400, body: { error: "invalid_grant" } };
      return { body: { access_token: "access-1", refresh_token: "refresh-1", scope: google.scope } };
    },

    "GET /oauth2/v2/userinfo": () => ({ body: { email: google.email } }),

    "GET /drive/v3/files"({ searchParams }) {
      // The order that is asked for is not read: the list always begins with the newest.
      const newestFirst = google.files.filter(searchFor(searchParams.get("q") ?? "")).sort((a, b) => b.time - a.time);
      const start = Number(searchParams.get("pageToken") ?? 0);
      const files = newestFirst.slice(start, start + PAGE).map(({ id, name, time, appProperties }) => ({
        id,
        name,
        createdTime: new Date(time).toISOString(),
        appProperties,
      }));
      // Of five files the first answer holds two and the token 2, the second two more and the
      // token 4, and the third the last one without a token.
      const next = start + PAGE;
      return { body: { files, ...(next < newestFirst.length && { nextPageToken: String(next) }) } };
    },

    "POST /drive/v3/files"(_, body) {
      const folder = store(JSON.parse(body.toString()));
      google.files.push(folder);
      return { body: { id: folder.id } };
    },

    "POST /upload/drive/v3/files"(_, body) {
      // Only the description comes now. The file shows up in google.files when its content is
      // complete.
      const file = store(JSON.parse(body.toString()));
      uploads.set(file.id, file);
      return { headers: { location: `${google.address}/upload/${file.id}` } };
    },

    "PUT /upload/*"({ pathname }, body, { headers }) {
      const file = uploads.get(pathname.slice("/upload/".length));
      if (!file) return { status: 404 };
      const [range, total] = String(headers["content-range"]).slice("bytes ".length).split("/");
      // A piece has to begin exactly where the arrived content ends, else bytes would be doubled
      // or left out.
      if (range !== "*" && Number(range?.split("-")[0]) !== file.content.length) return { status: 400 };
      file.content = Buffer.concat([file.content, body]);
      // With 100 of 250 bytes there, the answer is 308 with the range bytes=0-99. When nothing has
      // arrived there is no range at all, since 0-0 would already mean one byte.
      if (String(file.content.length) !== total) {
        const arrived = file.content.length;
        return { status: 308, headers: arrived > 0 ? { range: `bytes=0-${arrived - 1}` } : undefined };
      }
      // When the last answer was lost the sender asks again, and the file must not be listed
      // twice.
      if (!google.files.includes(file)) google.files.push(file);
      return { body: { id: file.id } };
    },

    "GET /drive/v3/files/*"({ pathname }, _, { headers }) {
      const file = google.files.find(({ id }) => pathname.endsWith(id));
      if (!file) return { status: 404, body: { error: { message: "File not found." } } };
      // Both ends of a range count: bytes=0-99 means 100 bytes, hence the 1 that is added for
      // subarray. An end beyond the file is cut to what there is.
      const [start = 0, end = 0] = String(headers.range).slice("bytes=".length).split("-").map(Number);
      const body = file.content.subarray(start, end + 1);
      const range = `bytes ${start}-${start + body.length - 1}/${file.content.length}`;
      return { status: 206, headers: { "content-range": range }, body };
    },

    "DELETE /drive/v3/files/*"({ pathname }) {
      const place = google.files.findIndex(({ id }) => pathname.endsWith(id));
      if (place < 0) return { status: 404 };
      google.files.splice(place, 1);
      return { status: 204 };
    },
  };

  const server = createServer(async (request: IncomingMessage, response: ServerResponse) => {
    const asked = new URL(request.url ?? "", google.address);
    // Read to its end before any fault strikes, so the sender may have sent everything even where
    // only half is kept.
    const body = await buffer(request);
    const isSignedIn = request.headers.authorization === "Bearer access-1" && google.isConnected;
    const page = `${request.method} ${asked.pathname.replace(/\/[0-9a-f-]{36}$/, "/*")}`;
    // The sign-in page and the token exchange are asked before there is a token to show.
    const needsSignIn = !/auth$|token$/.test(asked.pathname);
    const fault = google.instead(request);
    if (fault === "never") return;
    // Only of an upload Google keeps what has arrived.
    if (fault === "before" || (fault === "within" && request.method !== "PUT")) return void request.socket.destroy();
    // Of 100 bytes 50 are kept, so a sender that goes on must first find out where to continue.
    const arrived = fault === "within" ? body.subarray(0, body.length / 2) : body;
    // The first that applies wins: the test's own answer, then the missing sign-in, then the
    // handler, and 404 for an unknown page.
    const answer =
      (typeof fault === "object" && fault) ||
      (needsSignIn && !isSignedIn && { status: 401 }) ||
      (pages[page]?.(asked, arrived, request) ?? { status: 404 });
    // The handler has already run, so its effect stays and only the answer is lost.
    if (fault === "within" || fault === "after") return void request.socket.destroy();
    response.writeHead(answer.status ?? 200, answer.headers);
    response.end(Buffer.isBuffer(answer.body) ? answer.body : answer.body && JSON.stringify(answer.body));
  });
  // An address of this PC that no other test has: the sign-in comes back to it, on a port that is always the same.
  const host = `127.${randomInt(1, 255)}.${randomInt(255)}.${randomInt(1, 255)}`;
  await once(server.listen(0, host), "listening");
  google.address = `http://${host}:${(server.address() as AddressInfo).port}`;
  google.environment = {
    KAVRO_GOOGLE_ADDRESS: google.address,
    MERIVO_GOOGLE_CLIENT_ID: "shop.apps.googleusercontent.com",
    MERIVO_GOOGLE_CLIENT_SECRET: "client-secret",
  };
  return google;
}

/** Google Drive's searches as a condition. */
function searchFor(search: string): (file: StoredFile) => boolean {
  // Turns the search into a JavaScript expression step by step. For example, trashed = false and
  // 'a1' in parents becomes file.trashed === false && file.parents.includes('a1'). Brackets pass
  // through unchanged and go on grouping.
  const condition = search
    .replace(/appProperties has \{ key='(\w+)' and value='([^']*)' \}/g, "(file.appProperties.$1 === '$2')")
    .replace(/'([^']+)' in parents/g, "file.parents.includes('$1')")
    .replace(/name contains '([^']+)'/g, "file.name.includes('$1')")
    .replace(/(\w+) = ('[^']*'|false)/g, "file.$1 === $2")
    .replaceAll(" and ", " && ")
    .replaceAll(" or ", " || ")
    .replaceAll("not ", "!");
  return new Function("file", `return ${condition}`) as (file: StoredFile) => boolean;
}
