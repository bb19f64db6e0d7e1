import { createPublicKey, type KeyObject } from "node:crypto";
import * as z from "zod";

export interface SupportRequest {
  requestNumber: string;
  machineId: string;
  /** ISO time. */
  createdAt: string;
}

const supportAnswer = z.discriminatedUnion("status", [
  z.object({ status: z.literal("waiting") }),
  /** The approval is a reset code for this PC, signed like those that the team sends by hand. */
  z.object({ status: z.literal("approved"), code: z.string() }),
  z.object({ status: z.literal("rejected"), reason: z.string().optional() }),
]);

export type SupportAnswer = z.infer<typeof supportAnswer>;

/** The vendor's service that checks who owns a shop before its administrator password is reset. */
export interface SupportService {
  /** Checks the signature of reset codes. */
  readonly publicKey: KeyObject;
  /** Sending the same request again changes nothing. */
  send(request: SupportRequest): Promise<void>;
  answer(request: SupportRequest): Promise<SupportAnswer>;
}

/** What to do where no request can be sent: the support team's number comes from the environment, as the service does. */
export function otherWayToSupport({ KAVRO_SUPPORT_PHONE: phone }: NodeJS.ProcessEnv = process.env): string {
  return phone ? `Call or WhatsApp ${phone}.` : "Ask whoever set up the shop on this computer for help.";
}

/**
 * The service that this installation was set up with: its address and its public key (PEM).
 * They never come from the shop's data, which a restored backup could replace. Without them there is none.
 */
export function installedSupportService(environment: NodeJS.ProcessEnv = process.env): SupportService | null {
  const { KAVRO_SUPPORT_ADDRESS: address, KAVRO_SUPPORT_PUBLIC_KEY: publicKey } = environment;
  if (!address || !publicKey) return null;

  const call = async (path: string, options: RequestInit = {}) => {
    const response = await fetch(new URL(path, address), { ...options, signal: AbortSignal.timeout(15_000) });
    if (!response.ok) throw new Error(`The support service answered ${response.status}`);
    return response;
  };
  return {
    publicKey: createPublicKey(publicKey.replaceAll("\\n", "\n")),
    async send(request) {
      const headers = { "content-type": "application/json" };
      await call("recovery-requests", { method: "POST", headers, body: JSON.stringify(request) });
    },
    async answer({ requestNumber, machineId }) {
      const response = await call(`recovery-requests/${requestNumber}?machineId=${machineId}`);
      return supportAnswer.parse(await response.json());
    },
  };
}
