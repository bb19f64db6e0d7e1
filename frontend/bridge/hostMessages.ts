import type { Pushes } from "../../shared/bridge";
import { CONNECTION_EVENT, HOST_GONE_MARK, type HostMessage } from "../../shared/bridge/greeting";
import { showTakenOver } from "./takenOver";

const RETRY_AFTER = 500;
/** The colour of the window's frame where the browser draws it. */
const FRAME_COLOURS = { dark: "#0b0f14", light: "#ffffff" };

/** What comes on the socket is here sooner than this, unless it was lost. */
const PATIENCE_MS = 1_000;

const listeners = new Map<string, Set<(value: never) => void>>();

/** Hears a push of the host; answers what ends that. */
export function listen(push: keyof Pushes, callback: (value: never) => void): () => void {
  const callbacks = listeners.get(push) ?? new Set();
  listeners.set(push, callbacks.add(callback));
  return () => callbacks.delete(callback);
}

function tell<Name extends keyof Pushes>(push: Name, value: Pushes[Name]): void {
  for (const callback of listeners.get(push) ?? []) callback(value as never);
}

/** How much came on the present socket, and who waits for more of it. */
let heard = 0;
const waiting = new Set<{ said: number; goOn(): void }>();

/** Waits until the page has heard so much: an answer must not overtake the changes that the host has told of before it. */
export function heardUpTo(said: number): Promise<void> | undefined {
  if (said <= heard) return undefined;
  return new Promise((resolve) => {
    const waiter = {
      said,
      goOn() {
        waiting.delete(waiter);
        resolve();
      },
    };
    waiting.add(waiter);
    // What comes later still counts when it comes: the next answers wait for theirs.
    setTimeout(waiter.goOn, PATIENCE_MS);
  });
}

function countHeard(): void {
  heard += 1;
  for (const each of waiting) if (each.said <= heard) each.goOn();
}

let socket: WebSocket | undefined;

/** Hears what the host says without being asked, for as long as the page lives. */
export function connect(lostBefore = false): void {
  socket = new WebSocket(`ws://${location.host}/bridge?page=${greeting.page}`);
  let wasOpen = false;
  socket.onopen = () => {
    wasOpen = true;
    heard = 0;
    sayConnected(true);
    // Changes may have gone unheard, and an empty list stands for all of them.
    if (lostBefore) tell("posData.onExternalChange", []);
  };
  socket.onmessage = ({ data }) => {
    hear(JSON.parse(data) as HostMessage);
    countHeard();
  };
  socket.onclose = () => {
    // One that was open can be back at the next try, before anybody needs to hear of it.
    if (!wasOpen) sayConnected(false);
    setTimeout(connect, RETRY_AFTER, lostBefore || wasOpen);
  };
}

/** After the host has given this page another name. It keeps what it says until this page has connected. */
export function connectAnew(): void {
  if (socket) socket.onclose = null;
  socket?.close();
  connect();
  // At once: the next bill must not build on what was here before the other window sold.
  tell("posData.onExternalChange", []);
}

function sayConnected(connected: boolean): void {
  const root = document.documentElement;
  if (root.hasAttribute(HOST_GONE_MARK) !== connected) return;
  root.toggleAttribute(HOST_GONE_MARK, !connected);
  window.dispatchEvent(new Event(CONNECTION_EVENT));
}

function hear(message: HostMessage): void {
  if (message.say === "push") tell(message.name, message.value as never);
  if (message.say === "takenOver") showTakenOver(message.userId);
  if (message.say === "theme") colourFrame(message.dark);
  // Without a tie to this window, the print dialog of the other one doesn't stop this one.
  if (message.say === "open") window.open(message.address, "_blank", "popup,noopener,width=960,height=720");
}

function colourFrame(dark: boolean): void {
  const colour = document.querySelector<HTMLMetaElement>("meta[name=theme-color]") ?? document.createElement("meta");
  colour.name = "theme-color";
  colour.content = dark ? FRAME_COLOURS.dark : FRAME_COLOURS.light;
  document.head.append(colour);
}
