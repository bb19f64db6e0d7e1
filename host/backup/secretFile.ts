import { existsSync, readFileSync, rmSync } from "node:fs";
import { join } from "node:path";
import type { HostContext } from "../context";
import { writeDurableFile } from "../database/media/durableFile";
import { protectSecret } from "../desktop/protectSecret";
import type { SecretStore } from "../desktop/types";

/** Asking the system's secret store takes a second on Windows, and the till waits meanwhile. */
const known = new Map<string, unknown>();

/** A file of the data folder that only this PC can read: what it holds is encrypted by the operating system. */
export class SecretFile {
  constructor(private readonly name: string) {}

  /** Nothing when there is no such file, or none that this PC can read. */
  read({ dataFolder, desktop, log }: HostContext): unknown {
    const file = join(dataFolder, this.name);
    if (!existsSync(file)) return undefined;
    if (known.has(file)) return known.get(file);
    try {
      if (!desktop.secrets.available()) return undefined;
      const value = JSON.parse(desktop.secrets.decrypt(readFileSync(file)));
      known.set(file, value);
      return value;
    } catch {
      // Without the error's own text, which can quote what was decrypted.
      log.error(`${this.name} can't be read on this PC.`);
      return undefined;
    }
  }

  /** Writes nothing and answers false where the system can't protect it. */
  write({ dataFolder, desktop }: HostContext, value: unknown): boolean {
    const file = join(dataFolder, this.name);
    const bytes = protectedBytes(desktop.secrets, JSON.stringify(value));
    if (bytes) writeDurableFile(file, bytes);
    known.delete(file);
    return bytes !== undefined;
  }

  remove({ dataFolder }: HostContext): void {
    const file = join(dataFolder, this.name);
    rmSync(file, { force: true });
    known.delete(file);
  }
}

function protectedBytes(secrets: SecretStore, secret: string): Buffer | undefined {
  try {
    return protectSecret(secrets, secret, "This PC can't protect it.");
  } catch {
    return undefined;
  }
}
