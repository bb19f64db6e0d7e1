import { Refusal } from "../../shared/refusal";
import type { HostContext } from "../context";
import { SecretFile } from "./secretFile";

const saved = new SecretFile("backup-password.bin");

/** The stored password, empty when there is none that this PC can read. */
export const backupPassword = (context: HostContext): string => String(saved.read(context) ?? "");

/** The empty text forgets the stored one. */
export function saveBackupPassword(context: HostContext, password: string): void {
  if (!password) saved.remove(context);
  else if (!saved.write(context, password)) {
    throw new Refusal("This PC has no protected place for the backup password, so it was not saved.");
  }
}
