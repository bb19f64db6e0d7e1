import { Refusal } from "../../shared/refusal";
import type { HostContext } from "../context";
import type { ShopDatabase } from "../database/engine/types";

/** Asking the system's secret store takes a second on Windows, and the till waits meanwhile. */
const read = new WeakMap<ShopDatabase, { sender: string; password: string }>();

/**
 * The sending account's password lies encrypted in a table of its own: settings are written into the activity log and
 * travel with backups.
 */
function passwords({ importConnection }: ShopDatabase) {
  importConnection.exec(
    "CREATE TABLE IF NOT EXISTS report_password (sender TEXT PRIMARY KEY, encrypted BLOB NOT NULL)",
  );
  return importConnection;
}

/** The password of this sender; nothing when there is none that this PC can read. */
export function mailPassword({ database, desktop, log }: HostContext, sender: string): string | undefined {
  const known = read.get(database);
  if (known?.sender === sender) return known.password;
  const encrypted = passwords(database)
    .prepare<[string], Buffer>("SELECT encrypted FROM report_password WHERE sender = ?")
    .pluck()
    .get(sender);
  if (!encrypted) return undefined;
  try {
    const password = desktop.secrets.decrypt(encrypted);
    read.set(database, { sender, password });
    return password;
  } catch {
    // Without the error's own text, which can quote what was decrypted.
    log.error("The mail password can't be read on this PC.");
    return undefined;
  }
}

/** Keeps the password of the sender, in place of any other. Refuses where nothing can protect it. */
export function keepMailPassword({ database, desktop }: HostContext, sender: string, password: string): void {
  const { secrets } = desktop;
  if (!secrets.available() || secrets.backend() === "basic_text") {
    throw new Refusal("This PC has no protected place for the app password, so it was not saved.");
  }
  const encrypted = Buffer.from(secrets.encrypt(password));
  const connection = passwords(database);
  connection.exec("DELETE FROM report_password");
  connection.prepare("INSERT INTO report_password VALUES (?, ?)").run(sender, encrypted);
  // What is stored in the end says which one it is.
  read.delete(database);
}
