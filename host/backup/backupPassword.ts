import { Refusal } from "../../shared/refusal";
import type { HostContext } from "../context";
import { enteredSecret } from "./enteredSecret";

const saved = enteredSecret<string>("backup-password.bin");

/** The stored password, empty when there is none that this PC can read. */
export const backupPassword = (context: HostContext): string => String(saved(context).read() ?? "");

/** The empty text forgets the stored one. */
export function saveBackupPassword(context: HostContext, password: string): void {
  if (!password) saved(context).remove();
  else if (!saved(context).write(password)) {
    throw new Refusal("This PC has no protected place for the backup password, so it was not saved.");
  }
}
