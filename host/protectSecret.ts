import { Refusal } from "../shared/refusal";
import type { SecretStore } from "./desktop/types";

/** What is needed of the operating system's secret store to keep something there. */
export type SecretProtection = Pick<SecretStore, "available" | "backend" | "encrypt">;

/** "basic_text" would write it down as it stands. */
export const canProtect = (store: SecretProtection): boolean => store.available() && store.backend() !== "basic_text";

/** A secret as it may be stored. Whatever keeps the system from protecting it is refused with the caller's sentence. */
export function protectSecret(store: SecretProtection | undefined, secret: string, refusal: string): Buffer {
  const bytes = store && canProtect(store) ? encrypted(store, secret) : undefined;
  if (!bytes?.length) throw new Refusal(refusal);
  return bytes;
}

function encrypted(store: SecretProtection, secret: string): Buffer | undefined {
  try {
    return Buffer.from(store.encrypt(secret));
  } catch {
    // Without the error, which can quote the secret.
    return undefined;
  }
}
