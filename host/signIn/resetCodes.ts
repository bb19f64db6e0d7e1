import { type KeyObject, verify } from "node:crypto";
import * as z from "zod";

/** How long a reset code or an approval of the support team lives. */
const VALID_MS = 30 * 60 * 1000;
const FORM = /^KRC-([\w-]+)\.([\w-]+)$/i;

const resetCode = z.object({ id: z.string().min(1), machineId: z.string(), issuedAt: z.number() });

/** What the support team signs with its private key (Ed25519) for one PC. `issuedAt` is in milliseconds. */
export type ResetCode = z.infer<typeof resetCode>;

export function hasResetCodeForm(text: string): boolean {
  return FORM.test(text.trim());
}

/** `KRC-`, the contents as JSON, a full stop and their signature, both in Base64URL. Nothing when it isn't genuine. */
export function readResetCode(text: string, publicKey: KeyObject): ResetCode | null {
  const [, contents = "", signature = ""] = FORM.exec(text.trim()) ?? [];
  const signed = Buffer.from(contents, "base64url");
  if (!contents || !verify(null, signed, publicKey, Buffer.from(signature, "base64url"))) return null;
  return resetCode.parse(JSON.parse(signed.toString("utf8")));
}

/** A PC's clock may run behind the support team's as well as ahead of it. */
export function isCurrent(code: ResetCode, now: number): boolean {
  return Math.abs(now - code.issuedAt) <= VALID_MS;
}
