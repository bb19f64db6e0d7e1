/*
 * Answers for the shop server on a PC that has none: the status succeeds with every flag off, and
 * the other requests all get the same `NOT_A_COUNTER` error, without looking at what was asked.
 */
import type { HostSide } from "../../shared/bridge/channel";
import type { CounterAnswer, CounterChannel } from "../../shared/bridge/counterChannel";
import type { HostContext } from "../context";

const notACounter = (): CounterAnswer<never> => ({
  ok: false,
  error: "This PC is not connected to a shop server.",
  code: "NOT_A_COUNTER",
});

/** The shop server as a PC sees it that works on its own. */
export const counterMethods: HostSide<CounterChannel, HostContext> = {
  status: () => ({
    ok: true,
    data: { configured: false, isServerPc: false, isAdmin: false, signedIn: false, mustChangePassword: false },
  }),
  customer: notACounter,
  editCatalogue: notACounter,
  purchase: notACounter,
  stock: notACounter,
  salesReview: notACounter,
};
