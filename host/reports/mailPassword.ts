import type { HostContext } from "../context";
import { protectSecret } from "../protectSecret";

const UNPROTECTED = "This PC has no protected place for the app password, so it was not saved.";

/** The password of this sender; nothing when there is none that this PC can read. */
export function mailPassword({ database, desktop, log }: HostContext, sender: string): string | undefined {
  const encrypted = database.queries.mailPasswords.find(sender);
  if (!encrypted) return undefined;
  try {
    return desktop.secrets.decrypt(encrypted);
  } catch {
    // Without the error's own text, which can quote what was decrypted.
    log.error("The mail password can't be read on this PC.");
    return undefined;
  }
}

/** Keeps the password of the sender, in place of any other. Refuses where nothing can protect it. */
export function keepMailPassword({ database, desktop }: HostContext, sender: string, password: string): void {
  database.queries.mailPasswords.keep(sender, protectSecret(desktop.secrets, password, UNPROTECTED));
}
