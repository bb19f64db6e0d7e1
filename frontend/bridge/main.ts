/*
 * Builds the objects on `window` through which the page talks to the host, from the lists of
 * methods and pushes in `greeting`. A method becomes a function that sends a call, a push becomes
 * one that registers a callback with `listen`. Then it passes session changes on as a window
 * event, sets how the shop is taken back, and opens the socket.
 */
import type { ChannelName } from "../../shared/bridge";
import { COUNTER_SESSION_CHANGED } from "../../shared/bridge/counterChannel";
import { REJECTING } from "../../shared/bridge/greeting";
import { call, callBlocking } from "./calls";
import { goOnHere } from "./goOnHere";
import { connect, listen } from "./hostMessages";
import { takeBackBy } from "./takenOver";

type Member = ((...values: never[]) => unknown) | { [name: string]: Member };

/** The one method that blocks the screen. */
const BLOCKING = "posData.request";

/** Puts the host's channels on the window, each with exactly the methods that the host has. */
for (const [channel, methods] of Object.entries(greeting.methods) as [ChannelName, string[]][]) {
  const served: { [name: string]: Member } = {};
  for (const method of methods) place(served, method.split("."), methodOf(channel, method));
  for (const push of greeting.pushes) {
    // "posData.onExternalChange" becomes `onExternalChange` on the object of `posData` and is
    // skipped for the other channels.
    const [owner, name = ""] = push.split(".");
    if (owner === channel) served[name] = (callback: (value: never) => void) => listen(push, callback);
  }
  Object.assign(window, { [channel]: served });
}
listen("posCounter.onSessionChanged", () => window.dispatchEvent(new Event(COUNTER_SESSION_CHANGED)));
takeBackBy(goOnHere);
connect();

/** `adminRecovery.create` lies in a group of its own. */
function place(group: { [name: string]: Member }, [name = "", ...inner]: string[], method: Member): void {
  if (inner.length === 0) {
    group[name] = method;
    return;
  }
  // Keeps a group that an earlier method has made, so its members aren't lost.
  group[name] ??= {};
  place(group[name] as { [name: string]: Member }, inner, method);
}

function methodOf(channel: ChannelName, method: string): Member {
  if (`${channel}.${method}` === BLOCKING) return (...values) => callBlocking(channel, method, values);
  // Callers of these channels get the whole answer and must look at `ok` themselves.
  if (!REJECTING.includes(channel)) return (...values) => call(channel, method, values);
  return async (...values) => {
    const answer = await call(channel, method, values);
    if (!answer.ok) throw new Error(answer.error);
    return answer.value;
  };
}
