import type { ChannelName } from "../../shared/bridge";
import { REJECTING } from "../../shared/bridge/greeting";
import { Refusal } from "../../shared/refusal";
import type { HostContext } from "../context";
import { faultReason } from "../faultReason";
import { channels } from "./methods";

/**
 * Runs a method and answers what travels back. A refusal gives its sentence, and so does a fault that the person at the
 * PC can mend. Any other fault travels as an empty text, for which the screens show their own sentence.
 */
export async function callMethod(
  context: HostContext,
  channel: string,
  name: string,
  values: unknown,
): Promise<object> {
  try {
    const method = Object.hasOwn(channels, channel) ? channels[channel as ChannelName].get(name) : undefined;
    if (!method || !Array.isArray(values)) throw new Error("The host has no such method.");
    const value = await method(context, ...values);
    // The other channels' methods answer an envelope of their own.
    return REJECTING.includes(channel) ? { ok: true, value } : (value as object);
  } catch (error) {
    if (error instanceof Refusal) return { ok: false, error: error.message, code: error.code };
    context.log.error(`${channel}.${name} failed.`, error);
    const reason = faultReason(error);
    return { ok: false, error: reason ? `This did not work, because ${reason}` : "" };
  }
}
