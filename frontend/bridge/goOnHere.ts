import type { Greeting } from "../../shared/bridge/greeting";
import type { SessionUser } from "../../shared/records/account";
import { call, callAs } from "./calls";
import { connectAnew } from "./hostMessages";

/**
 * Makes this window the one that works with the shop, so that a half-finished sale in it isn't lost. False when somebody
 * else is signed in by now.
 */
export async function goOnHere(userId: string | null): Promise<boolean> {
  const script = await (await fetch("/bridge.js")).text();
  const [, text = ""] = /^\{const greeting = (.*);$/m.exec(script) ?? [];
  callAs((JSON.parse(text) as Greeting).page);
  connectAnew();
  const { ok, value } = await call("posDesktop", "currentSession", []);
  return ok && ((value as SessionUser | null)?.id ?? null) === userId;
}
