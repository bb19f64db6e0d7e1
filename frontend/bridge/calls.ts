import type { ChannelName } from "../../shared/bridge";
import {
  CALL_HEADER,
  FILE_HEADER,
  LATE_ANSWERS,
  LATE_HEADER,
  NOT_YET,
  PAGE_HEADER,
  SAID_HEADER,
  SENT_AS_BYTES,
  TAKEN_OVER,
} from "../../shared/bridge/greeting";
import { heardUpTo } from "./hostMessages";
import { NO_ANSWER } from "./noAnswer";
import { showTakenOver } from "./takenOver";
import { unpackShop } from "./unpackShop";

const ELSEWHERE = "The shop is open in another window.";

/** What comes back; which of the fields are there is the channel's own affair. */
export interface Answer {
  ok: boolean;
  value?: unknown;
  error?: string;
  code?: string;
}

let callsMade = 0;

/** The host takes the calls of a new page from the first one on. */
export function callAs(page: string): void {
  greeting.page = page;
  callsMade = 0;
}

/** The running number lets the host take the calls in the order in which they were made. */
function headers(): Record<string, string> {
  callsMade += 1;
  return { "Content-Type": "application/json", [PAGE_HEADER]: greeting.page, [CALL_HEADER]: String(callsMade) };
}

/** A dropped file travels as it is: it may be larger than any text. On its way it can be called off. */
function sent(values: unknown[]): RequestInit {
  const [file, signal] = values;
  if (!(file instanceof File)) return { headers: headers(), body: JSON.stringify(values) };
  return {
    headers: { ...headers(), [FILE_HEADER]: encodeURIComponent(file.name) },
    body: file,
    signal: signal as AbortSignal,
  };
}

const ASK_AGAIN_MS = 150;

/** Sends a call. While its work goes on, the browser's few connections stay free for the others. */
async function answerTo(address: string, { headers, ...more }: RequestInit): Promise<Response> {
  const name = { [LATE_HEADER]: crypto.randomUUID() };
  let response = await fetch(address, { method: "POST", headers: { ...headers, ...name }, ...more });
  while (response.status === NOT_YET) {
    await new Promise((resolve) => setTimeout(resolve, ASK_AGAIN_MS));
    response = await fetch(LATE_ANSWERS, { method: "POST", headers: name });
  }
  return response;
}

/** Calls a method of the host. Fails never: a host that doesn't answer counts as a refusal. */
export async function call(channel: ChannelName, method: string, values: unknown[]): Promise<Answer> {
  const { page } = greeting;
  try {
    const response = await answerTo(addressOf(channel, method), sent(values));
    await heardUpTo(Number(response.headers.get(SAID_HEADER)));
    const isBytes = response.headers.get("Content-Type") === SENT_AS_BYTES;
    if (isBytes && response.body) return await unpackShop(response.body);
    return read(response.status, await response.text(), page);
  } catch {
    return NO_ANSWER;
  }
}

/** Calls a method of the host and blocks the page until it has answered. */
export function callBlocking(channel: ChannelName, method: string, values: unknown[]): Answer {
  try {
    const request = new XMLHttpRequest();
    request.open("POST", addressOf(channel, method), false);
    for (const [name, value] of Object.entries(headers())) request.setRequestHeader(name, value);
    request.send(JSON.stringify(values));
    return read(request.status, request.responseText, greeting.page);
  } catch {
    return NO_ANSWER;
  }
}

function addressOf(channel: ChannelName, method: string): string {
  return `/bridge/${channel}/${method}`;
}

function read(status: number, text: string, askedAs: string): Answer {
  if (status === 200) return JSON.parse(text) as Answer;
  if (status !== TAKEN_OVER) return NO_ANSWER;
  // What was asked before this window took the shop back can be refused after it.
  if (askedAs === greeting.page) showTakenOver();
  return { ok: false, error: ELSEWHERE };
}
