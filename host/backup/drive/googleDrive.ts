import * as z from "zod";
import { Refusal } from "../../../shared/refusal";
import type { DriveAccess } from "./driveAccount";
import { googleAddresses } from "./googleAddresses";
import { askForTokens } from "./googleSignIn";
import { movingRequest, type Question } from "./movingRequest";
import { partsOf } from "./partsOf";
import { patiently, reached, TryAgain } from "./patiently";

const driveFile = z.object({
  id: z.string(),
  name: z.string(),
  createdTime: z.string(),
  /** What the program has noted of the file; nobody else sees it. */
  appProperties: z.record(z.string(), z.string()).default({}),
});
const foundFiles = z.object({ files: z.array(driveFile), nextPageToken: z.string().optional() });
const createdFile = z.object({ id: z.string() });
const googleError = z.object({
  error: z.object({ message: z.string(), errors: z.array(z.object({ reason: z.string() })).default([]) }),
});

export type DriveFile = z.infer<typeof driveFile>;

/** More than this is never sent or fetched twice. */
const PART = 4 * 1024 * 1024;
/** Google takes multiples of it. */
const SMALLEST_PART = 256 * 1024;
/** How long a part may take, in milliseconds, before smaller ones follow. */
const SLOW = 5_000;
export const FOLDER_TYPE = "application/vnd.google-apps.folder";
const BYTES = "application/octet-stream";
/** Google has taken a part, and waits for the next. */
const GO_ON = 308;
const GONE = "gone";
/** Google has ended the connection itself. */
const signedOut = () =>
  new Refusal("Google does not accept the sign-in of this PC any more. Connect Google Drive again.", "not_connected");

/** The files that this program keeps in somebody's Google Drive. */
export class GoogleDrive {
  readonly #addresses = googleAddresses();
  #token: string | undefined;

  constructor(private readonly access: DriveAccess) {}

  /** What matches a search and isn't thrown away. */
  async find(search: string, orderBy = "name"): Promise<DriveFile[]> {
    const found: DriveFile[] = [];
    const question = new URLSearchParams({
      q: `${search} and trashed = false`,
      orderBy,
      spaces: "drive",
      pageSize: "1000",
      fields: "nextPageToken, files(id, name, createdTime, appProperties)",
    });
    for (;;) {
      const answer = await patiently(() => this.#ask(`${this.#addresses.files}?${question}`));
      const { files, nextPageToken } = foundFiles.parse(await answer.json());
      found.push(...files);
      if (!nextPageToken) return found;
      question.set("pageToken", nextPageToken);
    }
  }

  /** Tries once alone: when the answer is lost, there may be a folder. */
  async createFolder(name: string): Promise<string> {
    return idOf(await this.#ask(`${this.#addresses.files}?fields=id,name`, asJson({ name, mimeType: FOLDER_TYPE })));
  }

  /** Uploads a file, however long it is; answers its id. */
  async create(
    about: Pick<DriveFile, "name" | "appProperties"> & { parents: string[] },
    content: Iterable<Buffer>,
  ): Promise<string> {
    const address = `${this.#addresses.uploads}?uploadType=resumable&fields=id,name`;
    const start = await patiently(() => this.#ask(address, asJson({ ...about, mimeType: BYTES })));
    const upload = start.headers.get("location");
    if (!upload) throw new Error("Google Drive did not say where to upload.");
    let sent = 0;
    // Part of what was sent still waits in this PC, where nobody sees it move: on a slow line as little as possible.
    let length = SMALLEST_PART;
    for (const { bytes, isLast } of partsOf(content, () => length)) {
      const started = performance.now();
      const answer = await this.#send(upload, bytes, sent, isLast);
      if (isLast) return idOf(answer);
      sent += bytes.length;
      length = performance.now() - started < SLOW ? Math.min(2 * length, PART) : SMALLEST_PART;
    }
    throw new Error("There was nothing to upload.");
  }

  /** The content of a file, part by part. */
  async *read(id: string): AsyncGenerator<Buffer> {
    const address = `${this.#addresses.files}/${id}?alt=media`;
    for (let at = 0, size = 1; at < size; at += PART) {
      const headers = { range: `bytes=${at}-${at + PART - 1}` };
      const { bytes, range } = await patiently(async () => {
        const answer = await this.#ask(address, { headers });
        return { bytes: await answer.arrayBuffer(), range: answer.headers.get("content-range") };
      });
      yield Buffer.from(bytes);
      size = Number(range?.split("/")[1] ?? 0);
    }
  }

  /** One that is gone already is as good as removed. */
  async remove(id: string): Promise<void> {
    try {
      await patiently(() => this.#ask(`${this.#addresses.files}/${id}`, { method: "DELETE" }));
    } catch (error) {
      if (!(error instanceof Refusal && error.code === GONE)) throw error;
    }
  }

  /** Sends one part. After a broken connection Google says first how much of it has arrived. */
  #send(upload: string, bytes: Buffer<ArrayBuffer>, start: number, isLast: boolean): Promise<Response> {
    const end = start + bytes.length;
    const put = (range: string, body?: Buffer<ArrayBuffer>) => {
      const headers = { "content-range": `bytes ${range}/${isLast ? end : "*"}` };
      return this.#ask(upload, { method: "PUT", headers, body });
    };
    let isSecondTry = false;
    return patiently(async () => {
      const known = isSecondTry ? await put("*") : undefined;
      isSecondTry = true;
      const arrived = known ? arrivedOf(known, end) : start;
      if (arrived < start) throw new Error("Google Drive has lost a part of the file.");
      const answer =
        known && arrived === end ? known : await put(`${arrived}-${end - 1}`, bytes.subarray(arrived - start));
      if (arrivedOf(answer, end) < end) throw new TryAgain("Google Drive took only a part of the file.");
      return answer;
    });
  }

  async #ask(address: string, options: Question = {}): Promise<Response> {
    const wasKnown = this.#token !== undefined;
    this.#token ??= await this.#newToken();
    const headers = { ...options.headers, authorization: `Bearer ${this.#token}` };
    const answer = await reached(movingRequest(address, { ...options, headers }));
    if (answer.ok || answer.status === GO_ON) return answer;
    if (answer.status === 401 && wasKnown) {
      // It is good for an hour, and an upload can take longer.
      this.#token = undefined;
      return this.#ask(address, options);
    }
    throw await refusalOf(answer);
  }

  async #newToken(): Promise<string> {
    const { client, refreshToken } = this.access;
    const answer = await reached(askForTokens(client, { grant_type: "refresh_token", refresh_token: refreshToken }));
    if (answer.status === 400 && (await answer.text()).includes("invalid_grant")) throw signedOut();
    if (!answer.ok) throw await refusalOf(answer);
    return z.object({ access_token: z.string() }).parse(await answer.json()).access_token;
  }
}

const asJson = (value: unknown): Question => ({
  method: "POST",
  headers: { "content-type": "application/json" },
  body: Buffer.from(JSON.stringify(value)),
});

async function idOf(answer: Response): Promise<string> {
  const file = createdFile.safeParse(await answer.json());
  if (file.success) return file.data.id;
  throw new Refusal("Google Drive did not return a file ID.");
}

/** Up to which byte the upload has come; to its end, unless Google waits for more. */
function arrivedOf(answer: Response, end: number): number {
  if (answer.status !== GO_ON) return end;
  const last = answer.headers.get("range")?.split("-")[1];
  return last ? Number(last) + 1 : 0;
}

async function refusalOf(answer: Response): Promise<Refusal> {
  const { status } = answer;
  const { error } = googleError.safeParse(await answer.json().catch(() => null)).data ?? {};
  const message = error?.message ?? `Google Drive has answered ${status}.`;
  const isTooFast = status === 429 || error?.errors.some(({ reason }) => /rateLimitExceeded/i.test(reason));
  if (status >= 500 || isTooFast) return new TryAgain(message);
  if (status === 401) return signedOut();
  if (status === 403 && /insufficient.*scope/is.test(message)) {
    return new Refusal("Google Drive access was not allowed. Connect Google Drive again.", "drive_scope_missing");
  }
  return new Refusal(message, status === 404 ? GONE : undefined);
}
